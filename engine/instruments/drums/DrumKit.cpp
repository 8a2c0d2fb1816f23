/*
 * Reads a drum model from a sound file and a macro file, and works out what a macro knob does to
 * its targets. Each line is scanned into variables preset to values that mean "not read", so a
 * line that doesn't match changes nothing. Numbers in the files are relative, and are shifted to
 * the instrument's parameter indices and checked before use.
 */
#include "engine/instruments/drums/DrumKit.h"

#include "engine/content/H3File.h"
#include "engine/util/LineScanner.h"

namespace Zel::H3M {

using namespace Drum;

namespace {

std::optional<std::string> readTextFile(const std::string& path) {
    const std::unique_ptr<H3File> file = h3OpenFile(path, false);
    if (!file) return {};
    int32_t size = 0;
    const std::unique_ptr<uint8_t[]> bytes = readFileBytes(*file, size, 0);
    return std::string(bytes.get(), bytes.get() + size);
}

float limited(float value) {
    return std::clamp(value, 0.0f, 1.0f);
}

// A macro that moved a macro would never end, and one that chose a kit would load kits for ever.
bool mayBeTarget(int64_t parameter) {
    return (parameter > Model && parameter < Macro1 && parameter != Velo2Target) ||
           (parameter >= firstModuleParameter && parameter < parameterCount);
}

void readMacroLine(std::string_view line, int64_t offset, std::span<DrumMacro> macros) {
    constexpr size_t longestName = 31;
    int32_t number = -1, index = -1, curve = -1;
    float minimum = -1.0f, maximum = -1.0f, defaultValue = -1.0f;
    std::string_view name;
    LineScanner(line).scan("Macro %d Param %d %f %f %d Def %f %s", number, index, minimum, maximum, curve,
                           defaultValue, name);
    // The name may be missing. An unread number is still -1, which turns into a huge size_t and
    // fails the range check below.
    const bool isComplete = minimum > -1.0f && maximum > -1.0f && curve >= 0 && defaultValue > -1.0f;
    if (!isComplete || size_t(number) >= macros.size() || !mayBeTarget(index + offset)) return;

    DrumMacro& macro = macros[size_t(number)];
    if (macro.targetCount == DrumMacro::mostTargets) return;
    // The first accepted line names the macro, but the last one sets its default value.
    if (macro.targetCount == 0) macro.name = name.substr(0, longestName);
    macro.targets[macro.targetCount++] = {int32_t(index + offset), limited(minimum), limited(maximum), curve};
    macro.defaultValue = limited(defaultValue);
}

}  // namespace

float DrumMacro::Target::valueAt(float knob) const {
    // At knob 0.25 the shares are 0.25, 0.5, 0 and 0.4375, so LowerHalf from 0.2 to 0.6 gives 0.4.
    // A minimum above the maximum makes the value fall as the knob rises. The curve must not be
    // negative, which readMacroLine ensures.
    const float shares[] = {knob, std::min(2.0f * knob, 1.0f), std::max(2.0f * knob - 1.0f, 0.0f),
                            1.0f - (1.0f - knob) * (1.0f - knob)};
    return curve <= Convex ? limited(minimum + (maximum - minimum) * shares[curve]) : 0.0f;
}

DrumKit DrumKit::load(const std::string& path) {
    DrumKit kit;
    // Without the sound file the macros aren't read either; without the macro file the kit keeps
    // its sound and has no targets.
    if (const std::optional<std::string> sound = readTextFile(path + ".adss")) {
        kit.readSound(*sound);
        kit.readMacros(readTextFile(path + ".adsm").value_or(""));
    }
    return kit;
}

void DrumKit::readSound(std::string_view text) {
    hasSound = true;
    // A module that the text leaves out thus has 0 as its first parameter, while other parameters
    // not given stay without a value.
    for (int32_t module = 0; module < moduleCount; ++module) values[size_t(moduleStart[module])] = 0.0f;
    while (!text.empty()) {
        int32_t index = -1;
        float value = -1.0f;
        LineScanner(takeLine(text)).scan("Param %d: %f", index, value);
        if (index >= 0 && index < parameterCount - firstModuleParameter && value > -1.0f)
            values[size_t(firstModuleParameter + index)] = limited(value);
    }
}

void DrumKit::readMacros(std::string_view text) {
    int32_t lastUncounted = 0;
    LineScanner(text.substr(0, text.find('\n'))).scan("ParamOffset %d", lastUncounted);
    // "ParamOffset 16" gives 17, so "Param 5" means parameter 22. Without that line the offset is
    // 1. The sums are made in 64 bits, so that large numbers in a file can't overflow before the
    // range checks.
    const int64_t offset = int64_t(lastUncounted) + 1;
    while (!text.empty()) {
        const std::string_view line = takeLine(text);
        readMacroLine(line, offset, macros);
        int32_t pitch = 0;
        LineScanner(line).scan("Pitch %d", pitch);
        if (pitch > 0 && pitch + offset >= 0 && pitch + offset < parameterCount)
            pitchParameter = int32_t(pitch + offset);
    }
}

}  // namespace Zel::H3M
