#pragma once

#include <cmath>

namespace Zel::H3M {

// Clips at 1, with a soft knee, after a gain for each side of the wave.
class SoftKneeClipper {
public:
    void setup(float newPositiveGain, float newNegativeGain,
               float newKnee) {  // knee above 0: half of its width
        positiveGain = newPositiveGain;
        negativeGain = newNegativeGain;
        knee = newKnee;
        q2 = -0.25f / knee;
        q1 = (1.0f / knee + 1.0f) * 0.5f;
        q0 = (2.0f - knee - 1.0f / knee) * 0.25f;
    }

    float process(float x) const {
        const float y = x * (x >= 0.0f ? positiveGain : negativeGain);
        const float level = std::abs(y);
        if (level <= 1.0f - knee) return y;
        const float bent = level > 1.0f + knee ? 1.0f : (q2 * level + q1) * level + q0;
        return x >= 0.0f ? bent : -bent;
    }

private:
    float positiveGain = 1.0f, negativeGain = 1.0f;
    float knee = 0.2f;
    float q2 = -1.25f, q1 = 3.0f, q0 = -0.8f;
};

}  // namespace Zel::H3M
