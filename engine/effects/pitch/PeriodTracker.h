#pragma once

#include <cstdint>
#include <vector>

#include "engine/effects/pitch/PitchTrackingInput.h"

namespace Zel::H3M {

// Finds the period of a voice by autocorrelation of its history. Once it has a pitch to follow it looks no
// further around it than a fifth or so.
class PeriodTracker {
public:
    struct Period {
        int32_t length = 0;       // samples; 0 for no pitch
        float correction = 1.0f;  // true frequency / (sample rate / length)
        float confidence = 0.0f;  // above 1 for long periods
    };

    void setup(float sampleRate);                    // message thread
    void setRange(float lowestHz, float highestHz);  // audio, as all below
    void setLeastPeak(float score) { leastPeak = score; }
    void setFineSearch(bool isOn) { isFine = isOn; }

    // Around a point that lies delay samples back. A hint is a length in quarter samples that makes others
    // less likely; 0 for none.
    Period find(const PitchTrackingInput& input, float delay, int32_t hint);
    void follow(float hz);
    void widen();

private:
    struct Lags {  // at a quarter of the sample rate
        float shortest = 1.0f, longest = 1.0f;
    };
    struct Best {
        int32_t lag = -1;
        float score = 0.0f;
    };

    Best detectLag(const float* start, int32_t hint);
    Best preferOctaves(Best best, int32_t shortest) const;
    float lagScore(const float* start, int32_t lag, int32_t hint) const;
    Period refineLag(const float* start, int32_t length) const;
    void adaptRange(Lags target);

    float sampleRate = 44100.0f;
    int32_t stepLimits[5] = {};  // lags above which the search takes larger steps
    Lags range, current;
    float leastPeak = 0.0f;
    bool isFine = true;
    std::vector<float> scores;  // by lag
};

}  // namespace Zel::H3M
