#pragma once

#include "engine/blocks/reverb/ReflectionPatterns.h"
#include "engine/core/H3AudioBuffer.h"

namespace Zel::H3M {

// One channel of early reflections: a delay line with eight taps, and a ninth that feeds the reverb tail.
class ReflectionTapLine {
public:
    static constexpr int32_t blockSize = 64;

    void setLength(int32_t samples);  // message thread; the longest delay is one sample less
    void clear();
    int32_t getLongestDelay() const { return length - 1; }

    // Delays in samples; tap times are multiplied by rate, then by spread. The taps that sounded until now
    // can be faded out.
    void updateTaps(const ReflectionPattern& pattern, float rate, float spread, int32_t preDelay,
                    int32_t feedDelay);

    // Replaces up to blockSize samples by the reverb feed. Reflections may be null, and so may the shares
    // that the taps of before still have of each sample.
    void process(float* signal, float* reflections, const float* sharesOfBefore, int32_t count);

private:
    void write(const float* signal, int32_t count);
    const float* readFrom(int32_t delay) const;

    struct Taps {
        int32_t feedDelay = 0;
        int32_t delays[ReflectionPattern::taps] = {};
        float gains[ReflectionPattern::taps] = {};
    };
    void sum(const Taps& taps, float* reflections, int32_t count) const;

    // A ring buffer that holds a block more than the longest delay. Its first block is repeated after its
    // end, so that a block can be read in one piece from anywhere.
    H3AudioBuffer ring;
    int32_t length = 0;
    int32_t ringSize = 0;
    int32_t writeIndex = 0;

    Taps now, before;
};

}  // namespace Zel::H3M
