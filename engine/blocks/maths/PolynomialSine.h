#pragma once

namespace Zel::H3M {

// Close to 0.33 sin(pi x), for x from -1 to 1.
constexpr float polynomialSine(float x) {
    const float square = x * x;
    return x + x * square * (0.5f * square - 1.5f);
}

}  // namespace Zel::H3M
