#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "engine/blocks/filters/OnePole.h"

namespace Zel::H3M {

// The last samples of a signal, newest first and contiguous.
class SignalHistory {
public:
    void prepare(int32_t newLength) {  // message thread
        length = newLength;
        cells.assign(size_t(2 * length), 0.0f);
        newest = 0;
    }
    void push(float x) {
        if (--newest < 0) newest = length - 1;
        cells[newest] = cells[newest + length] = x;
    }
    const float* get() const { return cells.data() + newest; }

private:
    std::vector<float> cells;  // all of them twice
    int32_t length = 0;
    int32_t newest = 0;
};

// A voice prepared for tracking its pitch: without rumble, and once more at a quarter of the sample rate,
// without hiss.
class PitchTrackingInput {
public:
    void prepare(float sampleRate, float seconds) {  // message thread
        full.prepare(int32_t(seconds * sampleRate));
        quarter.prepare(int32_t(seconds * sampleRate) / 4);
        rumbleCoefficient = onePoleCoefficient(25.0f / sampleRate);
        hissCoefficient = onePoleCoefficient(1200.0f / (0.25f * sampleRate));
        rumble[0] = rumble[1] = smooth[0] = smooth[1] = sum = 0.0f;
        count = 0;
    }
    void push(float x) {  // audio
        rumble[0] += (x - rumble[0]) * rumbleCoefficient;
        rumble[1] += (x - rumble[0] - rumble[1]) * rumbleCoefficient;
        const float clean = x - rumble[0] - rumble[1];
        full.push(clean);
        sum += clean;
        if (++count < 4) return;
        smooth[0] += (0.25f * sum - smooth[0]) * hissCoefficient;
        smooth[1] += (smooth[0] - smooth[1]) * hissCoefficient;
        quarter.push(smooth[1]);
        sum = 0.0f;
        count = 0;
    }

    const float* getFull() const { return full.get(); }
    const float* getQuarter() const { return quarter.get(); }

private:
    SignalHistory full, quarter;
    float rumbleCoefficient = 0.0f, hissCoefficient = 0.0f;
    float rumble[2] = {}, smooth[2] = {};
    float sum = 0.0f;  // of the samples for the next quarter
    int32_t count = 0;
};

}  // namespace Zel::H3M
