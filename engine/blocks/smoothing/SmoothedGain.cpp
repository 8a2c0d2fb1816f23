/*
 * Multiplies two or five channels by one shared gain, which glides to each new setting along a
 * ramp. While changes are deferred, a new gain is only noted: the next steady block still plays at
 * the old gain and starts the ramp at its end. A change made during a ramp waits until that ramp
 * is over.
 */
#include "engine/blocks/smoothing/SmoothedGain.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/maths/Decibels.h"

namespace Zel::H3M {

void SmoothedGain::prepare(float sampleRate) {
    ramp.setSampleRate(std::max(32000.0f, sampleRate));
    ramp.finish();
    changes = {};
    changes.setDeferred(true);
    current = next = target = 1.0f;
    delta = 0.0f;
}

void SmoothedGain::setGainDb(float gain) {
    gain = std::clamp(gain, -48.0f, 48.0f);
    // Within 0.1 dB of zero the gain becomes exactly 1.
    target = std::abs(gain) < 0.1f ? 1.0f : decibelsToGain(gain);
    changes.note();
    if (!changes.isDeferred()) settle();
}

void SmoothedGain::settle() {
    changes.take();
    ramp.finish();
    current = next = target;
}

void SmoothedGain::processStereo(const float* inLeft, const float* inRight, float* outLeft, float* outRight,
                                 int32_t frames) {
    const float* in[] = {inLeft, inRight};
    float* out[] = {outLeft, outRight};
    process(in, out, 2, frames);
}

void SmoothedGain::processFive(const float* const* in, float* const* out, int32_t frames) {
    process(in, out, 5, frames);
}

void SmoothedGain::process(const float* const* in, float* const* out, int32_t channels, int32_t frames) {
    if (ramp.isRunning()) {
        for (int32_t i = 0; i < frames; ++i) {
            // The ramp may reach 0 inside the block; from there on current equals next.
            current = ramp.next() * delta + next;
            for (int32_t channel = 0; channel < channels; ++channel)
                out[channel][i] = in[channel][i] * current;
        }
        return;
    }
    for (int32_t channel = 0; channel < channels; ++channel) {
        const float* source = in[channel];
        float* result = out[channel];
        for (int32_t i = 0; i < frames; ++i) result[i] = source[i] * current;
    }
    if (changes.isPending()) {
        changes.take();
        next = target;
        // From 1 to 0.5, delta is 0.5: a ramp of 1 gives 1, a ramp of 0 gives 0.5.
        delta = current - next;
        ramp.start();
    }
}

}  // namespace Zel::H3M
