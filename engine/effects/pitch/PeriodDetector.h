#pragma once

#include <cstdint>

namespace Zel::H3M {

// Measures the period of a sound from the upward zero crossings of its filtered wave. Times are in samples.
class PeriodDetector {
public:
    // The lower the band, the fewer overtones are taken for the note. Audio.
    void reset(float sampleRate, float bandPerSecond) {
        coefficient = bandPerSecond / sampleRate;
        shortest = 0.002f * sampleRate;
        low = band = smoothedHigh = 0.0f;
        assume(500.0f);
    }
    void assume(float newPeriod) { period = sinceCrossing = newPeriod; }

    void process(float x) {
        const float high = x + 1e-8f - band - low;
        band += coefficient * high;
        low += coefficient * band;
        const float next = smoothedHigh + coefficient * (high - smoothedHigh);
        if (smoothedHigh < 0.0f && next > 0.0f && sinceCrossing > shortest) {
            const float fraction = smoothedHigh / (smoothedHigh - next);  // of the sample, to the crossing
            period = sinceCrossing + fraction;
            sinceCrossing = -fraction;
        }
        smoothedHigh = next;
        sinceCrossing += 1.0f;
    }

    float getPeriod() const { return period; }
    float getSinceCrossing() const { return sinceCrossing; }
    float getShortest() const { return shortest; }

private:
    float coefficient = 0.0f;
    float shortest = 0.0f;  // 500 Hz
    float low = 0.0f, band = 0.0f, smoothedHigh = 0.0f;
    float period = 500.0f;
    float sinceCrossing = 500.0f;
};

}  // namespace Zel::H3M
