#pragma once

#include <vector>

#include "engine/blocks/filters/AllpassCrossover.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/samples/PitchDetector.h"

namespace Zel::H3M {

// Follows the period of a voice between 95 and 2400 Hz, by autocorrelation at about 7.2 kHz. While the input
// has no clear pitch, the last period stands.
class VocalPeriodTracker {
public:
    void prepare(float sampleRate);  // allocates when the rate changes

    // Audio thread.
    void push(float sample) {
        const auto low = float(antiAlias.lowBand(sample));
        if (decimation.next()) analyse(low);
    }
    float getPeriod() const { return period; }  // samples

private:
    void analyse(float sample);

    AllpassCrossover antiAlias;
    ControlTick decimation;
    PitchDetector detector;
    std::vector<float> history;  // newest first, and twice in a row, so that no window wraps
    int32_t length = 0;          // of one copy
    int32_t newest = 0;
    int32_t countdown = 1;  // decimated samples to the next detection
    float period = 0.0f;
};

}  // namespace Zel::H3M
