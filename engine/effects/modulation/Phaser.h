#pragma once

#include <algorithm>

#include "engine/blocks/modulators/SweepPhase.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Notches that sweep through the spectrum, one for each pair of poles.
class Phaser final : public H3Effect {
public:
    enum Parameter : int32_t {
        Sync,
        Rate,
        Depth,
        Feedback,
        LowCut,
        Centre,
        Poles,
        LfoWave,
        Offset,
        Mix,
        parameterCount
    };

    Phaser(kxDSP_Parent* owner, H3ProcessContext* context);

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

    // First-order allpasses in series.
    struct Chain {
        float values[9] = {};  // the last input, then the last output of each stage

        float process(float x, float coefficient, int32_t stages);
        // Further stages start as if they had settled: lows pass them unchanged.
        void settleAfter(int32_t stages) { std::fill(values + stages + 1, std::end(values), values[stages]); }
    };
    struct Side {
        float coefficient = 0.0f, step = 0.0f;
        Chain ahead, looped;  // before and in the feedback loop; the first one only with 2 or 4 poles
        float feedback = 0.0f, feedbackLow = 0.0f;
    };

    bool isSynced() const { return getParameter(Sync) >= 0.5f; }
    void setPoles(int32_t count);
    void updateMix();
    void updateRate();
    void aimSide(Side& side, float phase) const;
    float processChain(Chain& chain, float x, float coefficient) const;
    // Returns what the effect adds to x * dryGain.
    float processSample(Side& side, float x, float feedbackGain, float dryGain, float wetGain);

    // In the block that plays:
    int32_t stages = 6;  // of each chain
    bool hasChainAhead = false;
    bool isGliding = false;  // to another number of poles

    float cyclesPerBeat = 1.0f, syncOffset = 0.0f;  // the offset in cycles
    float rangeLog = 0.0f, topLog = 0.0f;           // of the sweep, as 2 pi f / sample rate
    float lowCutCoefficient = 0.0f;
    float roundness = 0.0f;  // of the sweep: 0 triangle, 1 parabola, 2 its square

    ControlTick tick;
    SweepPhase sweep;
    float increment = 0.0f;      // of the sweep, per tick
    BlockSmoother stereoOffset;  // -1 to 1; moves with the ticks
    BlockSmoother dry, wet, feedback;
    BlockSmoother aheadBlend;  // how much the loop gets of the chain ahead
    BlockSmoother poles;       // glides along the stages
    Side sides[2];
};

}  // namespace Zel::H3M
