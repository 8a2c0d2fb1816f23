#pragma once

#include "engine/blocks/filters/StateVariableFilter.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/effects/H3Effect.h"
#include "engine/effects/common/Meters.h"

namespace Zel::H3M {

// Takes away the lowest frequencies, up to 1 kHz, with a resonance at the edge.
class HighpassFilter final : public H3Effect {
public:
    HighpassFilter(kxDSP_Parent* owner, H3ProcessContext* context);

    const void* getProperty(uint32_t code, int32_t* size) override;  // "imtl", "imtr": input meters
    bool prepare(H3ProcessContext* context) override;                // message thread, audio stopped
    void setParameter(int32_t index, float value) override;          // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t { Cutoff, Resonance, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    // Follows its target by 1 % every millisecond.
    struct Follower {
        float current = 0.0f, target = 0.0f;
        void step() { current += (target - current) * 0.01f; }
        void snap() { current = target; }
        void endBlock() {
            if (std::fabs(target - current) < 1e-6f) snap();
        }
    };

    StateVariableFilter filter;
    ControlTick tick;
    Follower cutoff;  // cycles per sample
    Follower resonance;
    PeakMeter inputLeft, inputRight;
};

}  // namespace Zel::H3M
