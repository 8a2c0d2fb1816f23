#pragma once

#include <cstdint>

#include "engine/blocks/delay/DelayRing.h"

namespace Zel::H3M {

// One of the two players of a BeatCutter. It plays a slice of what was recorded: as it was, turned like a
// record, or held in a short loop. It fades in and out within a millisecond.
class BeatCutterVoice {
public:
    enum Motion : int32_t { DoubleSpeed = -3, HalfSpeed = -2, Freeze = -1, Straight = 0, FirstScratch = 1 };

    struct Slice {
        int32_t length = 0;  // samples
        int32_t delay = 0;   // samples from the start of the slice back to what it plays
        int32_t motion = Straight;
        float pan = 0.5f;  // 0 left, 1 right
    };
    struct Loop {                   // of a frozen slice
        float period = 0.0f;        // samples
        float randomPeriod = 0.0f;  // 0 to 1
        float sweep = 0.0f;         // octaves over the slice, -1 to 1
        float randomSweep = 0.0f;   // 0 to 1
    };

    void prepare(float sampleRate);
    void start(const Slice& slice, const Loop& loop, const BeatCutterVoice& other);
    void stop() { remaining = 0; }
    bool isSounding() const { return remaining > 0 || envelope > 0.0f; }

    // Adds one sample, after it was recorded. loopPeriod is in samples.
    void play(const DelayRing* recording, float loopPeriod, float& left, float& right);

private:
    struct Pair {
        float left, right;
    };
    static Pair read(const DelayRing* recording, double delay);
    void repeat(const DelayRing* recording, Pair here, float loopPeriod);

    float sampleRate = 44100.0f;
    int32_t remaining = 0;  // samples
    float envelope = 0.0f, fadeStep = 1.0f;
    float gains[2] = {};

    double delay = 0.0;       // samples
    double startDelay = 0.0;  // of the first sample of the slice, by now
    float speed = 1.0f;
    float acceleration = 0.0f;  // per sample

    int32_t untilRepeat = 0;  // samples; 0 without a loop
    float periodFactor = 1.0f;
    float speedFactor = 1.0f;  // from one repetition to the next

    // The DC offset is removed, so that a loop can jump without a click.
    Pair average{};
    float averaging = 0.0f;
};

}  // namespace Zel::H3M
