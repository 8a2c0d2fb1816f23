/*
 * Delays two channels in place, in runs of up to 64 frames, with one tap that both share.
 */
#pragma once

#include "engine/blocks/delay/CrossfadedTaps.h"

namespace Zel::H3M {

// A reverb's pre-delay, up to a quarter of a second.
class PreDelayLine {
public:
    void prepare(float newSampleRate) {  // message thread; silence
        sampleRate = newSampleRate;
        // One run is added because a whole run is pushed before the tap reads: at 48000 Hz that
        // makes 12066 frames.
        for (DelayRing& ring : rings) ring.prepare(int32_t(0.25f * sampleRate) + 2 + longestRun);
        tap.prepare(sampleRate);
    }
    void settle() {
        tap.settle();
        tap.forget();
    }
    void set(float milliseconds) { tap.set(0, int32_t(milliseconds * 0.001f * sampleRate)); }  // audio
    void process(float* const* channels, int32_t frames) {  // audio, in place
        for (int32_t done = 0; done < frames; done += longestRun) {
            const int32_t count = std::min(frames - done, longestRun);
            for (int channel = 0; channel < 2; ++channel) {
                // Pushed first, since the read overwrites the input.
                rings[channel].pushRun(channels[channel] + done, count);
                tap.readBehind(0, rings[channel], channels[channel] + done, count);
            }
            // Only after both channels, so that they change their delay in step.
            tap.advance(count);
        }
    }

private:
    static constexpr int32_t longestRun = 64;  // frames

    float sampleRate = 44100.0f;
    DelayRing rings[2];
    CrossfadedTaps<1> tap;
};

}  // namespace Zel::H3M
