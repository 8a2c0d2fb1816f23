#pragma once

#include <vector>

#include "engine/blocks/filters/DcBlocker.h"
#include "engine/blocks/filters/RcLowpass.h"
#include "engine/instruments/common/SequencedSynth.h"
#include "engine/instruments/sh101/LoFiStage.h"
#include "engine/instruments/sh101/Sh101Voice.h"

namespace Zel::H3M::SH101 {

// A monophonic analogue model for basses and leads, with an arpeggiator, a 128-step sequencer and a lo-fi
// stage. Both channels carry the same sound.
class Sh101 final : public SequencedSynth {
public:
    Sh101(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;                       // message thread, audio stopped
    const kxParameterInfo* getParameterInfo(int32_t index) const override;  // any thread
    bool hasDynamicParameterInfo(int32_t index) const override;

private:
    void applyParameter(int32_t index, float value) override;
    void onSwitch(int32_t index, bool on) override;
    void onRestoreParameters(std::span<float> saved) override;
    bool play(const H3Event& event) override;
    bool renderVoices(float* left, float* right, int32_t frames) override;
    bool postProcess(float* left, float* right, int32_t frames, bool hasSound) override;
    void onController(uint8_t controller, uint8_t value) override;
    void onPitchBend(const H3Event& event) override;
    void onResetAllControllers() override;
    void onTempoChanged() override { updateRates(); }
    void onPatternAligned(int64_t songStep) override;

    void updateSettings() override;
    void updateRates();
    void applyEnvelopeParameter(int32_t index);
    void applyPlayMode(int32_t index);
    void setGateOfCurrentStep();
    void record(int32_t note);

    void renderLfoAndNoise(int32_t frames);
    bool renderTriggeredByLfo(float* left, float* right, int32_t frames);

    SharedState shared{*this};
    std::vector<Voice> voices;  // all but one are fading out
    float modWheel = 0.0f;
    RcLowpass noiseFilters[2];
    DcBlocker dcBlocker;
    LoFiStage loFi;
};

}  // namespace Zel::H3M::SH101
