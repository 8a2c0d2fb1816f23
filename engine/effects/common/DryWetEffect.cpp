/*
 * Cuts each block into short runs, lets the derived class turn a copy of the input into the wet
 * signal, and mixes that with the untouched input under smoothed gains. It also keeps the effect
 * awake while the wet signal still sounds after the input stops.
 */
#include "engine/effects/common/DryWetEffect.h"

#include <algorithm>

#include "engine/blocks/maths/WideSimd.h"
#include "engine/effects/common/MixLaw.h"
#include "engine/util/CopyFinite.h"

namespace Zel::H3M {

bool DryWetEffect::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    // Sizes come first, as the parameters may depend on them; rest comes last, to snap to their
    // targets.
    build();
    reapplyParameters();
    rest(0);
    return true;
}

void DryWetEffect::setMix(float mix, float level) {
    // The level scales only the wet part: mix 0.5 and level 0.8 give 0.75 dry and 0.6 wet.
    dry.set(dryGain(mix));
    wet.set(wetGain(mix) * level);
}

void DryWetEffect::rest(int32_t) {
    snapSmoothers(dry, wet);
    settle();
}

void DryWetEffect::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (channels > 2) {
        *flags |= ProcessFlag::sixChannels;
        std::copy_n(in[Channel::lfe] + offset, frames, out[Channel::lfe] + offset);
    }
    bool sounds = false;
    runWithWidestSimd([&](auto) {
        for (int32_t done = 0; done < frames; done += longestRun)
            processRun(in, out, std::min(frames - done, longestRun), offset + done, sounds);
    });
    // Refilled as long as the wet signal sounds, so only an unbroken pause can use it up.
    if ((*flags & ProcessFlag::inputSilent) && sounds) tailCounter = tailLength;
}

void DryWetEffect::processRun(float* const* in, float* const* out, int32_t frames, int32_t start,
                              bool& sounds) {
    float buffers[5][longestRun];
    // Only the first of these, as many as channels says, hold input; the rest are uninitialised.
    float* const wetChannels[] = {buffers[0], buffers[1], buffers[2], buffers[3], buffers[4]};
    for (int32_t channel = 0; channel < channels; ++channel)
        copyFinite(in[channel] + start, buffers[channel], frames);
    makeWet(wetChannels, frames);
    // Tested before the wet gain, so a tail counts even at mix 0.
    sounds = sounds || !isSilent(wetChannels, frames, 0, channels);

    beginSmoothers(smoothingSpeed(), dry, wet);
    for (int32_t channel = 0; channel < channels; ++channel) {
        const float* source = in[channel] + start;
        float* target = out[channel] + start;
        for (int32_t i = 0; i < frames; ++i)
            target[i] = dry.at(i) * source[i] + wet.at(i) * buffers[channel][i];
    }
    // Moves on only after the last channel, so that all get the same ramp.
    dry.advance(frames);
    wet.advance(frames);
}

}  // namespace Zel::H3M
