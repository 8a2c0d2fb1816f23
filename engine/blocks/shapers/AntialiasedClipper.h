#pragma once

#include <algorithm>
#include <cmath>

namespace Zel::H3M {

// Clips hard at a limit, but with far less aliasing than a plain clipper (antiderivative antialiasing): each
// output is the mean of the clipped line between two inputs, which adds half a sample of latency.
class AntialiasedClipper {
public:
    void setup(float newLimit, float input) {  // the input that comes before the first
        limit = newLimit;
        direction = input < 0.0f ? -1.0f : 1.0f;
        previous = std::abs(input);
    }

    float process(float x) {
        if (x * direction < 0.0f) {
            direction = -direction;
            previous = std::max(-previous, -limit);
        }
        const float now = x * direction;  // 0 or more
        const float low = std::min(now, previous), high = std::max(now, previous);
        previous = now;
        if (high < limit) return direction * 0.5f * (low + high);
        if (low >= limit) return direction * limit;
        return direction * (limit - (limit - low) * (limit - low) / (2.0f * (high - low)));
    }

private:
    float direction = 1.0f;
    float previous = 0.0f;  // input, seen in the direction of the next one
    float limit = 1.0f;
};

}  // namespace Zel::H3M
