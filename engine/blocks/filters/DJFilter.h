#pragma once

#include <cstdint>

#include "engine/blocks/smoothing/LinearRamp.h"
#include "engine/blocks/smoothing/SnappingSmoother.h"

namespace Zel::H3M {

// A second-order filter for two channels.
class StereoBiquadSection {
public:
    void setLowpass(float cyclesPerSample, float q);  // below 0.5
    void setHighpass(float cyclesPerSample, float q);

    float process(float x, int channel) {
        State& s = states[channel];
        const float y = b0 * x + b1 * s.x1 + b2 * s.x2 + a1 * s.y1 + a2 * s.y2;
        s = {x, s.x1, y, s.y1};
        return y;
    }

private:
    float setPoles(float a, float q);  // returns the scale of the zeros

    struct State {
        float x1, x2, y1, y2;
    };

    float b0 = 1.0f, b1 = 0.0f, b2 = 0.0f;
    float a1 = 0.0f, a2 = 0.0f;  // feedback coefficients
    State states[2] = {};
};

// One knob that turns from a closing low-pass on its left through the dry signal to a high-pass on its right.
class DJFilter {
public:
    DJFilter() { design(); }

    void prepare(float newSampleRate);  // the knob in the middle, no resonance

    // audio
    void setPosition(float knob);  // 0..1
    void setResonance(float x);    // 0..1
    void setBypassed(bool on);
    void setKeepLevelAtEnds(bool on);                                  // off: a closed low-pass is silent
    void process(float* const* in, float* const* out, int32_t count);  // stereo; may be in place

private:
    struct Position {
        LinearRamp ramp;
        int32_t framesLeft = 0;  // below 0 once it has arrived

        void aim(float target, int32_t frames) { ramp.aim(target, framesLeft = frames); }
    };

    float filter(float x, int channel);
    bool advance(Position& position);
    void updateLevel();
    void design();

    float sampleRate = 44100.0f;
    bool bypassed = true;
    bool lowpassSide = false;
    bool keepLevelAtEnds = false;
    float q = 0.7f;
    Position lowpassPosition{{1.0f, 1.0f}}, highpassPosition;  // 0..1, from 60 Hz to 20 kHz
    float lowpassCutoff = 20000.0f, highpassCutoff = 60.0f;    // Hz
    StereoBiquadSection lowpass, highpass;

    SnappingSmoother mix{0.0f};        // 0 dry, 1 filtered
    SnappingSmoother level{1.0f};      // of the output
    SnappingSmoother crossfade{0.5f};  // 0 low-pass, 1 high-pass
};

}  // namespace Zel::H3M
