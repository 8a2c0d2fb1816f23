#pragma once

#include <array>

#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// An equaliser inside larger effects, which forward their parameters to it: two shelves, two peaks, a low
// cut, a high cut and an output gain.
class FourBandEQ final : public H3Effect {
public:
    enum Parameter : int32_t {
        LowGain,
        LowFreq,
        MidGain,
        MidFreq,
        MidQ,
        HiMidGain,
        HiMidFreq,
        HiMidQ,
        HighGain,
        HighFreq,
        LowCut,
        HighCut,
        Output,
        parameterCount,
    };

    FourBandEQ(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    static const kxParameterInfo parameters[parameterCount];

    // What the sound is computed from. A height is half of what a band adds to a gain of 1.
    enum Coefficient : int32_t {
        LowTuning,
        LowHeight,
        MidTuning,
        MidHeight,
        MidDamping,
        HiMidTuning,
        HiMidHeight,
        HiMidDamping,
        HighTuning,
        HighHeight,
        LowCutTuning,
        HighCutTuning,
        OutputGain,
        coefficientCount,
    };
    using Coefficients = std::array<float, coefficientCount>;

    struct Peak {
        float previous = 0.0f;  // input
        float band = 0.0f, low = 0.0f;

        float process(float x, float tuning, float height, float damping);
    };
    struct Channel {
        Peak mid, hiMid;
        float previous = 0.0f;  // input of the shelves
        float lowShelf = 0.0f, highShelf = 0.0f;
        float highCut = 0.0f, lowCut = 0.0f;

        float process(float x, const Coefficients& c);
    };

    float plain(Parameter index) const;
    void setPeak(Parameter gain, Parameter frequency, Parameter q, Coefficient tuning);

    std::array<BlockSmoother, coefficientCount> smoothers;
    bool changed = false;  // a coefficient moves
    Channel channels[2];
};

}  // namespace Zel::H3M
