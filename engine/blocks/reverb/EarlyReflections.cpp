#include "engine/blocks/reverb/EarlyReflections.h"

#include <algorithm>

namespace Zel::H3M {

template <int channels>
void ReflectionsOf<channels>::prepare(float newSampleRate, int32_t lineLength) {
    sampleRate = std::max(newSampleRate, 32000.0f);
    for (auto& line : lines) line.setLength(2 + int32_t(float(lineLength) * sampleRate / 48000.0f));
    crossfade.setSampleRate(sampleRate);
    setDeferred(false);
    spread = 1.0f;
    type = preDelay = reverbDelay = 0;
    applyPattern();
    setDeferred(true);
}

template <int channels>
void ReflectionsOf<channels>::reset() {
    for (auto& line : lines) line.clear();
}

template <int channels>
void ReflectionsOf<channels>::setDeferred(bool on) {
    changes.setDeferred(on);
    if (on) return;
    crossfade.finish();
    if (changes.isPending()) applyPattern();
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
    changes.note();
    if (!changes.isDeferred()) applyPattern();
}

template <int channels>
void ReflectionsOf<channels>::applyPattern() {
    changes.take();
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
        if (changes.isPending() && !crossfade.isRunning()) {
            applyPattern();
            crossfade.start();
        }
        const bool fades = crossfade.isRunning();
        float shares[ReflectionTapLine::blockSize];
        for (int32_t i = 0; fades && i < frames; ++i) shares[i] = crossfade.next();
        active = fades || isReflectionType(type);
        for (int channel = 0; channel < channels; ++channel)
            lines[channel].process(signal[channel] + start, active ? reflections[channel] + start : nullptr,
                                   fades ? shares : nullptr, frames);
    }
}

template class ReflectionsOf<2>;
template class ReflectionsOf<5>;

}  // namespace Zel::H3M
