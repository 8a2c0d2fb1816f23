#include "engine/instruments/classic/vocal/VocalPeriodTracker.h"

#include <algorithm>

namespace Zel::H3M {

namespace {

// In decimated samples.
constexpr int32_t window = 85;
constexpr int32_t shortestLag = 3;
constexpr int32_t shortestInterval = 43;

}  // namespace

void VocalPeriodTracker::prepare(float sampleRate) {
    decimation.start(int32_t(sampleRate / 7200.0f));
    const int32_t factor = decimation.getPeriod();
    antiAlias.reset();
    antiAlias.setFrequency(1.0 / factor);
    const int32_t longestLag = std::max(int32_t(sampleRate / float(95 * factor)), shortestLag + 2);
    detector.setup(window, longestLag);
    length = newest = window + longestLag;
    history.assign(size_t(2 * length), 0.0f);
    countdown = 1;
    period = sampleRate / 1800.0f;
}

void VocalPeriodTracker::analyse(float sample) {
    if (--newest < 0) newest = length - 1;
    history[size_t(newest)] = history[size_t(newest + length)] = sample;
    if (--countdown > 0) return;
    float confidence = 0.0f;
    const float lag =
        detector.detectPeriod(&history[size_t(newest)], shortestLag, length - window - 1, &confidence);
    if (confidence > 0.1f) {
        period = float(decimation.getPeriod()) * lag;
        countdown = int32_t(lag);
    }
    countdown = std::max(countdown, shortestInterval);
}

}  // namespace Zel::H3M
