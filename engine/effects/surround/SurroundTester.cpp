/*
 * Plays a tone on one channel after another, with a pause at the end of each round; render counts
 * samples and moves on between blocks.
 */
#include "engine/effects/surround/SurroundTester.h"

namespace Zel::H3M {

bool SurroundTester::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    step = played = 0;
    phase = 0.0f;
    return true;
}

void SurroundTester::render(float**, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    *flags = (*flags & ~ProcessFlag::outputSilent) | ProcessFlag::eightChannels;
    played += frames;
    if (const auto second = int32_t(sampleRate); played > second) {
        // The surplus counts for the next step, so late switches don't add up.
        played -= second;
        step = step < Channel::count ? step + 1 : 0;
    }
    if (step == Channel::count) {
        phase = 0.0f;
        return;
    }
    // This makes 250 Hz on the first channel, 500 Hz on the second and so on.
    const float increment = 500.0f * float(step + 1) * inverseSampleRate;  // of a phase that is 2 long
    float* target = out[step] + offset;
    for (int32_t i = 0; i < frames; ++i) {
        phase += increment;
        if (phase > 1.0f) phase -= 2.0f;
        // The cubic resembles a sine and peaks at about 0.125.
        target[i] += 0.326f * (phase - phase * phase * phase);
    }
}

}  // namespace Zel::H3M
