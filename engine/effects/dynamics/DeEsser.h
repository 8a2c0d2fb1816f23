#pragma once

#include "engine/blocks/filters/AllpassCrossover.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/blocks/smoothing/GlidingSplit.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/Meters.h"

namespace Zel::H3M {

// Keeps the highs of a voice below a threshold, and raises them when they are quieter than that.
class DeEsser final : public H3Effect {
public:
    DeEsser(kxDSP_Parent* owner, H3ProcessContext* context);

    const void* getProperty(uint32_t code, int32_t* size) override;  // 5: the lowest gain since the last read
    bool prepare(H3ProcessContext* context) override;                // message thread, audio stopped
    void setParameter(int32_t index, float value) override;          // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t { Mode, Freq, Thresh, Pressure, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    BlockSmoother listening;  // 1 plays the highs alone
    GlidingSplit frequency;
    StereoAllpassCrossover crossover;
    float inverseThreshold = 1.0f, pressure = 1.0f;
    float attackCoefficient = 1.0f, releaseCoefficient = 1.0f;
    float gain = 1.0f;
    LowestGainMeter meter;
};

}  // namespace Zel::H3M
