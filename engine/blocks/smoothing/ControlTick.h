#pragma once

#include <algorithm>
#include <cstdint>

namespace Zel::H3M {

// Says when control-rate work is due: every 32 samples at 44.1 kHz, unless its owner names another period.
class ControlTick {
public:
    ControlTick() = default;
    explicit ControlTick(int32_t samples) { start(samples); }

    void prepare(float sampleRate, float seconds = 0.00073f) { start(int32_t(seconds * sampleRate)); }
    void start(int32_t samples) {
        period = std::max(samples, 1);
        restart();
    }
    void restart() { countdown = 1; }  // the next sample ticks
    bool next() {                      // once per sample
        if (--countdown > 0) return false;
        countdown = period;
        return true;
    }
    // After next, for effects that render all up to the next tick in one go: skips as many samples as are
    // left before it, but not more than `most`, and returns their number.
    int32_t skip(int32_t most) {
        const int32_t count = std::min(most, countdown - 1);
        countdown -= count;
        return count;
    }
    int32_t getPeriod() const { return period; }

private:
    int32_t period = 32;
    int32_t countdown = 1;
};

}  // namespace Zel::H3M
