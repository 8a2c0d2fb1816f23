#pragma once

#include "engine/blocks/delay/CrossfadedTaps.h"
#include "engine/blocks/smoothing/BlockSmoother.h"

namespace Zel::H3M {

// Echoes in a rhythm: taps of a delay line on the sixteenths of a pattern, each with its own gains for the
// speakers.
template <size_t speakers>
class TapPattern {
public:
    static constexpr size_t tapCount = 4;
    using Gains = std::array<float, speakers>;

    void prepare(float sampleRate) { taps.prepare(sampleRate); }
    void settle() {
        taps.settle();
        taps.forget();
        for (auto& tap : gains)
            for (BlockSmoother& gain : tap) gain.snap();
    }

    // Audio.
    void setPlace(size_t tap, float samples) { taps.set(tap, std::max(int32_t(samples + 0.5f) - 1, 0)); }
    void setGains(size_t tap, const Gains& wanted) {
        for (size_t speaker = 0; speaker < speakers; ++speaker) gains[tap][speaker].set(wanted[speaker]);
    }
    void beginRun(float smoothingSpeed) {
        for (auto& tap : gains)
            for (BlockSmoother& gain : tap) gain.begin(smoothingSpeed);
    }
    void next() { taps.next(); }  // with each sample that the line gets
    float read(size_t tap, const DelayRing& line) const { return taps.read(tap, line); }
    void place(size_t tap, float sound, Gains& sum) {
        for (size_t speaker = 0; speaker < speakers; ++speaker)
            sum[speaker] += sound * gains[tap][speaker].next();
    }

private:
    CrossfadedTaps<tapCount> taps;
    std::array<std::array<BlockSmoother, speakers>, tapCount> gains;
};

}  // namespace Zel::H3M
