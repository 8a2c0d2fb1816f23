#pragma once

#include <algorithm>

#include "engine/blocks/maths/Float4.h"

namespace Zel::H3M {

// Shapes a wave into a fatter one; asymmetric, it also adds even harmonics. An amount of 0 leaves it as it
// is.
class QuadraticShaper {
public:
    void setup(float newGain, bool newAsymmetric) {  // gain above 0
        gain = newGain;
        asymmetric = newAsymmetric;
    }

    float process(float x, float amount) const {
        if (!asymmetric) return processSymmetric(x, amount);
        const float u = x * gain, square = amount * amount;
        const float curve = u > 0.0f ? 0.0f : 4.708f * square;
        return limited((curve * u + 1.0f + square) * u - 1.177f * square);
    }
    template <class Value>  // float or Float4
    Value processSymmetric(Value x, float amount) const {
        const float m = 6.6667f * amount * amount;
        const Value u = x * gain;
        return limited(((1.0f - m) + m * (u < 0.0f ? -u : u)) * u);
    }

private:
    float limited(float y) const { return std::clamp(y / gain, -1.0f, 1.0f); }
    Float4 limited(Float4 y) const { return clampLanes(y / gain, -1.0f, 1.0f); }

    float gain = 1.0f;
    bool asymmetric = false;
};

}  // namespace Zel::H3M
