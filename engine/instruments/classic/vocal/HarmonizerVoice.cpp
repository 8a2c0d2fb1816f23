/*
 * Rebuilds the recorded input at another pitch from overlapping grains. render() crossfades from
 * one reading head to the next, and each time the phase wraps, beginGrain() places a new head. The
 * rate of the grains sets the pitch and the reading speed sets the formants, so the two move
 * independently.
 */
#include "engine/instruments/classic/vocal/HarmonizerVoice.h"

#include <algorithm>
#include <cmath>

#include "engine/instruments/common/Pitch.h"

namespace Zel::H3M {

void HarmonizerVoice::start(const H3Event& note, int32_t newest, float sampleRate) {
    key = note.key;
    pitchRatio = ratioOfSemitones(float(key + note.transpose - 60) + note.fine);
    fadingOut = fadingIn = grainStart = {newest};
    // At most 0.5, because readTwice() returns the sum of two frames.
    gainTarget = float(note.velocity) * 0.5f / 127.0f;
    gainRate = 500.0f / sampleRate;
}

inline HarmonizerVoice::Frame HarmonizerVoice::Head::readTwice(std::span<const Frame> ring, float step) {
    const auto length = int32_t(ring.size());
    Frame sum;
    for (int32_t half = 0; half < 2; ++half) {
        const Frame from = ring[size_t(index)], to = ring[size_t(index + 1 < length ? index + 1 : 0)];
        sum.left += from.left + (to.left - from.left) * fraction;
        sum.right += from.right + (to.right - from.right) * fraction;
        for (fraction += step; fraction > 1.0f; fraction -= 1.0f)
            if (++index == length) index = 0;
    }
    return sum;
}

// Moves on by as few whole periods as bring the start within one period of the newest input.
void HarmonizerVoice::beginGrain(const Source& source, int32_t writeIndex) {
    const auto length = int32_t(source.ring.size());
    const auto wrapped = [length](int32_t index) { return (index % length + length) % length; };
    const int32_t age = wrapped(grainStart.index - writeIndex);
    // With a period of 100 and an age of 250 the jump is 200, and the start ends up 50 frames old.
    // Whole periods keep successive grains in step with the waveform.
    const float jump = std::max(std::ceil(float(age) / source.period) - 1.0f, 0.0f) * source.period;
    const float position = grainStart.fraction - jump;  // from its present index
    const float whole = std::floor(position);
    // The head that was fading in has reached full weight, so it reads on from where it is as the
    // one that fades out.
    fadingOut = fadingIn;
    fadingIn = grainStart = {wrapped(grainStart.index + int32_t(whole)), position - whole};
}

bool HarmonizerVoice::render(const Source& source, float* __restrict left, float* __restrict right,
                             int32_t frames) {
    // Half speed, since each output frame takes two reads: at 0 semitones a head moves on by one
    // frame in all.
    const float readStep =
        0.5f * ratioOfSemitones(float(key - 60) * source.keyToFormant + source.formantSemitones);
    const float grainsPerFrame = source.bendRatio * pitchRatio / source.period;
    for (int32_t i = 0; i < frames; ++i) {
        const Frame from = fadingOut.readTwice(source.ring, readStep);
        const Frame to = fadingIn.readTwice(source.ring, readStep);
        const float mix = grainPhase;
        grainPhase += grainsPerFrame;
        if (grainPhase >= 1.0f) {
            grainPhase -= std::floor(grainPhase);
            beginGrain(source, source.newest + frames - i);
        }
        gain += (gainTarget - gain) * gainRate;
        // The overshoot restores the highs that the interpolation takes.
        emphasised.left += (from.left + (to.left - from.left) * mix + 1e-8f - emphasised.left) * 1.35f;
        emphasised.right += (from.right + (to.right - from.right) * mix + 1e-8f - emphasised.right) * 1.35f;
        left[i] += emphasised.left * gain;
        right[i] += emphasised.right * gain;
    }
    lastLeft = emphasised.left * gain;
    lastRight = emphasised.right * gain;
    level = gain;
    // The target counts too, so that a new voice isn't freed while its gain is still near 0.
    return gain + gainTarget > 1e-4f;
}

}  // namespace Zel::H3M
