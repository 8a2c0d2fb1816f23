#pragma once

#include "engine/blocks/delay/DelayRing.h"
#include "engine/blocks/modulators/SweepPhase.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/ReadOut.h"

namespace Zel::H3M {

// Two modulated delays of the mono sum, one for each side, that make one sound seem like two.
class Chorus final : public H3Effect {
public:
    enum Parameter : int32_t { Rate, Depth, PreDelay, Feedback, LfoWave, LfoPhase, Mix, parameterCount };

    Chorus(kxDSP_Parent* owner, H3ProcessContext* context);

    // "lfo ": 1 in the second half of its cycle. Message thread.
    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    static const kxParameterInfo parameters[parameterCount];

    void updateFeedback();
    bool beginBlock();

    DelayRing ring;
    SweepPhase sweep;
    float increment = 0.0f;  // of the sweep, per sample

    bool isSmoothing = false;
    BlockSmoother dry, ringInput, feedback;
    BlockSmoother depth, preDelay;  // samples
    BlockSmoother stereoOffset;     // of the left tap to the sweep, and of the right one to the left; -1 to 1
    BlockSmoother roundness;        // of the sweep: 0 triangle, 1 sine
    float brightened[2] = {};
    ReadOut lamp;
};

}  // namespace Zel::H3M
