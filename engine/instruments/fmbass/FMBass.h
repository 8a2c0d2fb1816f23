#pragma once

#include <vector>

#include "engine/blocks/filters/DcBlocker.h"
#include "engine/instruments/fmbass/FMBassVoice.h"
#include "engine/voices/H3DrexSynth.h"

namespace Zel::H3M::FMBass {

// A bass of twelve voices with unison. Its overtones come from a sine that sweeps anew in each cycle of the
// fundamental, which sounds like FM.
class FMBass final : public H3DrexSynth {
public:
    FMBass(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;  // message thread, audio stopped

    const kxParameterInfo* getParameterInfo(int32_t index) const override;  // any thread
    bool hasDynamicParameterInfo(int32_t index) const override {
        return index == LFORate || index == RandRate;
    }

private:
    void applyParameter(int32_t index, float value) override;
    void render(const AudioSlice& slice) override;
    bool renderVoices(float* left, float* right, int32_t frames) override;
    bool postProcess(float* left, float* right, int32_t frames, bool hasSound) override;
    void onNoteOn(const H3NoteOn& note) override;
    void onController(uint8_t controller, uint8_t value) override;
    void onPitchBend(const H3Event& event) override { performance.bendSemitones = wheelSemitones(event); }
    void onResetAllControllers() override;

    void followSong();

    Settings settings;
    Performance performance;
    std::vector<Voice> voices;
    // On the sum, so that their tail isn't cut off with a voice that fades quickly.
    DcBlocker dcBlockers[2];
};

}  // namespace Zel::H3M::FMBass
