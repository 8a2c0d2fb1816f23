/*
 * Compares a windowed stretch of the input with the input shifted by each lag and looks for the
 * lag where both agree best. setup has to come first, since its sizes bound the stretch and the
 * lags of every detectPeriod call.
 */
#include "engine/samples/PitchDetector.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Zel::H3M {

namespace {
float dot(const float* a, const float* b, size_t count) {
    float sum = 0.0f;
    for (size_t i = 0; i < count; ++i) sum += a[i] * b[i];
    return sum;
}
}  // namespace

void PitchDetector::setup(int32_t windowSize, int32_t maxLag) {
    window.resize(size_t(windowSize));
    frame.resize(size_t(windowSize));
    correlation.resize(size_t(maxLag) + 1);
    // Dividing by windowSize + 1 leaves the window's zeros just outside: a size of 3 gives 0.5, 1
    // and 0.5.
    const double step = 2.0 * std::numbers::pi / (windowSize + 1);
    for (int32_t i = 0; i < windowSize; ++i) window[size_t(i)] = float(0.5 - 0.5 * std::cos((i + 1) * step));
}

float PitchDetector::detectPeriod(const float* input, int32_t minLag, int32_t maxLag, float* confidence) {
    // A lag beyond what setup allowed for would write past the end of correlation.
    maxLag = std::min(maxLag, int32_t(correlation.size()) - 1);
    const size_t size = frame.size();
    for (size_t i = 0; i < size; ++i) frame[i] = window[i] * input[i];
    const float energy = dot(frame.data(), input, size);
    // Silence makes every correlation 0, so no peak is found and the result is maxLag with
    // confidence 0.
    const float norm = energy > 0.0f ? 1.0f / energy : 0.0f;

    // The first pass reads the value before minLag, hence minLag has to be at least 1.
    correlation[size_t(minLag) - 1] = 0.0f;
    float best = 0.0f;
    float bestLag = float(maxLag);
    // Peaks count once the correlation has been negative: before that it falls from lag 0.
    bool armed = false;
    for (int32_t lag = minLag; lag < maxLag; ++lag) {
        float* const current = &correlation[size_t(lag)];
        const float after = *current = norm * dot(frame.data(), input + lag, size);
        const float middle = current[-1];
        if (armed && middle > after && middle > current[-2]) {
            if (middle <= 0.7f * best) continue;
            // Parabolic interpolation through the three values.
            const float before = current[-2];
            // Positive, as middle is above both neighbours. For 0.5, 0.9, 0.7 bend is 0.6 and
            // slope 0.2, so the peak is 0.908, 0.167 of a lag after the middle.
            const float bend = 2.0f * middle - after - before;
            const float slope = after - before;
            const float peak = current[-1] = middle + slope * slope * 0.125f / bend;
            const float peakLag = float(lag - 1) + 0.5f * slope / bend;
            // Of equal peaks the first wins: later ones are two or more periods away.
            const float weight = best != 0.0f ? 1.0f - 0.15f * std::log(peakLag / bestLag) : 1.0f;
            const float height = std::min(1.0f, peak);
            // At twice the best lag the weight is 0.896, so a peak of 0.95 counts as 0.851 and
            // doesn't replace one of 0.9.
            if (weight * height > best) {
                best = height;
                bestLag = peakLag;
            }
        } else if (after < 0.0f && lag > minLag) {
            armed = true;
        }
    }
    if (confidence) *confidence = best;
    return bestLag;
}

}  // namespace Zel::H3M
