#pragma once

#include "engine/blocks/delay/DelayRing.h"
#include "engine/blocks/filters/DcBlocker.h"
#include "engine/blocks/modulators/SweepPhase.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// A short delay that sweeps against the direct sound. The Trigger starts a sweep by hand and lets it be heard
// for two beats more.
class Flanger final : public H3Effect {
public:
    enum Parameter : int32_t {
        Trigger,
        Sync,
        Rate,
        Depth,
        PreDelay,
        Feedback,
        Invert,
        LowCut,
        LfoWave,
        LfoPhase,
        Mix,
        parameterCount
    };

    Flanger(kxDSP_Parent* owner, H3ProcessContext* context);

    bool setProperty(uint32_t code, const void* data, int32_t size) override;  // audio
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void notify(uint32_t flags, double value) override;      // audio
    void setParameter(int32_t index, float value) override;  // audio
    bool hasDynamicParameterInfo(int32_t index) const override { return index == Rate; }
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t frames) override;

    static const kxParameterInfo parameters[parameterCount];
    static const kxParameterInfo syncedRate;

    static constexpr int32_t longestRun = 64;  // frames
    using Run = float[longestRun];

    struct Side {
        DelayRing ring;
        DcBlocker lowCut;
        float wet = 0.0f;
        float delay = 0.0f;  // samples
        float lag = 0.0f;    // what is left of the ramp from where a new sweep interrupted the last one
        bool isInterrupted = false;

        // catchingUp: the share of the lag that each frame takes off.
        void applyLag(float* delays, int32_t frames, float catchingUp);
        float process(float x, float feedbackGain, float delayNow);
    };

    bool isSynced() const { return getParameter(Sync) >= 0.5f; }
    bool followsSong() const { return isSynced() && !hasTriggered; }
    void updateRate();
    void setMix(float mix);
    void updateTrigger(int32_t frames);
    void sweepDelays(Run (&delays)[2], int32_t frames, float step);
    void renderRun(float** in, float** out, int32_t frames, int32_t offset, float step);

    SweepPhase sweep;
    float increment = 0.0f;  // of the sweep, per sample
    float cyclesPerBeat = 1.0f;

    bool isHeld = false;        // the Trigger
    bool hasTriggered = false;  // since prepare: the sweep has left the song
    float triggerLevel = 0.0f;  // 1 while held, 0 two beats later

    bool isSmoothing = false;
    BlockSmoother dry, wet, feedback;
    BlockSmoother depth, preDelay;  // samples
    BlockSmoother stereoOffset;     // -1 to 1
    BlockSmoother roundness;        // of the sweep: 0 triangle, 1 parabola, 2 bell
    Side sides[2];
};

}  // namespace Zel::H3M
