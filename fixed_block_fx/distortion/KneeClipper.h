#pragma once

#include "fixed_block_fx/common/Oversampler.h"
#include "fixed_block_fx/common/SoftKnee.h"

namespace Zel::FixedBlock {

// A clipper with a level and a quadratic knee of its own for each half-wave.
class KneeClipper {
public:
    // The level is above 0. The softness is the half-width of the knee as a share of it, between 0 and 1.
    struct Side {
        Side(float level, float softness)
            : level(level), knee(computeSoftKnee(level, slope, level * softness)) {}

        float clip(float magnitude) const {
            const float bent = magnitude > knee.kneeLow ? knee.at(magnitude) : magnitude;
            return magnitude > knee.kneeHigh ? slope * magnitude + level : bent;
        }

        float level;
        SoftKneeCurve knee;
    };

    KneeClipper(Side positive, Side negative) : positive(positive), negative(negative) {}

    void operator()(OversampledBlock& block) const {
        const Side up = positive, down = negative;  // copies that the samples can't alias
        for (float& x : samplesOf(block)) x = x < 0.0f ? -down.clip(-x) : up.clip(x);
    }

private:
    static constexpr float slope = 0.001f;  // beyond the knees
    Side positive, negative;
};

}  // namespace Zel::FixedBlock
