#pragma once

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdint>

namespace Zel::H3M {

// Swing: how far each sixteenth of a bar is moved in time.
class GrooveOffset {
public:
    void setBarLength(double quarterNotes) { sixteenths = std::max(1, int32_t(4.0 * quarterNotes + 0.1)); }
    // 16 values; null changes nothing. Any thread, while another one reads.
    void setGroove(const float* newOffsets) {
        if (!newOffsets) return;
        for (int i = 0; i <= 16; ++i) offsets[i].store(newOffsets[i & 15], std::memory_order_relaxed);
    }

    double getOffset(double quarterNotes) const {
        const double position = 4.0 * quarterNotes;
        const double sixteenth = std::floor(position);
        int64_t i = int64_t(sixteenth) % sixteenths;
        if (i < 0) i += sixteenths;  // hosts count a pre-roll below 0
        i &= 15;                     // longer bars start over
        const float offset = offsets[i].load(std::memory_order_relaxed);
        const float next = offsets[i + 1].load(std::memory_order_relaxed);
        return offset + (next - offset) * (position - sixteenth);
    }

private:
    int32_t sixteenths = 16;              // per bar
    std::atomic<float> offsets[17] = {};  // the last repeats the first
};

}  // namespace Zel::H3M
