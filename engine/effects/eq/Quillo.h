#pragma once

#include <atomic>

#include "engine/effects/eq/ParametricEQ.h"

namespace Zel::H3M {

// A tone control: one knob for the lows, one for the highs.
class Quillo final : public H3Effect {
public:
    Quillo(kxDSP_Parent* owner, H3ProcessContext* context);

    // 2 and 3 move the high and the low shelf; data is a float from 0 to 1. Message thread.
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    bool alwaysRenders() const override { return true; }

    enum Parameter : int32_t { QuilloLow, QuilloHi, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    void moveShelves();

    std::atomic<float> lowFrequency, highFrequency;  // the message thread sets them, the audio side follows
    ParametricEQ eq;
};

}  // namespace Zel::H3M
