#pragma once

#include "engine/blocks/modulators/SweepPhase.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Four vintage phaser pedals. The right side sweeps shifted against the left one, or at a speed of its own.
class VintagePhaser final : public H3Effect {
public:
    VintagePhaser(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio
    bool hasDynamicParameterInfo(int32_t index) const override { return index == Offset; }
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t { Rate, Depth, Feedback, Offset, OffsetType, Model, Mix, parameterCount };
    static const kxParameterInfo parameters[parameterCount];
    static const kxParameterInfo rateOffset;

    enum Pedal : int32_t { Vibe, Stone, Ninety, Tron };  // the last one has six stages, the others four

    struct Stage {  // first-order allpass
        float state = 0.0f;

        float process(float x, float coefficient) {
            const float y = coefficient * x + state;
            state = x - coefficient * y;
            return y;
        }
    };
    struct TronStages {  // what the others don't have
        Stage stages[2];
        float feedback = 0.0f, feedbackLow = 0.0f;
    };
    struct Side {
        float coefficients[2] = {}, steps[2] = {};  // of the odd and the even stages; equal in the Tron
        Stage stages[4];
        TronStages tron;
        float output = 0.0f;
    };

    bool hasOwnRate() const { return getParameter(OffsetType) >= 0.5f; }
    void setPedal(Pedal newPedal);
    void updateRate();
    void updateRange();
    void updateFeedback();
    void moveSweeps();
    void aimSide(Side& side, float phase) const;
    float shift(Side& side, float x) const;

    Pedal pedal = Ninety;
    float topLog = 0.0f, rangeLog = 0.0f;  // of the sweep, as 2 pi f / sample rate
    float range = 0.0f;                    // in spans of two decades

    ControlTick tick;
    SweepPhase leftSweep, rightSweep;
    float increment = 0.0f, rightIncrement = 0.0f;  // per tick
    BlockSmoother stereoOffset;                     // -1 to 1; moves with the ticks
    BlockSmoother pace{1.0f};  // share of the way to its target that a stage goes in a tick

    BlockSmoother dry, wet;
    BlockSmoother middleFeedback;           // enters after two stages
    BlockSmoother tronFeedback, tronShare;  // goes around all stages; share of the last two
    Side sides[2];
};

}  // namespace Zel::H3M
