#pragma once

#include <cstdint>

#include "engine/blocks/filters/DcBlocker.h"
#include "engine/blocks/filters/TptLowpass.h"
#include "engine/blocks/oscillators/models/OscillatorModel.h"

namespace Zel::H3M {

// The string or tube behind the physical model: a loop of one period with a low-pass and an allpass that
// spreads its overtones like stiff metal does. It runs at a rate of its own, so that its length is a whole
// number of samples.
class DispersiveWaveguide {
public:
    void start(float newSampleRate);
    void setTone(float damping, float noteIncrement);      // damping: 0 to 0.65
    void setDelay(float dispersion, float noteIncrement);  // every 8 samples; dispersion: 0 to 1
    float tick(float x);

private:
    void step(float x);
    float readDispersed();
    float readPlain() const;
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
    float clockIncrement = 1.0f;  // internal samples for each of the output, up to 1
    float rateFactor = 1.0f;      // compensates the loop filter's own delay
    float delay = 100.0f;         // internal samples
    float delayCoefficient = 1.0f;
    bool first = true;
    float allpassDelay = 0.0f;
    float remainingDelay = 100.0f;
    float allpassCoefficient = 0.0f;

    float limiterGain = 1.0f;
    float slowCoefficient = 0.0f, fastCoefficient = 0.0f;
    float latest = 0.0f, previous = 0.0f;
};

}  // namespace Zel::H3M
