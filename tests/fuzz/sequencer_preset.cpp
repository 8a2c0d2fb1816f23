/*
 * Parses the input as a sequence, checks that its written form is stable, and copies the values
 * that are present into fresh settings.
 */
#include <cstdlib>

#include "engine/midiparts/SequencerPreset.h"
#include "engine/midiparts/SequencerSettings.h"

using namespace Zel::H3M;

// Any text leaves a sequence that plays, and is the same after it is stored.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const SequencerPreset preset = SequencerPreset::fromText({reinterpret_cast<const char*>(data), size});
    const std::string text = preset.toText();
    // The input may be spelled in another way than the writer's, so only the first written text is
    // compared with the second.
    if (SequencerPreset::fromText(text).toText() != text) std::abort();

    SequencerSettings settings;
    for (int32_t i = 0; i < SequencerPreset::size; ++i) {
        const float value = preset.values[size_t(i)];
        if (value != SequencerPreset::missing) settings.set(SequencerSettings::firstOfSequence + i, value);
    }
    const SequencerStep& step = settings.steps[settings.stepCount - 1];
    if (settings.stepCount < 1 || settings.stepCount > 16 || step.velocity < 0 || step.velocity > 127)
        std::abort();
    return 0;
}
