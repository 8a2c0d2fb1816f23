#pragma once

#include <cmath>

#include "engine/blocks/maths/Tables.h"

namespace Zel::H3M {

// Three sines that run in SIMD lanes: the body of a drum and two of its overtones.
class SineTriple {
public:
    void setAll(float phase) { first = second = third = phase; }  // in cycles
    void wrap() {  // once a block, so that the phases stay exact
        for (float* phase : {&first, &second, &third}) *phase -= std::floor(*phase);
    }

    // Returns the first sine and writes the sum of the others. Increments are in cycles per sample.
    float tick(float firstIncrement, float secondIncrement, float secondGain, float thirdIncrement,
               float thirdGain, float& overtones) {
        const float body = lookupSine(first);
        overtones = lookupSine(third) * thirdGain + lookupSine(second) * secondGain;
        first += firstIncrement;
        second += secondIncrement;
        third += thirdIncrement;
        return body;
    }

private:
    float first = 0.0f, second = 0.0f, third = 0.0f;
};

}  // namespace Zel::H3M
