#pragma once

#include "fixed_block_fx/common/Block.h"
#include "fixed_block_fx/common/SoftKnee.h"

namespace Zel::FixedBlock {

// Levels and gains here are base-10 logarithms of amplitudes, so one unit is 20 dB.

// What the converted "Thresh", "Knee" and "Ratio" of a compressor mean.
inline float levelOfSetting(float fraction) {
    return fraction * 4.0f;  // 0.8 dB a step
}

inline float slopeOfRatio(float fraction) {
    return 1.0f / (fraction * 100.0f + 0.5f);  // 1.5:1 to 20.5:1
}

// The static curve of a compressor. A knee with a half-width below 0.5 is hard.
class GainComputer {
public:
    GainComputer(float threshold, float slope, float kneeHalfWidth = 0.0f);

    // Returns 0 or less.
    float computeGainReduction(float level) const;

    // Turns a linear envelope into linear gains.
    MonoBlock gainsFor(const MonoBlock& envelope) const;

private:
    float threshold, slope;
    SoftKneeCurve knee;
};

}  // namespace Zel::FixedBlock
