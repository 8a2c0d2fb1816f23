#pragma once

#include <atomic>

#include "engine/effects/H3Effect.h"
#include "engine/effects/common/Meters.h"

namespace Zel::H3M {

// A fader, with meters after it.
class Gain final : public H3Effect {
public:
    Gain(kxDSP_Parent* owner, H3ProcessContext* context);

    // "smal" makes it a plain level control of up to 12 dB, for good. Message thread.
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    // "omtl", "omtr": output peaks; "RMmt": loudness. Message thread.
    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;  // message thread, audio stopped
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t { Vol, parameterCount };
    static const kxParameterInfo parameters[parameterCount];
    static const kxParameterInfo smallVol;

    float getTarget() const;

    std::atomic<bool> isSmall = false;
    float gain = 0.0f;
    RmsWindow window;
    PeakMeter peakLeft, peakRight, loudness;
};

}  // namespace Zel::H3M
