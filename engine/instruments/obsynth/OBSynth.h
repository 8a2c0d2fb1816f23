#pragma once

#include <bitset>
#include <optional>
#include <vector>

#include "engine/blocks/filters/DcBlocker.h"
#include "engine/instruments/common/SequencedSynth.h"
#include "engine/instruments/obsynth/HalfbandDecimator.h"
#include "engine/instruments/obsynth/OBSynthParameters.h"
#include "engine/instruments/obsynth/OBSynthVoice.h"

namespace Zel::H3M::OBSynth {

// A polyphonic analogue model with two oscillators to a voice, unison, oversampling, an arpeggiator and a
// step sequencer of four lanes that records chords.
class OBSynth final : public SequencedSynth {
public:
    OBSynth(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;                       // message thread, audio stopped
    const kxParameterInfo* getParameterInfo(int32_t index) const override;  // any thread
    bool hasDynamicParameterInfo(int32_t index) const override;

private:
    // The way of one channel from the voices to the output.
    struct OutputChannel {
        float oversampled[longestOversampledSlice] = {};
        HalfbandDecimator decimators[2];
        float latest = 0.0f;  // behind the decimators
        DcBlocker dcBlocker;
    };

    void applyParameter(int32_t index, float value) override;
    void onSwitch(int32_t index, bool on) override;
    bool play(const H3Event& event) override;
    void generateNotes(int32_t frames) override;
    bool renderVoices(float* left, float* right, int32_t frames) override;
    bool postProcess(float* left, float* right, int32_t frames, bool hasSound) override;
    void onController(uint8_t controller, uint8_t value) override;
    void onPitchBend(const H3Event& event) override;
    void onPolyPressure(uint8_t key, uint8_t pressure) override;
    void onChannelPressure(uint8_t pressure) override;
    void onResetAllControllers() override;
    void onTempoChanged() override;
    void updateSettings() override;

    void applyPlayParameter(int32_t index, float value);
    void updateStepRate();
    void updateVolume();
    void fitOutput();
    void renderTogether(float* left, float* right, int32_t samples);
    void addOutput(OutputChannel& channel, float* out, int32_t frames);
    void recordChordNote(const H3Event& note);
    void closeChord();
    int32_t getChordWindow() const { return int32_t(0.05f * context->sampleRate); }

    SharedState shared{*this};
    std::bitset<parameterCount> changedSettings;  // since the last updateSettings
    std::vector<Voice> voices;
    LfoState globalLfo;
    OutputChannel channels[2];

    std::optional<int32_t> chordTimer;  // samples since the first note of the chord that is being recorded
    int32_t recordLane = 0;
};

}  // namespace Zel::H3M::OBSynth
