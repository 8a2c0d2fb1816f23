#pragma once

#include <cmath>

#include "engine/blocks/filters/OnePole.h"

namespace Zel::H3M {

// Tracks a signal's DC offset and subtracts it.
class DcBlocker {
public:
    void setFrequency(float cyclesPerSample) { coefficient = onePoleCoefficient(cyclesPerSample); }
    void setCoefficient(float value) { coefficient = value; }  // for other frequency mappings
    void clear() { dc = 0.0f; }
    // Whether silent input gives silent output.
    bool isAtRest() const { return std::fabs(dc) < 1e-6f; }
    float process(float x) {
        dc += (x - dc) * coefficient;
        return x - dc;
    }

    // At the frequency that a delay of one sample turns by this complex factor.
    template <class Complex>
    Complex responseAt(Complex sampleDelay) const {
        return 1.0f - coefficient / (1.0f - (1.0f - coefficient) * sampleDelay);
    }

private:
    float coefficient = 0.0f;
    float dc = 0.0f;
};

}  // namespace Zel::H3M
