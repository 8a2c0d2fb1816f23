#pragma once

#include <array>

#include "engine/instruments/classic/organ/TonewheelBank.h"

namespace Zel::H3M {

// The 96 turning wheels of a bank, mixed by their weights at the bank's own rate and resampled to any speed.
// Audio thread.
class Tonewheels {
public:
    using GroupWeights = std::array<float, TonewheelBank::wheelsPerGroup>;
    using Weights = std::array<GroupWeights, TonewheelBank::groupCount>;

    void setWeights(const Weights& newWeights, int32_t rampFrames);  // frames of the bank; 0 jumps
    void rewind() { positions = {}; }                                // before another bank is played

    // Adds to both channels, and returns whether there was any sound. speed: bank frames per output frame.
    bool render(const TonewheelBank& bank, float speed, float* left, float* right, int32_t frames);

private:
    static constexpr int32_t capacity = 128;

    void mix(const TonewheelBank& bank, int32_t frames);
    void addGroup(const TonewheelBank::Loop& loop, size_t group, GroupWeights* sums, int32_t frames) const;

    Weights targets = {};
    Weights steps = {};  // per frame of the ramp
    int32_t rampLeft = 0;
    std::array<int32_t, TonewheelBank::groupCount> positions = {};  // frames

    float mixed[capacity] = {};
    int32_t mixedCount = 0;
    int32_t readIndex = 0;
    float phase = 0.0f;  // between the two values below
    float previous = 0.0f;
    float next = 0.0f;
};

}  // namespace Zel::H3M
