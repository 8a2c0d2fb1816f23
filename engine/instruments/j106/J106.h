#pragma once

#include <vector>

#include "engine/blocks/filters/DcBlocker.h"
#include "engine/effects/modulation/JunoChorusCore.h"
#include "engine/instruments/common/AnalogueLfo.h"
#include "engine/instruments/common/ArpeggiatedSynth.h"
#include "engine/instruments/j106/J106Voice.h"

namespace Zel::H3M::J106 {

// A polyphonic analogue model with one oscillator to a voice, an LFO for all of them, a chord memory, an
// arpeggiator and a chorus. It is mono up to the chorus.
class J106 final : public ArpeggiatedSynth {
public:
    J106(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;                       // message thread, audio stopped
    const kxParameterInfo* getParameterInfo(int32_t index) const override;  // any thread
    bool hasDynamicParameterInfo(int32_t index) const override;

private:
    void applyParameter(int32_t index, float value) override;
    void onSwitch(int32_t index, bool on) override;
    bool play(const H3Event& event) override;
    bool renderVoices(float* left, float* right, int32_t frames) override;
    bool postProcess(float* left, float* right, int32_t frames, bool hasSound) override;
    void onController(uint8_t controller, uint8_t value) override;
    void onPitchBend(const H3Event& event) override;
    void onResetAllControllers() override;
    void onTempoChanged() override { updateRates(); }

    void updateSettings() override;
    void updateLanes();
    void updateRates();
    void applyEnvelopeParameter(int32_t index);
    void applyLfoParameter(int32_t index);
    void applyArpeggiatorParameter(int32_t index, float value);
    void recordChord();
    void retriggerLfo();
    void renderNoise(int32_t frames);
    bool filterSum(float* samples, int32_t frames, bool hasSound);

    SharedState shared{*this};
    std::vector<Voice> voices;
    AnalogueLfo lfo{AnalogueLfo::Polarity::SquareStartsLow};
    RcLowpass vintageNoiseFilter;
    J106ToneFilter toneFilter;
    DcBlocker highPass;
    JunoChorusCore chorus;
};

}  // namespace Zel::H3M::J106
