#pragma once

#include "engine/blocks/filters/StateVariableFilter.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/Meters.h"

namespace Zel::H3M {

// Makes the attacks of notes harder or softer and their sustain longer or shorter, however loud they are.
class Transient final : public H3Effect {
public:
    Transient(kxDSP_Parent* owner, H3ProcessContext* context);

    // Level meters; "rmet" and "lmet": the strongest change by the shaper and by the
    // limiter, in dB / 100. Message thread.
    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t {
        Attack,
        AttackLength,
        Sustain,
        Output,
        Limit,
        FastEnv,
        SlowEnv,
        Smooth,
        HPFilterCutoff,
        Curve,
        SustainHPFilterCutoff,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];

    // Two followers of one level, of which one is faster: they diverge at attacks and at ends of notes.
    struct Envelopes {
        float key = 1.0f;  // rises at once, falls smoothly
        float fast = 1e-8f, slow = 1e-8f;
        float fastCoefficient = 1.0f, slowCoefficient = 1.0f;

        void follow(float level, float smooth);
        void rest() {
            key = 1.0f;
            fast = slow = 1e-8f;
        }
    };

    float nextGain(float left, float right);
    float attackGain() const;
    float sustainGain(float sustain) const;

    StateVariableFilter attackFilter;  // two stages for each side
    StateVariableFilter sustainFilter;
    float attackCutoff = 0.0f;  // cycles per sample

    float attackAmount = 0.0f;
    bool softensAttack = false;
    BlockSmoother sustain;  // 0.5 leaves it alone
    float curve = 1.0f;
    float smoothCoefficient = 1.0f;
    Envelopes attackEnvelopes, sustainEnvelopes;

    float outputGain = 1.0f, smoothedOutputGain = 1.0f;
    bool limits = true;
    LevelMeters levels;
    ReductionMeter change, limiting;
};

}  // namespace Zel::H3M
