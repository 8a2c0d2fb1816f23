#pragma once

#include <algorithm>
#include <cstdint>

#include "engine/core/H3AudioBuffer.h"

namespace Zel::H3M {

// A delay whose time can change while it sounds: every 20 ms it starts to
// crossfade to the delay last asked for.
class CrossfadeDelayLine {
public:
    void prepare(float sampleRate, float seconds) {  // message thread; seconds above 0
        length = int32_t(sampleRate * seconds);
        buffer.setSize(length, 0, false);
        requested = std::min(requested, length - 1);
        oldDelay = std::min(oldDelay, length - 1);
        writeIndex = 0;
        fadeStep = 1.0f / (sampleRate * 0.02f);
        clear();
    }
    void clear() {
        std::fill_n(buffer.get(), length, 0.0f);
        newDelay = requested;
        fade = 0.0f;
    }

    float process(float x, float delay) {  // samples; up to one less than the line is long
        // Whole samples: a fraction would be rounded differently before and after the end of the buffer.
        requested = int32_t(std::clamp(delay, 0.0f, float(length - 1)));
        fade += fadeStep;
        if (fade > 1.0f) {
            oldDelay = newDelay;
            newDelay = requested;
            fade = 0.0f;
        }
        buffer[writeIndex] = x;
        const float y = (1.0f - fade) * read(oldDelay) + fade * read(newDelay);
        if (++writeIndex == length) writeIndex = 0;
        return y;
    }

private:
    float read(int32_t delay) const {
        const int32_t index = writeIndex - delay;
        return buffer[index < 0 ? index + length : index];
    }

    H3AudioBuffer buffer;
    int32_t length = 0;
    int32_t writeIndex = 0;
    int32_t requested = 0, newDelay = 0, oldDelay = 0;  // samples
    float fade = 1.0f;                                  // 0 old delay, 1 new
    float fadeStep = 0.0f;
};

}  // namespace Zel::H3M
