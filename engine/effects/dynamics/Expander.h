#pragma once

#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/Meters.h"

namespace Zel::H3M {

// Turns quiet sound down further, the more the farther it is below the threshold.
class Expander final : public H3Effect {
public:
    Expander(kxDSP_Parent* owner, H3ProcessContext* context);

    // Level meters and "rmet", the strongest reduction in dB / 100. Message thread.
    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t { Threshold, Ratio, Range, Attack, Release, Output, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    BlockSmoother threshold;  // amplitude
    BlockSmoother exponent;   // of the distance to the threshold
    BlockSmoother lowestGain;
    float attackCoefficient = 1.0f, releaseCoefficient = 1.0f;
    float envelope = 1e-8f;
    float outputGain = 1.0f, smoothedOutputGain = 1.0f;
    LevelMeters levels;
    ReductionMeter reduction;
};

}  // namespace Zel::H3M
