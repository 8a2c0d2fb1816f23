#pragma once

#include "engine/blocks/modulators/SweepPhase.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/Seam.h"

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
        void keep(int32_t stages) {
            std::fill(values + (stages > 0 ? stages + 1 : 0), std::end(values), 0.0f);
        }
    };
    struct Side {
        float coefficient = 0.0f, step = 0.0f;
        Chain first, second;  // the second one only with 2 or 4 poles
        float feedback = 0.0f, feedbackLow = 0.0f;
    };

    bool isSynced() const { return getParameter(Sync) >= 0.5f; }
    void updateRate();
    void aimSide(Side& side, float phase) const;
    // Returns what the effect adds to x * dryGain.
    float processSample(Side& side, float x, float feedbackGain, float blend, float dryGain, float wetGain);

    int32_t poles = 6;
    float cyclesPerBeat = 1.0f, syncOffset = 0.0f;  // the offset in cycles
    float rangeLog = 0.0f, topLog = 0.0f;           // of the sweep, as 2 pi f / sample rate
    float lowCutCoefficient = 0.0f;
    float roundness = 0.0f;  // of the sweep: 0 triangle, 1 parabola, 2 its square

    ControlTick tick;
    SweepPhase sweep;
    float increment = 0.0f;      // of the sweep, per tick
    BlockSmoother stereoOffset;  // -1 to 1; moves with the ticks
    BlockSmoother dry, wet, feedback;
    BlockSmoother firstBlend;  // how much the second chain gets of the first
    Side sides[2];
    Seam seam;  // for the number of poles
};

}  // namespace Zel::H3M
