#pragma once

#include <array>

#include "fixed_block_fx/common/Block.h"
#include "fixed_block_fx/common/Numeric.h"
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
        return highCutShelf(firstOrderHighPass(x, state.loCut, loCutPole), state.hiCut);
    }

    // Takes up to 6 dB off the highs.
    float highCutShelf(float x, float& state) const {
        return x - 0.498813f * firstOrderHighPass(x, state, hiCutPole);
    }

private:
    float loCutPole, hiCutPole;
};

}  // namespace Zel::FixedBlock
