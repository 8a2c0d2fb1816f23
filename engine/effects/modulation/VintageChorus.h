#pragma once

#include "engine/blocks/delay/DelayRing.h"
#include "engine/blocks/modulators/SweepPhase.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/ReadOut.h"

namespace Zel::H3M {

// The warm chorus of an old synthesizer: one dull delay, the same on both sides, under a smooth sweep.
class VintageChorus final : public H3Effect {
public:
    VintageChorus(kxDSP_Parent* owner, H3ProcessContext* context);

    // "lfo ": 1 in the second half of its cycle. Message thread.
    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t frames) override;

    enum Parameter : int32_t { Rate, Depth, Mix, Feedback, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    void updateMix();
    float readRing(float delay) const;
    float dull(float x);

    DelayRing ring;
    SweepPhase sweep;
    float increment = 0.0f;      // of the sweep, per sample
    float smoothedSweep = 0.0f;  // 0 to 1
    float filterCoefficient = 0.0f;
    float filter[4] = {};

    bool isSmoothing = false;
    BlockSmoother depth;  // samples
    BlockSmoother dry, wet, feedback;
    ReadOut lamp;
};

}  // namespace Zel::H3M
