#pragma once

#include <vector>

#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Keeps sound below full scale without latency: it looks ahead within the block.
class SafetyLimiter final : public H3Effect {
public:
    SafetyLimiter(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t { Attack, Release, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    std::vector<float> peaks;  // of this block, each with a slope that leads up to it
    float slope = 0.0f;        // factor from one sample to the one before it
    float releaseCoefficient = 1.0f;
    float envelope = 0.0f;
};

}  // namespace Zel::H3M
