#include "engine/effects/mixing/AudioInput.h"

#include <algorithm>
#include <cmath>

#include "engine/parameters/SharedTypes.h"
#include "engine/patch/H3Patch.h"
#include "engine/patch/H3StreamManager.h"

namespace Zel::H3M {

namespace {

H3StreamManager* findStreams(kxDSP_Parent* owner) {
    const H3Patch* patch = H3Patch::fromOwner(owner);
    return patch ? patch->getStreamManager() : nullptr;
}

}  // namespace

const kxParameterInfo AudioInput::parameters[] = {
    {Level, "Level", 0, 0.5f, "Level", &SharedTypes::levelTo12dB}};

AudioInput::AudioInput(kxDSP_Parent* owner, H3ProcessContext* context)
    : H3Effect(owner, context), streams(findStreams(owner)) {
    registerParameters(parameters, parameterCount, parameterCount);
}

const void* AudioInput::getProperty(uint32_t property, int32_t* size) {
    if (property != meterProperty) return H3Effect::getProperty(property, size);
    const float newPeak = peak.exchange(-1.0f, std::memory_order_relaxed);
    if (newPeak >= 0.0f) meter = std::min(0.15f * std::log(newPeak + 1e-8f) + 1.0f, 1.0f);
    *size = sizeof meter;
    return &meter;
}

bool AudioInput::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    speed = 125.0f / sampleRate;  // 20 Hz
    std::ranges::fill(offsetLevels, 1e-8f);
    reapplyParameters();
    level.snap();
    hostTail = 0;
    peak.store(0.0f, std::memory_order_relaxed);
    meter = 0.0f;
    return true;
}

void AudioInput::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    if (index == Level) level.set(4.0f * value * value);
}

float AudioInput::addHostSound(const float* host, const float* in, float* out, int32_t frames,
                               float& offsetLevel) const {
    float highest = 0.0f;
    for (int32_t i = 0; i < frames; ++i) {
        const float added = level.at(i) * host[i];
        highest = std::max(highest, std::fabs(added));
        const float sum = added + in[i] + 1e-8f;
        offsetLevel += (sum - offsetLevel) * speed;
        out[i] = sum - offsetLevel;
    }
    return highest;
}

void AudioInput::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    int32_t channels = 0;
    float** host = streams ? streams->getInputChannels(&channels) : nullptr;
    float highest = 0.0f;
    level.begin(smoothingCoefficient);
    for (int32_t channel = 0; channel < channels; ++channel)
        highest = std::max(highest, addHostSound(host[channel] + offset, in[channel] + offset,
                                                 out[channel] + offset, frames, offsetLevels[channel]));
    level.advance(frames);

    hostTail = highest > 1e-6f ? tailLength : std::max(hostTail - frames, 0);
    if (hostTail > 0 && channels > 2) *flags |= ProcessFlag::eightChannels;
    if (hostTail > 0) stayAwake();
    updateTail(frames, *flags);
    peak.store(highest, std::memory_order_relaxed);
    notifyObserver(ObserverCode::instrumentChanged, meterProperty);
}

}  // namespace Zel::H3M
