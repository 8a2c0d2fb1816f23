#pragma once

#include "engine/blocks/delay/DelayRing.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Widens the sound with two delays that drift against each other, so slowly that the pitch hardly moves.
class DimensionChorus final : public H3Effect {
public:
    DimensionChorus(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t { Speed, Depth, Intensity, Spread, Mix, MonoMode, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    float nextTriangle();

    DelayRing ring;
    float triangle = 0.0f, triangleStep = 0.0f;  // -1 to 1
    float highPass = 0.0f, previousInput = 0.0f;
    float highPassLoss = 0.0f;  // per sample
    bool isMono = false;

    bool isSmoothing = false;
    BlockSmoother delay, depth, secondDelay;  // samples; the last one on top of the first
    BlockSmoother wet;
    BlockSmoother separation;  // 0 both taps on both sides, 1 one on each, 2 the other one subtracted
};

}  // namespace Zel::H3M
