#pragma once

#include "engine/blocks/shapers/AntialiasedClipper.h"

namespace Zel::H3M {

// The distortion of an overdriven mixer: the low end of one channel, bent and clipped. Audio thread.
class MixerDrive {
public:
    void start(float sampleRate) {
        coefficient = 3000.0f / sampleRate;
        low = 0.0f;
        clipper.setup(0.5f, 0.0f);
    }

    // Returns what is to be added to the clean signal.
    float distortionOf(float x, float drive, float bias) {
        low += (x - low) * coefficient;
        const float biased = bias * low;
        return clipper.process(((low * low + biased) * 10.0f + low) * drive) - biased;
    }

private:
    float coefficient = 0.0f;
    float low = 0.0f;
    AntialiasedClipper clipper;
};

}  // namespace Zel::H3M
