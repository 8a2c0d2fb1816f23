#pragma once

#include <cmath>
#include <cstdint>

#include "fixed_block_fx/EffectDescriptor.h"
#include "fixed_block_fx/common/DelayLine.h"

namespace Zel::FixedBlock {

// The ways in which the delays move from one time to another. All times are in samples.

template <class Element>
using PlainLine = DelayLine<Element, 1 << 19>;  // 11.9 s
template <class Element>
using SyncedLine = DelayLine<Element, 1 << 21>;  // 47.6 s

// The caller's length of the division that a converted "Time" names, within what a line can play.
inline float lengthOfDivision(const SyncBlock& syncBlock, float division) {
    return SyncedLine<Frame>::clampDelay(syncBlock.divisionLength[int32_t(division) - 1]);
}

// Changes the time by a crossfade between two read positions, at the pace of blockSmoothing. The block that
// sees a request still plays the old time, and a request during a fade waits for its end.
struct DelayTimeFade {
    void snap(float delay) {
        newDelay = oldDelay = delay;
        fade = 1.0f;
    }

    // Runs once a block, before the read.
    void stepDelayTimeFade(float requestedDelay) {
        if (oldDelay != newDelay) fade *= blockSmoothing;
        if (fade < 1e-6f) snap(newDelay);
        if (oldDelay == newDelay) newDelay = requestedDelay;
    }

    template <class Line>
    auto readDelayBlockFaded(const Line& line) const {
        auto block = line.readDelayBlock(oldDelay);
        if (oldDelay == newDelay) return block;
        const auto incoming = line.readDelayBlock(newDelay);
        for (int n = 0; n < blockFrames; ++n) block[n] = fade * block[n] + (1.0f - fade) * incoming[n];
        return block;
    }

    float newDelay = 0.0f;
    float oldDelay = 0.0f;  // differs from newDelay during a fade
    float fade = 1.0f;      // the weight of oldDelay
};

// Smooths a time sample by sample, which bends the pitch of the echoes, and returns the ages to read. The
// time is a double because a float would stall milliseconds short of its target.
inline Block<double> smoothDelayTime(double& time, float target, float pole) {
    Block<double> ages;
    for (double& age : ages) age = time = smoothTowards<double>(time, target, pole);
    return ages;
}

// The "Ramp" of the synced analog and tape delays is the pole of that smoothing. From the setting 97 on, they
// switch times instead.
inline float rampPole(float fraction) {
    return 0.999995f - fraction * 0.0001f;
}

inline bool rampSmooths(float pole) {
    return pole > 0.999898f;
}

// A switch of up to 10 ms is a plain jump.
inline bool needsCrossfade(float from, float to) {
    return std::abs(to - from) > 441.0f;
}

// Goes from one time to another within the block.
inline StereoBlock readCrossfaded(const SyncedLine<Frame>& line, float from, float to) {
    StereoBlock block = line.readDelayBlock(from);
    const StereoBlock incoming = line.readDelayBlock(to);
    for (int n = 0; n < blockFrames; ++n) {
        const float share = float(n) / blockFrames;
        block[n] = (1.0f - share) * block[n] + share * incoming[n];
    }
    return block;
}

}  // namespace Zel::FixedBlock
