#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace Zel::H3M {

// Swing: how far each sixteenth of a bar is moved in time.
class GrooveOffset {
public:
    void setBarLength(double quarterNotes) { sixteenths = std::max(1, int32_t(4.0 * quarterNotes + 0.1)); }
    void setGroove(const float* newOffsets) {  // 16 values; null changes nothing
        if (!newOffsets) return;
        std::copy_n(newOffsets, 16, offsets);
        offsets[16] = offsets[0];
    }

    double getOffset(double quarterNotes) const {
        const double position = 4.0 * quarterNotes;
        const double sixteenth = std::floor(position);
        int64_t i = int64_t(sixteenth) % sixteenths;
        if (i < 0) i += sixteenths;  // hosts count a pre-roll below 0
        i &= 15;                     // longer bars start over
        return offsets[i] + (offsets[i + 1] - offsets[i]) * (position - sixteenth);
    }

private:
    int32_t sixteenths = 16;  // per bar
    float offsets[17] = {};   // the last repeats the first
};

}  // namespace Zel::H3M
