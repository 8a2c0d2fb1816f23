#pragma once

#include "engine/blocks/filters/TptOnePole.h"

namespace Zel::H3M {

// A resonant pair of two-pole filters, low-pass and high-pass, for one channel. Audio thread.
class SallenKeyFilter {
public:
    struct Outputs {
        float low, high, band;
    };

    void prepare() { *this = {}; }
    void setCutoffAndResonance(float cyclesPerSample,
                               float newResonance);  // resonance 0 to 1
    void setStageStates(float value);                // an impulse, as a click at the start of a note

    Outputs process(float x) {
        a.tick(x, g);
        b.tick(normalisation * (feedbackB * b.state + feedbackC * c.state + (a.low + g * a.high)), g);
        c.tick(k * b.low, g);

        d.tick(x, g);
        const float high = normalisation * (feedbackE * e.state + feedbackF * f.state + d.high);
        e.tick(k * high, g);
        f.tick(e.high, g);
        return {b.low, high, b.low + g * b.high};
    }

private:
    TptOnePole a, b, c;  // low-pass
    TptOnePole d, e, f;  // high-pass
    float cutoff = -1.0f, resonance = 0.0f;
    float k = 0.0f;  // amount of feedback
    float g = 0.0f;  // of the stages
    float normalisation = 1.0f;
    float feedbackB = 0.0f, feedbackC = 0.0f, feedbackE = 0.0f, feedbackF = 0.0f;
};

}  // namespace Zel::H3M
