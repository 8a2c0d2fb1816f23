#pragma once

#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Says which loudspeaker is which: plays a soft tone on one channel after the other, each a second long and
// higher than the last, pauses and starts again.
class SurroundTester final : public H3Effect {
public:
    using H3Effect::H3Effect;

    bool prepare(H3ProcessContext* context) override;  // message thread, audio stopped

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    bool alwaysRenders() const override { return true; }

    int32_t step = 0;    // the channel that plays, then Channel::count for the pause
    int32_t played = 0;  // samples of this step
    float phase = 0.0f;  // -1 to 1
};

}  // namespace Zel::H3M
