#pragma once

#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/character/DriftingLfo.h"

namespace Zel::H3M {

// The unsteady level of a worn tape: two tremolos that wander in speed and depth, and short dropouts.
class VolumeMods final : public H3Effect {
public:
    enum Parameter : int32_t {
        VolDepth,
        VolVary,
        VolFastRate,
        VolSlowRate,
        VolBalance,
        VolFastDrift,
        VolSlowDrift,
        VolStereo,
        VolDropOuts,
        publicCount,
        VolDepthOffset = publicCount,  // scales VolDepth
        parameterCount
    };

    VolumeMods(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override { settle(); }

    static const kxParameterInfo parameters[parameterCount];

    struct SecondsRange {
        float shortest = 0.0f, span = 0.0f;

        int32_t draw(float sampleRate) const;  // samples
    };

    void settle();
    void updateDropouts();
    void varyDepth();
    void dropOut();

    float smoothing = 0.0f;
    DriftingLfo fast{1.0f}, slow{4.0f};
    BlockSmoother balance;  // 0 fast, 1 slow
    BlockSmoother depth;
    float vary = 0.0f, varied = 1.0f, variedStep = 0.0f;
    int32_t variedCountdown = 1;

    BlockSmoother dropoutMix;
    SecondsRange dropout, gap;
    int32_t dropoutSamples[2] = {}, gapSamples = 1;  // left to go
    float dropoutGains[2] = {1.0f, 1.0f};
    float dropoutCoefficient = 0.0f;
};

}  // namespace Zel::H3M
