#pragma once

#include <algorithm>
#include <cstdint>

namespace Zel::H3M {

// Says when the slow part of an effect is due: every 32 samples at 44.1 kHz, unless it names another time.
class ControlTick {
public:
    void prepare(float sampleRate, float seconds = 0.00073f) { start(int32_t(seconds * sampleRate)); }
    void start(int32_t samples) {
        period = std::max(samples, 1);
        countdown = 1;  // the first sample ticks
    }
    bool next() {  // once per sample
        if (--countdown > 0) return false;
        countdown = period;
        return true;
    }
    int32_t getPeriod() const { return period; }

private:
    int32_t period = 32;
    int32_t countdown = 1;
};

}  // namespace Zel::H3M
