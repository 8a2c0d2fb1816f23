#include "engine/effects/rhythm/BeatCutterVoice.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Noise.h"

namespace Zel::H3M {

void BeatCutterVoice::prepare(float newSampleRate) {
    *this = {};
    sampleRate = newSampleRate;
    fadeStep = 1.0f / std::floor(0.001f * sampleRate);
    averaging = 100.0f / sampleRate;
}

void BeatCutterVoice::start(const Slice& slice, const Loop& loop, const BeatCutterVoice& other) {
    remaining = slice.length;
    delay = startDelay = slice.delay;
    envelope = 0.0f;
    speed = speedFactor = 1.0f;
    acceleration = 0.0f;
    untilRepeat = 0;
    average = other.average;

    float gain = 4.0f / 3.0f;
    if (slice.motion == Freeze) {
        const float millisecond = 0.001f * sampleRate;
        periodFactor = 1.0f + loop.randomPeriod * whiteNoise();
        untilRepeat = std::max(int32_t(periodFactor * loop.period), int32_t(millisecond));
        const auto period = float(untilRepeat);
        gain *= 0.5f + 0.006f * period / millisecond;  // short loops seem louder
        const float octaves = loop.sweep + loop.randomSweep * (whiteNoise() - loop.sweep);
        const float rest = float(slice.length) - period;
        if (rest > 0.0f) speedFactor = std::exp(period / rest * octaves * 0.693f);
    } else if (slice.motion >= FirstScratch) {
        constexpr float slowdowns[] = {0.4f, 1.1f, 1.52f, 1.3f, 2.8f, 1.3f};  // above 1 the record turns back
        acceleration = -slowdowns[slice.motion - FirstScratch] / float(std::max(slice.length, 1));
    } else if (slice.motion != Straight) {
        speed = slice.motion == HalfSpeed ? 0.5f : 2.0f;
    }
    gains[0] = (1.0f - slice.pan * slice.pan) * gain;
    gains[1] = (2.0f - slice.pan) * slice.pan * gain;
}

BeatCutterVoice::Pair BeatCutterVoice::read(const DelayRing* recording, double delay) {
    const auto whole = int32_t(delay);
    const auto fraction = float(delay - whole);
    const float *left = recording[0].at(whole), *right = recording[1].at(whole);
    return {left[0] + (left[1] - left[0]) * fraction, right[0] + (right[1] - right[0]) * fraction};
}

// Jumps back to the start of the slice. Its averages take up the step.
void BeatCutterVoice::repeat(const DelayRing* recording, Pair here, float loopPeriod) {
    const float longLoop = 0.02f * sampleRate;
    untilRepeat = std::max(int32_t(loopPeriod * periodFactor), int32_t(0.05f * longLoop));
    const float share = std::min(float(untilRepeat) / longLoop, 1.0f);
    delay = startDelay;
    const Pair there = read(recording, delay);
    average.left -= (here.left - there.left) * share * share;
    average.right -= (here.right - there.right) * share * share;
    speed = std::min(speed * speedFactor, 4.0f);
}

void BeatCutterVoice::play(const DelayRing* recording, float loopPeriod, float& left, float& right) {
    if (!isSounding()) return;
    if (--remaining < 1) {
        remaining = 0;
        envelope = std::max(envelope - fadeStep, 0.0f);
    } else {
        envelope = std::min(envelope + fadeStep, 1.0f);
    }
    const double longest = recording->getLength() - 1;
    const Pair here = read(recording, delay);
    Pair sample = here;
    if (untilRepeat > 0 && --untilRepeat == 0) {
        repeat(recording, here, loopPeriod);
        sample = read(recording, delay);
    }
    speed += acceleration;
    delay = std::clamp(delay + 1.0 - double(speed), 0.0, longest);  // the next sample is on its way
    startDelay = std::min(startDelay + 1.0, longest);

    average.left += (sample.left - average.left) * averaging;
    average.right += (sample.right - average.right) * averaging;
    left += gains[0] * envelope * (sample.left - average.left);
    right += gains[1] * envelope * (sample.right - average.right);
}

}  // namespace Zel::H3M
