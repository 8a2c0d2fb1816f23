#pragma once

#include <atomic>
#include <memory>

#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Shows the last 20 ms of the sound up to where it crossed zero on its way up, so that a steady tone stands
// still. The audio passes untouched.
class Oscilloscope final : public H3Effect {
public:
    static constexpr int32_t maxColumns = 1000;

    // The data of property 0: asks for a lowest and a highest value in each column of a display, scaled to
    // fill the range of 16 bits.
    struct DrawRequest {
        int32_t columns;
        int16_t* values;
    };

    using H3Effect::H3Effect;

    bool setProperty(uint32_t code, const void* data, int32_t size) override;  // message thread
    bool prepare(H3ProcessContext* context) override;  // message thread, audio stopped

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    bool alwaysRenders() const override { return true; }

    void draw(const DrawRequest& request) const;

    // A quarter of a second: far more than is drawn, so that the audio thread doesn't catch up with a reader.
    std::unique_ptr<std::atomic<float>[]> ring;
    int32_t length = 0;
    int32_t position = 0;  // that is written next; audio
    float previous = 0.0f;
    std::atomic<int32_t> trigger = 0;  // where the sound last crossed zero upwards
};

}  // namespace Zel::H3M
