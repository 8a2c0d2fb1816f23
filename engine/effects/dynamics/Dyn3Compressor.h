#pragma once

#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/Meters.h"

namespace Zel::H3M {

// A compressor with a soft knee and a mix with the dry sound. It computes in octaves of level: 6 dB each.
class Dyn3Compressor final : public H3Effect {
public:
    Dyn3Compressor(kxDSP_Parent* owner, H3ProcessContext* context);

    // Level meters; "iRMt" and "RMmt": loudness before and after; "rmet": the strongest reduction in dB /
    // 100. Message thread.
    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t { Threshold, Ratio, Knee, Attack, Release, Output, Mix, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    // The values that are smoothed, once every eight samples.
    struct Curve {
        float threshold = 0.0f;  // octaves
        float knee = 0.0f;       // its width, octaves
        float slope = 0.0f;      // octaves that the gain falls for each octave above the threshold
        float outputGain = 1.0f;

        void approach(const Curve& target, float part);
        float gainAt(float level) const;
    };

    Curve curve, target;
    int32_t countdown = 1;            // samples to the next step
    float approach = 0.0f;            // smoothing coefficient of a step
    BlockSmoother attackCoefficient;  // a sudden short attack would make the envelope jump
    float releaseCoefficient = 1.0f;
    float envelope = 0.0f;
    BlockSmoother mix;
    LevelMeters levels;
    RmsMeter inputLoudness, outputLoudness;
    ReductionMeter reduction;
};

}  // namespace Zel::H3M
