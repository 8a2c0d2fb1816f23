// Writes the shapes of "Bank A" for the step modulators of ModernAnalogV2. Each repeats once a quarter note.
#include <algorithm>
#include <cstdio>
#include <vector>

#include "engine/instruments/classic/modern/ShapeFiles.h"
#include "engine/parameters/SharedTypes.h"

using namespace Zel::H3M;

namespace {

// Step lengths and patterns are spelled as the choices of the shared types, where valueOf looks
// them up. Length times number of steps makes a quarter: 2 x 1/8 for the triangle, 4 x 1/16 for
// the sine.
const struct Shape {
    std::string name;
    std::string_view stepLength;
    std::vector<std::string_view> steps;
} shapes[] = {
    {"Triangle", "1/8", {"UP Full", "DOWN Full"}},
    {"Square", "1/8", {"CNST Hi", "CNST Lo"}},
    {"Sine", "1/16", {"S1 Hi", "S2 Hi", "S3 Lo", "S4 Lo"}},
    {"Pump", "1/4", {"S1 Full"}},
    {"Ramp Up", "1/4", {"UP Full"}},
    {"Ramp Down", "1/4", {"DOWN Full"}},
    {"Pulse Up", "1/4", {"PLS Hi Fl"}},
    {"Pulse Down", "1/4", {"PLS Lo Fl"}},
};

// Turns the position of a choice in the type's list into the parameter's value. The choice must
// match an entry exactly.
float valueOf(const kxParameterTypeString& type, std::string_view choice) {
    const auto choices = type.getStrings();
    return type.fromStep(int32_t(std::ranges::find(choices, choice) - choices.begin()));
}

SequencerPreset presetOf(const Shape& shape) {
    using Field = StepModulatorSettings;
    SequencerPreset preset;
    // Fields that aren't set below stay marked as missing.
    preset.values.fill(SequencerPreset::missing);
    const auto at = [&](size_t field) -> float& {
        // Fields are numbered as in the settings, but the array begins at firstField.
        return preset.values[field - Modern::ShapeFiles::firstField];
    };
    // Scaled to 0 to 1, where one step is 0 and mostSteps is 1. The loop ends with the last step.
    at(Field::StepCount) = at(Field::LoopEnd) = float(shape.steps.size() - 1) / (Field::mostSteps - 1);
    at(Field::LoopMode) = valueOf(SharedTypes::repeatCount, "Inf");
    at(Field::LoopStart) = 0.0f;
    for (size_t step = 0; step < Field::mostSteps; ++step) {
        at(Field::FirstStepLength + 2 * step) = valueOf(SharedTypes::noteValueShortFirst, shape.stepLength);
        // Steps past the shape's own are filled too, with "ZERO".
        at(Field::FirstStepShape + 2 * step) =
            valueOf(SharedTypes::stepPattern, step < shape.steps.size() ? shape.steps[step] : "ZERO");
    }
    return preset;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 2) {
        std::fprintf(stderr, "Use: make_lfo_shapes FOLDER\n");
        return 2;
    }
    for (const Shape& shape : shapes)
        if (!presetOf(shape).write(std::string(argv[1]) + "/LFO/Bank A/" + shape.name + ".lfo")) return 1;
    return 0;
}
