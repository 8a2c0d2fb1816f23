#include "engine/effects/modulation/JunoChorus.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Noise.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

const kxParameterInfo JunoChorus::parameters[] = {
    {Mode1, "Mode1Param", 0, 0.0f, "Chorus I", &SharedTypes::onOff},
    {Mode2, "Mode2Param", 0, 0.0f, "Chorus II", &SharedTypes::onOff},
    {Noise, "NoiseOnOffParam", 0, 0.0f, "Chorus Noise", &SharedTypes::onOff},
    {DryWetMix, "DryWetMixParam", 0, 0.5f, "Chorus Dry/Wet Mix", &SharedTypes::percent},
};

JunoChorus::JunoChorus(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool JunoChorus::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    core.prepare(sampleRate);
    reapplyParameters();
    rest(0);
    return true;
}

void JunoChorus::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    core.setMode(getParameter(Mode1) > 0.5f, getParameter(Mode2) > 0.5f);
    core.setNoise(getParameter(Noise) > 0.5f);
    core.setMix(getParameter(DryWetMix));
}

void JunoChorus::rest(int32_t) {
    core.settle();
    stereoShare = core.isOn() ? 0.0f : 1.0f;
}

void JunoChorus::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    for (int32_t channel = 0; channel < 2; ++channel)
        if (in[channel] != out[channel]) std::copy_n(in[channel] + offset, frames, out[channel] + offset);
    for (int32_t start = offset; start < offset + frames; start += longestChunk)
        renderChunk(out[0] + start, out[1] + start, std::min(offset + frames - start, longestChunk),
                    *flags & ProcessFlag::inputSilent);
    if (!core.addsNoise()) keepTail(out, frames, *flags, offset);
}

void JunoChorus::renderChunk(float* left, float* right, int32_t frames, bool isInputSilent) {
    float noise[longestChunk] = {};
    if (core.addsNoise()) fillWhiteNoise(noise, frames);
    if (isInputSilent)
        return core.addsNoise() ? core.processNoiseOnly(left, right, frames, noise)
                                : core.processSilence(frames);

    float chorusLeft[longestChunk], chorusRight[longestChunk];
    for (int32_t i = 0; i < frames; ++i) chorusLeft[i] = chorusRight[i] = (left[i] + right[i]) * 0.5f;
    const bool passesInput = core.isBypassed() && stereoShare == 1.0f;
    core.process(chorusLeft, chorusRight, frames, noise);
    if (passesInput) return;

    const float wanted = core.isOn() ? 0.0f : 1.0f, speed = 100.0f * inverseSampleRate;
    for (int32_t i = 0; i < frames; ++i) {
        stereoShare += (wanted - stereoShare) * speed;
        const float side = (left[i] - right[i]) * 0.5f * stereoShare;
        left[i] = chorusLeft[i] + side;
        right[i] = chorusRight[i] - side;
    }
    if (std::abs(wanted - stereoShare) < 1e-4f) stereoShare = wanted;
}

}  // namespace Zel::H3M
