#include "engine/blocks/reverb/EarlyReflections.h"

#include <algorithm>

namespace Zel::H3M {

template <int channels>
void ReflectionsOf<channels>::prepare(float newSampleRate, int32_t lineLength) {
    sampleRate = std::max(newSampleRate, 32000.0f);
    for (auto& line : lines) line.setLength(2 + int32_t(float(lineLength) * sampleRate / 48000.0f));
    changes.reset(sampleRate);
    spread = 1.0f;
    type = preDelay = reverbDelay = 0;
    applyPattern();
    active = true;
    changes.setDeferred(true);
}

template <int channels>
void ReflectionsOf<channels>::reset() {
    for (auto& line : lines) line.clear();
    changes.mute();
}

template <int channels>
void ReflectionsOf<channels>::setType(int32_t newType) {
    type = newType;
    change();
}

template <int channels>
void ReflectionsOf<channels>::setSpread(float newSpread) {
    spread = newSpread;
    change();
}

template <int channels>
void ReflectionsOf<channels>::setPreDelay(float x) {
    preDelay = delaySamples(x);
    change();
}

template <int channels>
void ReflectionsOf<channels>::setReverbDelay(float x) {
    reverbDelay = delaySamples(x);
    change();
}

template <int channels>
int32_t ReflectionsOf<channels>::delaySamples(float x) const {
    return std::clamp(int32_t(sampleRate * 0.249f * x), 0, lines[0].getLongestDelay());
}

template <int channels>
void ReflectionsOf<channels>::change() {
    if (changes.postpone()) return;
    applyPattern();
    active = true;  // a type without reflections then writes silence
}

template <int channels>
void ReflectionsOf<channels>::applyPattern() {
    for (int channel = 0; channel < channels; ++channel) {
        const ReflectionPattern pattern =
            channels == 2 ? stereoReflections(type, channel) : surroundReflections(type, channel);
        lines[channel].updateTaps(pattern, sampleRate, spread * 0.99f + 0.01f, preDelay, reverbDelay);
    }
}

template <int channels>
void ReflectionsOf<channels>::process(const Channels& signal, const Channels& reflections, int32_t count) {
    for (int32_t start = 0; start < count; start += ReflectionTapLine::blockSize) {
        const int32_t frames = std::min(count - start, ReflectionTapLine::blockSize);
        for (int channel = 0; channel < channels; ++channel) {
            lines[channel].process(signal[channel] + start, active ? reflections[channel] + start : nullptr,
                                   frames);
        }
        if (!changes.isFading()) continue;
        for (int32_t i = start; i < start + frames; ++i) {
            const float gain = changes.nextGain();
            for (float* samples : signal) samples[i] *= gain;
            if (!active) continue;
            for (float* samples : reflections) samples[i] *= gain;
        }
    }
    if (changes.endBlock()) {
        applyPattern();
        active = isReflectionType(type);
    }
}

template class ReflectionsOf<2>;
template class ReflectionsOf<5>;

}  // namespace Zel::H3M
