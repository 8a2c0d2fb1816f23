#pragma once

#include "engine/blocks/filters/AllpassCrossover.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/blocks/smoothing/GlidingSplit.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Adds weight and air: more of the lows, more of the highs, and new overtones above them.
class Enhancer final : public H3Effect {
public:
    Enhancer(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t {
        LowGain,
        LowFreq,
        HighGain,
        HighFreq,
        Harmonics,
        HarmPhase,
        Output,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];

    struct HighPass {
        float band = 0.0f, low = 0.0f;

        float process(float x, float coefficient, float feedback);
    };

    void followHighFrequency();
    Double2 makeOvertones(float left, float right, float amount);

    bool changed = false;
    BlockSmoother lowGain, highGain, harmonics, outputGain;

    float lowCoefficient = 0.0f;
    float lowStates[2] = {};  // of both channels together

    GlidingSplit highFrequency;
    float highCoefficient = 0.0f, highFeedback = 0.0f;
    HighPass highsLeft, highsRight;

    StereoAllpassCrossover source;     // what lies above 750 Hz makes the overtones
    StereoAllpassCrossover overtones;  // and those above the high frequency are heard
};

}  // namespace Zel::H3M
