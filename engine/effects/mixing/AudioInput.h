#pragma once

#include <atomic>

#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

class H3StreamManager;

// Brings what the host sends to the instance into a patch, without rumble and DC offset.
class AudioInput final : public H3Effect {
public:
    // Gets no input unless the owner is a patch.
    AudioInput(kxDSP_Parent* owner, H3ProcessContext* context);

    // 2: the input level, 1 at full scale and 0 at -58 dB. Message thread.
    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    bool alwaysRenders() const override { return true; }

    enum Parameter : int32_t { Level, parameterCount };
    static const kxParameterInfo parameters[parameterCount];
    static constexpr uint32_t meterProperty = 2;

    // Returns the peak of what came from the host.
    float addHostSound(const float* host, const float* in, float* out, int32_t frames,
                       float& offsetLevel) const;

    H3StreamManager* const streams;
    BlockSmoother level;
    float speed = 0.0f;                       // of the high-pass
    float offsetLevels[Channel::count] = {};  // what the high-pass takes away
    int32_t hostTail = 0;                     // samples until the host's sound has died away
    std::atomic<float> peak = 0.0f;           // of the last block; negative once it has been read
    float meter = 0.0f;
};

}  // namespace Zel::H3M
