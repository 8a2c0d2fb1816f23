#pragma once

#include "engine/blocks/filters/Biquad.h"

namespace Zel::H3M {

// A high-pass for two channels. A new frequency comes in by a crossfade of 10 ms: smoothing the coefficients
// of a low filter would thump.
class CrossfadedHighpass {
public:
    void prepare(float newSampleRate) {  // resets, at the frequency that is set
        sampleRate = newSampleRate;
        design(current);
        isFading = false;
    }
    void setFrequency(float hz) { wantedHz = hz; }  // audio
    void process(float left, float right, float& outLeft, float& outRight) {
        if (!isFading && wantedHz != designedHz) {
            design(next);
            position = 0.0f;
            isFading = true;
        }
        current.processStereo(left, right, outLeft, outRight);
        if (!isFading) return;
        float nextLeft, nextRight;
        next.processStereo(left, right, nextLeft, nextRight);
        position += 100.0f / sampleRate;
        outLeft += position * (nextLeft - outLeft);
        outRight += position * (nextRight - outRight);
        if (position < 1.0f) return;
        current = next;
        isFading = false;
    }

private:
    void design(Biquad& filter) {
        designedHz = wantedHz;
        filter.setHighpass(designedHz, 0.7f, 1.0f, sampleRate, true);
    }

    float sampleRate = 44100.0f;
    float wantedHz = 20.0f, designedHz = 20.0f;
    Biquad current, next;
    bool isFading = false;
    float position = 0.0f;  // from the current one to the next
};

}  // namespace Zel::H3M
