#include "engine/effects/chains/BypassableEffect.h"

#include <algorithm>

namespace Zel::H3M {

void BypassableEffect::prepare(H3ProcessContext* context, float sampleRate) {
    effect.prepare(context);
    position = target;
    step = 50.0f / sampleRate;
}

bool BypassableEffect::process(float** channels, int32_t frames, int32_t offset, bool isSilent) {
    if (position == target) return target == 0.0f ? isSilent : playEffect(channels, frames, offset, isSilent);
    while (frames > 0 && position + target > 0.0f) {
        const int32_t run = std::min(frames, 64);
        fade(channels, run, offset, isSilent);
        offset += run;
        frames -= run;
    }
    return false;
}

void BypassableEffect::rest(int32_t frames) {
    if (position != target && target == 0.0f) effect.prepare(nullptr);
    position = target;
    if (target == 0.0f) return;
    float left[64], right[64];
    float* silence[] = {left, right};
    for (int32_t done = 0; done < frames; done += 64) {
        for (float* channel : silence) std::fill_n(channel, 64, 0.0f);
        playEffect(silence, std::min(frames - done, 64), 0, true);
    }
}

bool BypassableEffect::playEffect(float** channels, int32_t frames, int32_t offset, bool isSilent) {
    int32_t flags = isSilent ? ProcessFlag::inputSilent : 0;
    effect.process(channels, channels, frames, &flags, offset);
    return isSilent && flags & ProcessFlag::outputSilent;
}

void BypassableEffect::fade(float** channels, int32_t frames, int32_t offset, bool isSilent) {
    float left[64], right[64];
    float* wet[] = {left, right};
    for (int channel = 0; channel < 2; ++channel)
        std::copy_n(channels[channel] + offset, frames, wet[channel]);
    playEffect(wet, frames, 0, isSilent);

    const float change = target > position ? step : -step;
    for (int32_t i = 0; i < frames; ++i) {
        position = std::clamp(position + change, 0.0f, 1.0f);
        for (int channel = 0; channel < 2; ++channel) {
            float& dry = channels[channel][offset + i];
            dry += position * (wet[channel][i] - dry);
        }
    }
    if (position == 0.0f) effect.prepare(nullptr);
}

}  // namespace Zel::H3M
