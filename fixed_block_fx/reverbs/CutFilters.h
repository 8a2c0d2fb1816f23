#pragma once

#include <array>

#include "fixed_block_fx/common/Block.h"
#include "fixed_block_fx/filters/Coefficients.h"

namespace Zel::FixedBlock {

// The cutoffs of a converted "Lo Cut", 20 Hz to 1 kHz, and of a converted "Hi Cut", 20 kHz down to 2 kHz.
inline float loCutPosition(float fraction) {
    return fraction * 0.2811757f + 0.49649322f;
}

inline float hiCutPosition(float fraction) {
    return 0.99298644f - fraction * 0.16549774f;
}

// The coefficients of a reverb's two first-order filters. Their users keep the states.
class CutFilters {
public:
    struct State {
        float loCut = 0.0f, hiCut = 0.0f;
    };

    CutFilters(float loPosition, float hiPosition)
        : loCutPole(onePoleHighTable.entryBelow(loPosition)),
          hiCutPole(onePoleHighTable.entryBelow(hiPosition)) {}

    // Both filters in series, on one block and in place.
    void cut(MonoBlock& block, State& state) const {
        for (float& sample : block) sample = cut(sample, state);
    }

    float cut(float x, State& state) const {
        return highCutShelf(firstOrderHighPass(x, state.loCut), state.hiCut);
    }

    float firstOrderHighPass(float x, float& state) const {
        const float input = loCutGain * x;
        const float output = loCutPoleMinusOne * state + input;
        state = loCutPole * state + input;
        return output;
    }

    // Takes up to 6 dB off the highs.
    float highCutShelf(float x, float& state) const {
        const float input = x * hiCutInputGain;
        const float output = (hiCutStateGain * state - input * shelfDepth) + x;
        state = hiCutPole * state + input;
        return output;
    }

private:
    static constexpr float shelfDepth = 0.498813f;

    float loCutPole, hiCutPole;
    float loCutGain = (loCutPole + 1.0f) * 0.5f;
    float loCutPoleMinusOne = loCutPole - 1.0f;
    float hiCutStateGain = (hiCutPole - 1.0f) * -shelfDepth;
    float hiCutInputGain = (hiCutPole + 1.0f) * 0.5f;
};

}  // namespace Zel::FixedBlock
