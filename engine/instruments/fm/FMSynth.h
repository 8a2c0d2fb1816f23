#pragma once

#include "engine/blocks/smoothing/LinearRamp.h"
#include "engine/instruments/fm/FmInstrument.h"

namespace Zel::H3M {

// A small FM instrument: four operators with one common envelope, and few enough knobs to know them all.
class FMSynth final : public FmInstrument {
public:
    FMSynth(kxDSP_Parent* owner, H3ProcessContext* context);

private:
    enum Parameter : int32_t {
        Algorithm,
        Feedback,
        Op1Ratio,
        Op1Level = Op1Ratio + OperatorBank::operatorCount,
        Attack = Op1Level + OperatorBank::operatorCount,
        Decay,
        Sustain,
        Release,
        parameterCount
    };
    static const kxParameterInfo parameterTable[parameterCount];

    struct Voice : FmVoice {
        LinearRamp gain;
    };

    void applyParameter(int32_t index, float value) override;
    FmVoice* createVoice() override { return startVoice<Voice>(voiceTag); }
    void modulate(FmVoice& voice, int32_t frames) override;
    uint32_t mix(std::span<FmVoice* const> group, OperatorBank::Sound* sounds, int32_t frames,
                 float* const* buses) override;
};

}  // namespace Zel::H3M
