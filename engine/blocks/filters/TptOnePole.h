#pragma once

namespace Zel::H3M {

// A zero-delay-feedback (TPT) one-pole stage, to build larger filters from: low + high is its input.
struct TptOnePole {
    float low = 0.0f, high = 0.0f;
    float state = 0.0f;

    void tick(float x,
              float coefficient) {  // coefficient g / (1 + g) with g = tan(pi x frequency / sample rate)
        const float v = (x - state) * coefficient;
        low = state + v;
        high = x - low;
        state = low + v;
    }
};

}  // namespace Zel::H3M
