#pragma once

namespace Zel::FixedBlock {

// A quadratic that joins the identity below a threshold to a line of lower slope above it, without a corner.
struct SoftKneeCurve {
    float at(float x) const { return quadA * x * x + quadB * x + quadC; }

    float kneeLow, kneeHigh;
    float quadA, quadB, quadC;
};

// The half-width is above 0, and differs from the threshold.
inline SoftKneeCurve computeSoftKnee(float threshold, float slope, float halfWidth) {
    const float low = threshold - halfWidth, high = threshold + halfWidth;
    const float b = (low * slope - high) / (halfWidth * -2.0f);
    const float a = (1.0f - b) / (low + low);
    const float top = (1.0f - slope) * threshold + high * slope;
    return {low, high, a, b, top - (a * high * high + b * high)};
}

}  // namespace Zel::FixedBlock
