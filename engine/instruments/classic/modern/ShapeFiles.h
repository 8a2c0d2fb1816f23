#pragma once

#include <atomic>
#include <string>

#include "engine/core/kxDSP.h"
#include "engine/instruments/classic/modern/ModernParameters.h"
#include "engine/midiparts/SequencerPreset.h"
#include "engine/util/LatestValue.h"

namespace Zel::H3M::Modern {

// The stored shapes of one step modulator: "ROOT/LFO/BANK/PRESET.lfo", in the lines of a sequencer preset.
// The message thread reads and writes the files, and the audio thread applies their values.
class ShapeFiles {
public:
    // A file holds the parameters from NumSteps to the last step's shape.
    static constexpr int32_t firstField = StepModulatorSettings::StepCount;
    static constexpr int32_t valueCount = stepModulatorSize - firstField;

    struct Shape {
        int32_t choice = 0;        // of the preset parameter
        bool wasStored = false;    // it has just been written, and is to be selected
        SequencerPreset preset{};  // otherwise: what was read
    };

    ShapeFiles(const kxDSP& synth, int32_t presetParameter)
        : presetParameter(presetParameter), synth(synth) {}

    // Message thread. Without a root, no file is read or written.
    void setBank(const std::string& root, std::string_view name);  // refuses what could leave the folder
    void store(const std::string& root, int32_t userSlot);         // 0 to 7
    void idle(const std::string& root);

    const kxParameterType* getPresetType() const;  // any thread

    // Audio thread.
    void requestChosen() {
        isWanted.store(true, std::memory_order_release);
    }  // pairs with the acquire in idle
    const Shape* takeShape() { return latest.update() ? &latest.get() : nullptr; }

    const int32_t presetParameter;

private:
    void loadShapeFile(const std::string& root);
    std::string pathOf(const std::string& root, int32_t choice) const;

    const kxDSP& synth;
    std::string bank;                           // message thread
    std::atomic<bool> hasNamedPresets = false;  // the message thread writes; it orders nothing
    std::atomic<bool> isWanted = false;
    LatestValue<Shape> latest;
};

}  // namespace Zel::H3M::Modern
