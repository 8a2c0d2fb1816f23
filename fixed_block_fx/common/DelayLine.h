#pragma once

#include <algorithm>
#include <cstdint>

#include "fixed_block_fx/common/Block.h"
#include "fixed_block_fx/common/Numeric.h"

namespace Zel::FixedBlock {

// A ring of samples or frames, written downwards: the element of age k lies k places above the write
// position. It is never cleared. What has not been written since `reset` reads as silence, so a reset takes
// constant time.
template <class Element, int32_t length>
class DelayLine {
public:
    // Blocks are read before they are written, which limits their delays to this range. NaN gives the
    // shortest.
    template <class Number>
    static Number clampDelay(Number samples) {
        return clampOrLowest<Number>(samples, blockFrames + 1, length - blockFrames);
    }

    void reset() { writePosition = fillCount = mask; }

    void write(Element element) {
        buffer[writePosition] = element;
        writePosition = (writePosition - 1) & mask;
        fillCount = std::max(fillCount - 1, 0);
    }

    // A line is written either by elements or by blocks, so a block never wraps.
    void writeDelayBlock(const Block<Element>& block) {
        std::reverse_copy(block.begin(), block.end(), buffer + writePosition - (blockFrames - 1));
        writePosition = (writePosition - blockFrames) & mask;
        fillCount = std::max(fillCount - blockFrames, 0);
    }

    // Interpolates at an exact age, as seen by the element that is written after `ahead` others. The age is
    // at least ahead + 1.
    template <class Number>
    Element readAtAge(Number age, int32_t ahead = 0) const {
        const int32_t whole = int32_t(age);
        const float fraction = float(age - Number(whole));
        return (1.0f - fraction) * at(whole - ahead) + fraction * at(whole - ahead + 1);
    }

    // The next block with an age of its own for each frame.
    Block<Element> readAtAges(const Block<double>& ages) const {
        Block<Element> block;
        for (int n = 0; n < blockFrames; ++n) block[n] = readAtAge(clampDelay(ages[n]), n);
        return block;
    }

    // The next block, one sample less late than `delay`.
    Block<Element> readDelayBlock(float delay) const {
        delay = clampDelay(delay);
        const int32_t whole = int32_t(delay);
        const float fraction = delay - float(whole);
        Block<Element> block;
        Element older = at(whole);
        for (int n = 0; n < blockFrames; ++n) {
            const Element newer = at(whole - n - 1);
            block[n] = fraction * older + (1.0f - fraction) * newer;
            older = newer;
        }
        return block;
    }

private:
    static constexpr int32_t mask = length - 1;
    static_assert((length & mask) == 0 && length > 2 * blockFrames);

    Element at(int32_t age) const {
        const int32_t position = (writePosition + age) & mask;
        return position >= fillCount ? buffer[position] : Element{};
    }

    int32_t writePosition = mask;
    int32_t fillCount = mask;  // the positions below it have not been written yet
    Element buffer[length];    // without a start value, on purpose
};

}  // namespace Zel::FixedBlock
