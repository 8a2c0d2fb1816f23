#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "engine/blocks/maths/Tables.h"
#include "engine/core/Noise.h"

namespace Zel::H3M {

// An LFO of worn machinery: its speed wanders around the one that is set.
class DriftingLfo {
public:
    explicit constexpr DriftingLfo(float changesPerCycle) : changesPerCycle(changesPerCycle) {}

    void setRate(float hz) { rate = wantedRate = hz; }
    void setDrift(float octaves) { drift = octaves; }
    void setStereo(float cycles) { wantedStereo = cycles; }  // the right side is ahead by it; 0 to 0.5
    void reset(float newPhase) {
        phase = newPhase;
        countdown = 1;
    }
    void settle() {
        currentRate = wantedRate = rate;
        stereo = wantedStereo;
    }

    // Each sample, before next: now and then draws a new random speed.
    void wander(float sampleRate) {
        if (--countdown > 0) return;
        wantedRate = rate * std::exp2(0.5f * (whiteNoise() + whiteNoise()) * drift);
        countdown = int32_t(sampleRate / std::max(wantedRate * changesPerCycle, 1.0f));
    }
    void next(float inverseSampleRate, float smoothing) {
        currentRate += (wantedRate - currentRate) * smoothing;
        stereo += (wantedStereo - stereo) * smoothing;
        phase = wrapOnce(phase + currentRate * inverseSampleRate);
    }

    float getRate() const { return currentRate; }  // Hz
    float left() const { return shape(phase); }    // 0 to 1
    float right() const { return shape(wrapOnce(phase + stereo)); }

private:
    static float wrapOnce(float p) { return p >= 1.0f ? p - 1.0f : p; }
    static float shape(float p) { return std::max(0.5f * polySineAt(p) + 0.5f, 0.0f); }

    float changesPerCycle;
    float rate = 1.0f, wantedRate = 1.0f, currentRate = 1.0f;  // Hz
    float drift = 0.0f;
    float wantedStereo = 0.0f, stereo = 0.0f;
    float phase = 0.0f;
    int32_t countdown = 1;
};

// Shares of a fast and a slow LFO: both are full in the middle of the balance.
constexpr float fastShare(float balance) {
    return std::min(2.0f - 2.0f * balance, 1.0f);
}
constexpr float slowShare(float balance) {
    return std::min(2.0f * balance, 1.0f);
}

}  // namespace Zel::H3M
