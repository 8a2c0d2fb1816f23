#pragma once

#include <array>
#include <atomic>

#include "engine/blocks/filters/AllpassCrossover.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Writes the chords that it detects to the log, about seven times a second: how strong each of the twelve
// notes is, from 0 to 9, and the name of their triad. The sound passes.
class ChordDisplay final : public H3Effect {
public:
    using H3Effect::H3Effect;

    bool prepare(H3ProcessContext* context) override;  // message thread, audio stopped
    void idle() override;                              // message thread; finds the chords

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    bool alwaysRenders() const override { return true; }

    // Of each analysis, in samples at the lower rate; each begins in the middle of the one before.
    static constexpr int32_t frameLength = 2048;
    static constexpr uint32_t ringLength = 8 * frameLength;

    void analyse(uint32_t start) const;

    AllpassCrossover lowPass;
    int32_t decimation = 1;  // samples for each one at the lower rate, of about 8 kHz
    int32_t countdown = 1;
    std::array<std::atomic<float>, ringLength> ring = {};  // the mono sum at the lower rate
    std::atomic<uint32_t> written = 0;                     // samples so far
    uint32_t analysed = 0;                                 // start of the next frame; message thread
};

}  // namespace Zel::H3M
