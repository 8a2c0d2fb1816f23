#pragma once

#include <cstdint>

#include "engine/blocks/filters/DcBlocker.h"
#include "engine/blocks/filters/TptLowpass.h"
#include "engine/blocks/oscillators/models/OscillatorModel.h"

namespace Zel::H3M {

// The string or tube behind the physical model: a loop of one period with a low-pass and an allpass that
// spreads its overtones like stiff metal does. Notes too low for its delay line run it at a lower rate.
class DispersiveWaveguide {
public:
    void start(float newSampleRate);
    void setTone(float damping, float noteIncrement);      // damping: 0 to 0.65
    void setPitch(float dispersion, float noteIncrement);  // every 8 samples; dispersion: 0 to 1
    float tick(float x);

private:
    void step(float x);
    float delayOfFilters() const;
    float readLine() const;
    float disperse(float x);
    void limit(float x);

    float line[1024] = {};
    float allpass[256] = {};
    int32_t writeIndex = 0;
    int32_t allpassIndex = 0;
    TptLowpass loopFilter;
    float filterMix = 0.0f;
    DcBlocker dc;  // runs on from note to note

    float sampleRate = 44100.0f;
    float clockPhase = 0.0f;
    float clockIncrement = 1.0f;  // samples of the loop for each of the output, up to 1
    float period = 100.0f;        // this and the delays: in samples of the loop
    float periodCoefficient = 1.0f;
    bool first = true;
    float tunedPeriod = 0.0f, tunedDispersion = 0.0f;  // what the delays were computed for
    float lineDelay = 100.0f;
    int32_t allpassDelay = 0;  // 0: off
    float allpassCoefficient = 0.0f;

    float limiterGain = 1.0f;
    float slowCoefficient = 0.0f, fastCoefficient = 0.0f;
    float latest = 0.0f, previous = 0.0f;
};

}  // namespace Zel::H3M
