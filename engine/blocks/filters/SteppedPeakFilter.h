#pragma once

#include <cstdint>

#include "engine/blocks/maths/Double2.h"

namespace Zel::H3M {

// A peaking biquad with a Q of 5 for fast sweeps: it is designed every eight samples at most, and its
// coefficients move there in a straight line. Audio thread.
//
//     if (peak.isDue()) peak.moveTo(cyclesPerSample, gain);
//     y = peak.process(x);
class SteppedPeakFilter {
public:
    // gain: linear, at the centre. Frequencies stop just below half the sample rate.
    void jumpTo(float cyclesPerSample, float gain);
    void moveTo(float cyclesPerSample, float gain);
    bool isDue() const { return stepsLeft == 0; }

    // Direct form II, in doubles because its states grow large at low frequencies.
    float process(float x) {
        if (stepsLeft > 0) {
            --stepsLeft;
            current.b0b2 += step.b0b2;
            current.a1a2 += step.a1a2;
        }
        const double firstOrder = current.a1a2[0] * w1;  // b1 equals a1
        const double w = x - current.a1a2[1] * w2 - firstOrder;
        const double y = current.b0b2[0] * w + firstOrder + current.b0b2[1] * w2;
        w2 = w1;
        w1 = w;
        return float(y);
    }

private:
    static constexpr int32_t stepCount = 8;

    struct Coefficients {
        Double2 b0b2{};
        Double2 a1a2{};
    };

    void design(float cyclesPerSample, float gain);

    Coefficients current, target, step;
    int32_t stepsLeft = 0;
    float designedFrequency = 0.0f;
    float designedGain = 0.0f;
    double w1 = 0.0, w2 = 0.0;
};

}  // namespace Zel::H3M
