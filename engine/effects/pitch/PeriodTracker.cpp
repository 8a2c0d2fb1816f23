/*
 * Finds the lag at which a signal best matches itself, first in the history at a quarter of the
 * sample rate, then, if the fine search is on, among full-rate lengths around four times that lag.
 * The window of lags that is searched carries over from call to call: follow draws it towards a
 * known pitch and widen lets it return to the whole range. setRange has to follow setup, since its
 * limits are lags at the current sample rate. Each comparison reads two lags of history from its
 * starting point.
 */
#include "engine/effects/pitch/PeriodTracker.h"

#include <algorithm>
#include <cmath>

namespace Zel::H3M {

namespace {
// Parabolic interpolation: the offset of the peak from the middle of three values, -1 to 1.
float topBetween(float before, float middle, float after) {
    // The peak leans towards the higher neighbour: 0 if both are equal, half a step if that
    // neighbour is as high as the middle. The strict comparisons also keep the divisors above
    // zero.
    float offset = 0.0f;
    if (before > after && middle > after) offset = -0.5f * (before - after) / (middle - after);
    if (after > before && middle > before) offset = 0.5f * (after - before) / (middle - before);
    return std::clamp(offset, -1.0f, 1.0f);
}
}  // namespace

void PeriodTracker::setup(float newSampleRate) {
    sampleRate = newSampleRate;
    constexpr float lagsAt48kHz[] = {100.0f, 75.0f, 50.0f, 25.0f, 15.0f};
    for (int i = 0; i < 5; ++i) stepLimits[i] = int32_t(lagsAt48kHz[i] * sampleRate / 48000.0f);
    // Room for the lags of notes down to 13.75 Hz, and for the search, which looks up to 8 beyond
    // the longest.
    scores.assign(size_t(20 + int32_t(sampleRate / 55.0f)), 0.0f);
    current = range;
}

void PeriodTracker::setRange(float lowestHz, float highestHz) {
    // Also drops a pitch that was being followed. At 48 kHz, 80 to 1000 Hz become lags of 150 down
    // to 12.
    range = current = {0.25f * sampleRate / highestHz, 0.25f * sampleRate / lowestHz};
}

void PeriodTracker::follow(float hz) {
    // At 48 kHz a note of 200 Hz has a lag of 60, so the window heads for 40 to 90.
    adaptRange({0.67f * 0.25f * sampleRate / hz, 1.5f * 0.25f * sampleRate / hz});
}

void PeriodTracker::widen() {
    adaptRange(range);
}

void PeriodTracker::adaptRange(Lags target) {
    // Each call covers 2% of the way, so half of it takes about 35 calls; a single wrong period
    // hardly narrows the search.
    current.shortest += (target.shortest - current.shortest) * 0.02f;
    current.longest += (target.longest - current.longest) * 0.02f;
    current.shortest = std::max(current.shortest, range.shortest);
    current.longest = std::min(current.longest, range.longest);
}

PeriodTracker::Period PeriodTracker::find(const PitchTrackingInput& input, float delay, int32_t hint) {
    const auto [lag, score] = detectLag(input.getQuarter() + int32_t(0.25f * delay + 0.5f), hint);
    // The lag is -1 if no peak was high enough. One close to the longest is not taken for a pitch
    // either.
    if (lag < 1 || float(lag) >= 0.9f * range.longest) return {};
    Period period{4 * lag};
    if (isFine) {
        period = refineLag(input.getFull() + int32_t(delay + 0.5f), 4 * lag);
    } else if (score > 0.0f) {
        const float offset =
            topBetween(10.0f + scores[lag - 1], 10.0f + scores[lag], 10.0f + scores[lag + 1]);
        // Rounded to whole lags, so the length stays a multiple of 4 and the correction stays 1.
        period.length = 4 * int32_t(float(lag) + offset + 0.5f);
    }
    // Grows with the lag, up to twice the score: in a range of 12 to 150 a lag of 60 with a score
    // of 0.8 gives 0.8 * 1.35 = 1.08.
    period.confidence = score * (1.0f + (float(lag) - range.shortest) / (range.longest - range.shortest));
    return period;
}

// The lag with the highest score: first in large steps, then around their peaks.
PeriodTracker::Best PeriodTracker::detectLag(const float* start, int32_t hint) {
    int32_t shortest = int32_t(current.shortest), longest = int32_t(current.longest);
    const int32_t width = longest - shortest;
    const int32_t step = width > stepLimits[0]   ? 8
                         : width > stepLimits[1] ? 6
                         : width > stepLimits[2] ? 4
                                                 : 2;
    shortest = std::max(shortest, step + 1);  // at very low sample rates
    if (hint <= shortest || hint >= longest) hint = 0;

    // preferOctaves also reads lags that this search may skip; they have to count as 0, not as
    // what the last search found there.
    std::fill(scores.begin(), scores.end(), 0.0f);
    // Starts one step early and ends one late, so that each candidate below has a neighbour on
    // both sides.
    for (int32_t lag = shortest - step; lag < longest + step; lag += step)
        scores[lag] = lagScore(start, lag, hint);
    Best best;
    for (int32_t peak = shortest; peak < longest; peak += step) {
        const float height = scores[peak];
        if (height <= leastPeak || height <= scores[peak - step] || height <= scores[peak + step]) continue;
        for (int32_t lag = peak - step + 1; lag < peak + step; ++lag) {
            scores[lag] = lagScore(start, lag, hint);
            if (scores[lag] > best.score) best = {lag, scores[lag]};
        }
    }
    return preferOctaves(best, shortest);
}

// A sound that repeats after two, three or four periods repeats after one as well.
PeriodTracker::Best PeriodTracker::preferOctaves(Best best, int32_t shortest) const {
    // The largest part comes first, so the shortest period that fits wins. For a lag of 120 with a
    // score of 0.9, a score of 0.75 at 29 to 31 is enough, as 0.75 / 0.9 = 0.83. That quotient
    // then replaces the score. Without a peak the lag of -1 gives a middle of 0, and nothing is
    // divided.
    for (const int32_t part : {4, 3, 2}) {
        const int32_t middle = best.lag / part;
        if (middle <= shortest) continue;
        const auto highest = std::max_element(scores.begin() + middle - 1, scores.begin() + middle + 2);
        const float agreement = *highest / best.score;
        if (agreement > 0.8f) return {int32_t(highest - scores.begin()), agreement};
    }
    return best;
}

// The correlation of two neighbouring stretches of this length: 1 for the same, 0 for silence and noise.
float PeriodTracker::lagScore(const float* start, int32_t lag, int32_t hint) const {
    constexpr int32_t steps[] = {12, 9, 6, 3, 2};
    int32_t step = 1;
    // Runs from the smallest limit to the largest, so the last one exceeded decides: at 48 kHz a
    // lag of 60 compares every sixth sample.
    for (int i = 4; i >= 0; --i)
        if (lag > stepLimits[i]) step = steps[i];

    float difference = 0.0f, level = 0.0f;
    for (int32_t i = 0; i < lag; i += step) {
        const float a = start[i], b = start[i + lag];
        difference += std::fabs(a - b);
        level += std::fabs(a) + std::fabs(b);
    }
    const auto count = float(lag / step);
    // Also keeps the division below from a level of 0.
    if (level <= 1e-4f * count) return 0.0f;
    const float unlikeness = std::min(2.0f, 2.0f * difference / level);
    const float score = 0.5f * (2.0f - unlikeness);
    if (hint == 0) return score;
    const auto [shorter, longer] = std::minmax(lag, hint);
    // With a hint of 60, a lag of 120 has its score divided by 1.41, which keeps the search from
    // slipping an octave.
    return score / std::min(1.5f, std::sqrt(float(longer) / float(shorter)));
}

// The best length within 4 samples, and how far the true one lies beside it.
PeriodTracker::Period PeriodTracker::refineLag(const float* start, int32_t length) const {
    constexpr int32_t reach = 4;
    float likeness[2 * reach + 3] = {};  // with one more at each end
    int32_t best = 1;
    for (int32_t i = 1; i <= 2 * reach + 1; ++i) {
        const int32_t lag = length - reach - 1 + i;
        if (lag < 1) continue;
        float difference = 0.0f;
        for (int32_t k = 0; k < lag; ++k) difference += std::fabs(start[k] - start[k + lag]);
        likeness[i] = 10.0f - difference / float(lag);
        // The last length is measured only as a neighbour for the interpolation and cannot win.
        if (likeness[i] > likeness[best] && i <= 2 * reach) best = i;
    }
    const int32_t found = std::max(length - reach - 1 + best, 1);
    const float offset = topBetween(likeness[best - 1], likeness[best], likeness[best + 1]);
    // A peak 0.25 beyond 200 samples gives 200 / 200.25, by which the caller lowers the frequency.
    return {found, float(found) / (float(found) + offset)};
}

}  // namespace Zel::H3M
