#pragma once

#include "engine/blocks/delay/DelayRing.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Makes a stereo sound wider or narrower, by different amounts in the lows, the mids and the highs. A short
// delay of the right side widens it further.
class StereoWidth final : public H3Effect {
public:
    StereoWidth(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t { Width, Low, Mid, High, Delay, LevelTrim, PanTrim, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    float widen(float difference);

    bool changed = false;
    BlockSmoother lowWidth, midWidth, highWidth;
    BlockSmoother leftGain, rightGain;
    float belowHigh = 0.0f, belowMid = 0.0f;  // low-pass states of the difference between the sides
    float highCoefficient = 0.0f, midCoefficient = 0.0f;

    DelayRing delayLine;
    double delay = 0.0, targetDelay = 0.0;  // samples; a float would stop short of the target
};

}  // namespace Zel::H3M
