#include "engine/effects/eq/SurroundParametricEQ.h"

namespace Zel::H3M {

void SurroundParametricEQ::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (*flags & ProcessFlag::inputSilent) *flags |= ProcessFlag::fiveChannels;

    constexpr int32_t channels = 5;
    const float* sources[channels];
    float* targets[channels];
    for (int32_t channel = 0; channel < channels; ++channel) {
        sources[channel] = in[channel] + offset;
        targets[channel] = out[channel] + offset;
    }
    output.processFive(sources, targets, frames);
    for (EQBand& section : sections) section.processFive(targets, frames);
}

}  // namespace Zel::H3M
