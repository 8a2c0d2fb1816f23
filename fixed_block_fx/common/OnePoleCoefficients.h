#pragma once

namespace Zel::FixedBlock {

// The range of an attack or release control, as poles of a one-pole smoother.
struct PoleRange {
    float fast, slow;
};

// A time of 0 gives the fast pole, and 1 the slow one.
inline float poleFromTime(float time, PoleRange range) {
    return (range.fast - range.slow) * (1.0f - time) + range.slow;
}

struct FollowerRanges {
    PoleRange attack, release;
};

// The poles of all envelope followers, computed when the library is loaded.
struct OnePoleCoefficients {
    float gateAttack, gateRelease;
    FollowerRanges bus, vintage, vca, opto, wah;
};

extern const OnePoleCoefficients onePoleCoefficients;

}  // namespace Zel::FixedBlock
