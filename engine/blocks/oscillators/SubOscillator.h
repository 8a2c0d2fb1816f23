#pragma once

#include <cstdint>

#include "engine/blocks/filters/Biquad.h"
#include "engine/blocks/filters/DcBlocker.h"
#include "engine/blocks/oscillators/BlepRing.h"

namespace Zel::H3M {

// A wave one or two octaves below an oscillator, kept in step with it by the moments at which its phase
// passes a threshold.
class SubOscillator {
public:
    enum Shape : int32_t { Square1, Pulse1, Square2, Pulse2, Sine1, Sine2 };  // and the octaves below

    void start(int32_t newShape, float newSampleRate);
    void setLowpass(float frequency);  // Hz; softens squares and pulses

    // The next sample. trigger: where in this sample, 0 to below 1, the phase passed
    // the threshold; negative if it did not.
    float next(float trigger, float phase);

private:
    void designLowpass();
    float nextSine(float phase);
    void toggle(float trigger);
    void countPulse(float trigger);

    int32_t shape = Square1;
    BlepRing ring;
    float level = 0.0f;
    float output = 0.0f;
    float stepOffset = 0.0f;  // of a change of level in this sample
    int32_t triggers = 0;     // of every second cycle, for the lower octave
    // A pulse: its length is half of what lies between two triggers.
    int32_t pulseState = 0;    // 0 waits for the first trigger, 1 for the second, 2 is high
    float sinceFirst = 0.0f;   // samples
    float untilLow = -1.0f;    // samples
    float cycleOffset = 0.0f;  // of the sines
    float lastPhase = 0.0f;
    float sampleRate = 44100.0f;
    float lowpassFrequency = 20000.0f;
    Biquad lowpass[2];
    DcBlocker dc;
};

}  // namespace Zel::H3M
