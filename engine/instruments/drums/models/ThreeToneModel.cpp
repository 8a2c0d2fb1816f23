#include "engine/instruments/drums/models/ThreeToneModel.h"

#include "engine/blocks/maths/Tables.h"

namespace Zel::H3M {

void ThreeToneModel::setup(float newPeriod, const ThreeToneParams& newParams, std::span<const int16_t> noise,
                           float pitchRatio) {
    params = newParams;
    period = newPeriod;
    for (int32_t i = 0; i < 3; ++i)
        tones[i] = {.phase = 0.75f,
                    .increment = pitchRatio * params.frequencies[i] * period * params.frequencyScale,
                    .level = params.levels[i],
                    .decay = params.decays[i],
                    .amplitude = 1.0f};
    elapsed = previousDrive = 0.0f;
    running = false;
    fade = {0.0f, params.fadeIncrement};
    noiseBand.setup(noise, 0.0f);
    lowPass.setup({.sampleRate = 0.5f / period,
                   .output = DrumFilter::FourPole,
                   .cutoff = params.lowCutoff,
                   .mono = true});
    highPass.setup({.sampleRate = 1.0f / period,
                    .output = DrumFilter::Highpass,
                    .cutoff = params.highCutoff,
                    .mono = true});
    lowPass.updateCoefficients();
    highPass.updateCoefficients();
}

void ThreeToneModel::wrapPhases() {
    for (Tone& tone : tones) tone.phase -= std::floor(tone.phase);
}

float ThreeToneModel::Tone::next(float speed) {
    const float value = lookupSine(phase) * amplitude * level;
    amplitude *= decay;
    if (amplitude < 1e-6f) amplitude = 0.0f;
    phase += speed * increment;
    return value;
}

float ThreeToneModel::render() {
    const float speed = noiseBand.next(params.frequencies[0]) * params.noiseAmount + 1.0f;
    const float sinceFlam = elapsed - params.flamDelay;
    running = sinceFlam >= params.attackTime;
    float sum = elapsed < params.attackTime
                    ? attackCurve(elapsed / params.attackTime) * (tones[1].level + tones[2].level)
                    : tones[1].next(speed) + tones[2].next(speed);
    if (running)
        sum += tones[0].next(speed);
    else if (sinceFlam >= 0.0f)
        sum += attackCurve(sinceFlam / params.attackTime) * tones[0].level;
    elapsed += period;

    // The clipper and the low-pass run twice for each sample, against aliasing.
    const float driven = sum * 0.25f * params.drive;
    float halfStep = std::clamp((driven + previousDrive) * 0.5f, -1.0f, 1.0f),
          sample = std::clamp(driven, -1.0f, 1.0f);
    previousDrive = driven;
    lowPass.processSingle(halfStep, true);
    lowPass.processSingle(sample, true);
    highPass.processSingle(sample, true);
    return fade.next() * 3.0f * sample;
}

}  // namespace Zel::H3M
