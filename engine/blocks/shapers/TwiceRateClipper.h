#pragma once

#include "engine/blocks/shapers/SoftKneeClipper.h"

namespace Zel::H3M {

// Clips softly at 1, with less aliasing than sample by sample: it also clips the midpoint of each two
// samples, and averages the results.
class TwiceRateClipper {
public:
    explicit TwiceRateClipper(float knee) { curve.setup(1.0f, 1.0f, knee); }

    void clear() { previous = 0.0f; }
    float process(float x, float gain = 1.0f) {
        const float midpoint = 0.5f * (x + previous);
        previous = x;
        return 0.5f * (clip(midpoint * gain) + clip(x * gain));
    }
    float clip(float x) const { return curve.process(x); }  // the plain curve

private:
    SoftKneeClipper curve;
    float previous = 0.0f;
};

}  // namespace Zel::H3M
