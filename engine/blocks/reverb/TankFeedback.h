#pragma once

#include <array>
#include <cmath>

#include "engine/blocks/filters/FirstOrder.h"
#include "engine/blocks/maths/Float4.h"

namespace Zel::H3M {

// The feedback path of a reverb tail's lines. The lows and the highs have decay times of their own.
template <size_t lineCount>
class TankFeedback {
public:
    TankFeedback() {
        setLowCrossover(0.01f);
        setHighCrossover(0.9f);
    }

    // 0 to 1; at 0.5 the lows and the highs decay with the rest
    void setDecay(float x) {
        decay = x;
        updateFeedbackGains();
    }
    void setLowDecay(float x) {
        lowDecay = x;
        updateFeedbackGains();
    }
    void setHighDecay(float x) {
        highDecay = x;
        updateFeedbackGains();
    }
    void setLowCrossover(float x) {  // fraction of Nyquist
        lowPole = firstOrderPole(x);
        lowInput = (1.0f - lowPole) * 0.5f;
    }
    void setHighCrossover(float x) {
        highPole = firstOrderPole(x);
        highInput = (1.0f + highPole) * 0.5f;
    }

    float process(size_t line, float x) { return filter(x, previous[line], low[line], high[line]); }
    Float4 processLanes(Float4 x)
        requires(lineCount == 4)
    {
        Float4 before = loadFloat4(previous.data()), lows = loadFloat4(low.data()),
               highs = loadFloat4(high.data());
        x = filter(x, before, lows, highs);
        storeFloat4(previous.data(), before);
        storeFloat4(low.data(), lows);
        storeFloat4(high.data(), highs);
        return x;
    }
    std::array<float, lineCount> process(std::array<float, lineCount> x) {
        for (size_t line = 0; line < lineCount; ++line) x[line] = process(line, x[line]);
        return x;
    }

    void clear() { previous = low = high = {}; }  // the settings stay

    // Called now and then: keeps denormals out.
    void flushFilterStates() {
        for (auto* states : {&low, &high}) {
            for (float& y : *states) {
                if (std::abs(y) < 1e-15f) y = 0.0f;
            }
        }
    }

private:
    template <class Number>
    Number filter(Number x, Number& before, Number& lows, Number& highs) const {
        lows = lowInput * (x + before) + lowPole * lows;
        highs = highInput * (x - before) + highPole * highs;
        before = x;
        return lowGain * lows + directGain * x + highGain * highs;
    }

    void updateFeedbackGains() {
        const auto bandGain = [this](float x) {
            return (x - 0.5f) * 2.0f * (x > 0.5f ? 1.0f - decay : decay) * 0.7f;
        };
        directGain = 0.7f * decay;
        lowGain = bandGain(lowDecay);
        highGain = bandGain(highDecay);
    }

    float decay = 0.5f, lowDecay = 0.5f, highDecay = 0.5f;
    float directGain = 0.35f, lowGain = 0.0f, highGain = 0.0f;
    float lowPole, lowInput, highPole, highInput;
    std::array<float, lineCount> previous{}, low{}, high{};  // last input and last output of each filter
};

// How much of a reverb tail is tapped early, after the third stage of its lines, and how much at their ends.
struct Ambience {
    float early = 0.70625f;
    float late = 0.70625f;

    void set(float x) {  // 0 early, 1 late
        const auto gain = [](float u) { return 1.0f - 1.35f * u * u + 0.35f * u * u * u; };
        early = gain(x);
        late = gain(1.0f - x);
    }
};

}  // namespace Zel::H3M
