#pragma once

#include <array>
#include <cstdint>
#include <cstring>

#include "fixed_block_fx/common/Block.h"

namespace Zel::FixedBlock {

// Delay lines of whole samples with one write position, read and written a block at a time.
template <size_t count, int32_t length>
class LineBank {
public:
    using Blocks = std::array<MonoBlock, count>;
    using Delays = std::array<int32_t, count>;

    void clear() {
        std::memset(lines, 0, sizeof lines);
        position = 0;
    }

    // What will be that late for the next block. A delay runs from one block to the length of a line.
    Blocks read(const Delays& delays) const {
        Blocks blocks;
        for (size_t line = 0; line < count; ++line) {
            const int32_t start = (position - delays[line]) & (length - 1);
            std::memcpy(blocks[line].data(), &lines[line][start], sizeof(MonoBlock));
        }
        return blocks;
    }

    void write(const Blocks& blocks) {
        for (size_t line = 0; line < count; ++line) {
            std::memcpy(&lines[line][position], blocks[line].data(), sizeof(MonoBlock));
            if (position == 0) std::memcpy(&lines[line][length], blocks[line].data(), sizeof(MonoBlock));
        }
        position = (position + blockFrames) & (length - 1);
    }

    // Writes before it reads, so the delay runs from 0 to one block less than the length.
    Blocks delay(const Blocks& blocks, int32_t frames) {
        write(blocks);
        Delays delays;
        delays.fill(frames + blockFrames);
        return read(delays);
    }

private:
    static_assert((length & (length - 1)) == 0 && length >= blockFrames);

    int32_t position = 0;
    float lines[count][length + blockFrames];  // each repeats its first block at the end, so no read wraps
};

}  // namespace Zel::FixedBlock
