#pragma once

#include "engine/blocks/delay/DelayRing.h"
#include "engine/blocks/filters/TwoPole.h"
#include "engine/blocks/modulators/SweepPhase.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/Seam.h"

namespace Zel::H3M {

// A wide chorus of three, four or six voices that leaves the bass alone.
class MultiChorus final : public H3Effect {
public:
    enum Parameter : int32_t { Rate, Depth, PreDelay, Width, LowCut, Mode, LfoWave, Mix, parameterCount };

    MultiChorus(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t frames) override;

    static const kxParameterInfo parameters[parameterCount];

    struct Pair {
        float left, right;
    };

    void updateVoices();
    void updateMix();
    void moveControls();
    void aimTaps();
    Pair nextWet(float left, float right);
    bool isCascade() const { return voices == 6 && !isSine; }  // one chorus into another

    int32_t voices = 4;
    bool isSine = true;
    float voiceOffset = 0.0f;  // between the sweeps of the voices, 0 to 1
    float innerGain = 1.0f;    // of the third and fourth voice

    ControlTick tick;
    SweepPhase sweep;
    float increment = 0.0f;      // of the sweep, per tick
    BlockSmoother depth, delay;  // samples; move with the ticks, as the low cut does
    BlockSmoother lowCutCoefficient;

    bool isSmoothing = false;
    BlockSmoother narrowing;  // 0 wide to 0.5 mono
    BlockSmoother dry, wet;
    BlockSmoother fadeIn{1.0f};

    DelayRing rings[2];  // left and right; in the cascade the first chorus and the second
    RampedTap taps[6];
    TwoPole<> lowCut[2];
    float brightened[2] = {};
    Seam seam;  // for the number of voices and their wave
};

}  // namespace Zel::H3M
