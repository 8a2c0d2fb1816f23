/*
 * Coarsens a mono buffer in place, first in time and then in level. set prepares the factors,
 * process applies them sample by sample, and the decimator's state runs on from buffer to buffer
 * until clear.
 */
#pragma once

#include <cmath>
#include <cstdint>

namespace Zel::H3M::SH101 {

// A sample-and-hold decimator and a bit crusher, mixed with the dry sound.
class LoFiStage {
public:
    // All from 0 to 1. An amount of 0 takes that half out.
    void set(float decimatorAmount, float crushAmount, float newWetShare) {
        decimates = decimatorAmount != 0.0f;
        holdSamples = 31.0f * decimatorAmount + 1.0f;
        crushes = crushAmount != 0.0f;
        const float fineness = 1.0f - crushAmount;
        // From 2^24 levels with no crushing down to 4 at full; 0.5 gives 2^4.75, about 27.
        levels = std::exp2(fineness * fineness * fineness * 22.0f + 2.0f);
        wetShare = newWetShare;
    }
    void clear() { counter = held = previous = 0.0f; }

    void process(float* samples, int32_t frames) {
        if (!decimates && !crushes) return;
        const float levelSize = 1.0f / levels;
        for (int32_t i = 0; i < frames; ++i) {
            float wet = decimates ? decimate(samples[i]) : samples[i];
            if (crushes) wet = std::trunc(wet * levels) * levelSize;
            samples[i] = samples[i] * (1.0f - wetShare) + wet * wetShare;
        }
    }

private:
    float decimate(float x) {
        counter += 1.0f;
        if (counter >= 0.0f) {
            // Interpolates by the counter's overshoot: a hold of 2.5 restarts it at -1.5, and two
            // calls later, at 0.5, the mean of the last two samples is held.
            held = (1.0f - counter) * previous + counter * x;
            counter = 1.0f - holdSamples;
        }
        previous = x;
        return held;
    }

    bool decimates = false, crushes = false;
    float holdSamples = 1.0f;
    float levels = 1.0f;  // between 0 and full scale
    float wetShare = 0.0f;
    float counter = 0.0f, held = 0.0f, previous = 0.0f;
};

}  // namespace Zel::H3M::SH101
