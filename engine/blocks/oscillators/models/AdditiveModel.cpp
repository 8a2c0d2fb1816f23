/*
 * Sums eight sines, evenly spaced in frequency apart from a slight detuning, with amplitudes that
 * fall by index. update() turns the settings into spacing, tilt and glide, and needs the sample
 * rate from start(). On a tick of the control clock, tick() first refreshes increments and
 * amplitudes, then it moves the phases and mixes. A note start zeroes the phases and sets `first`,
 * so the next refresh jumps to its frequencies instead of gliding from the last note's.
 */
#include "engine/blocks/oscillators/models/AdditiveModel.h"

#include <cstdint>
#include <iterator>

#include "engine/blocks/filters/OnePole.h"
#include "engine/blocks/maths/Tables.h"

namespace Zel::H3M {

void AdditiveModel::start(float newSampleRate, float) {
    sampleRate = newSampleRate;
    clock.restart();
    first = true;
}

void AdditiveModel::update(const ModelSettings& settings) {
    const float stretch = 2.0f * settings.p2 - 1.0f;
    // In the middle the series is harmonic: p2 = 0.5 gives 1, 0.25 gives 0.5, 0.75 gives 3 and 1
    // gives 9.
    spacing = stretch <= 0.0f ? 2.0f * settings.p2 : 8.0f * stretch * stretch + 1.0f;
    harmonicLock = settings.p3;
    lowestPartial = int32_t(16.0f * settings.p1);
    const float steepness = 2.0f * settings.p4 - 1.0f;
    // At 0 the partials are equally loud, at 0.5 they fall as 1 / (k + 1), and at 1 the second has
    // 1/52 of the first.
    tilt = steepness <= 0.0f ? 2.0f * settings.p4 : 50.0f * steepness * steepness * steepness + 1.0f;
    detuning = 0.1f * settings.p5 * settings.p5;
    const float glideRate = exponentialValue(1.0f - settings.p6, 0.25f, 20.0f);  // Hz
    glideCoefficient = settings.p6 < 0.01f ? 1.0f : onePoleCoefficient(glideRate / (sampleRate / 8.0f));
    if (settings.noteStart) {
        std::fill(std::begin(phases), std::end(phases), 0.0f);
        first = true;
    }
}

void AdditiveModel::updatePartials(float noteIncrement) {
    static constexpr float detune[partialCount] = {0.0f, -1.0f, 1.0f, -0.73f, 0.873f, -0.41f, 0.37f, -0.11f};
    const auto wholeSpacing = float(int32_t(spacing + 0.5f));
    for (int k = 0; k < partialCount; ++k) {
        const auto n = float(lowestPartial + k);
        const float harmonic =
            (n * spacing + 1.0f) * (1.0f - harmonicLock) + (n * wholeSpacing + 1.0f) * harmonicLock;
        const float target = harmonic * noteIncrement * (1.0f + detune[k] * detuning);
        increments[k] = first ? target : increments[k] + (target - increments[k]) * glideCoefficient;
        // Mutes a partial just short of half the sample rate, where it would alias.
        amplitudes[k] = increments[k] > 0.49f ? 0.0f : 1.0f / (float(k) * tilt + 1.0f);
    }
    first = false;
}

float AdditiveModel::tick(float frequency, float& left, float& right) {
    if (clock.next()) updatePartials(frequency / sampleRate);
    float partials[partialCount];
    for (int k = 0; k < partialCount; ++k) {
        phases[k] = wrapPhase(phases[k] + increments[k]);
        partials[k] = polySineAt(phases[k]) * amplitudes[k];
    }
    const float leftSum = partials[2] + partials[3] + partials[6] + partials[7];
    const float rightSum = partials[1] + partials[4] + partials[5];
    left = 0.7f * (partials[0] + leftSum);
    right = 0.7f * (partials[0] + rightSum);
    // Partial 0 counts once here, so this is not the mean of left and right, which would hold it
    // twice as strongly.
    return 0.35f * (partials[0] + leftSum + rightSum);
}

}  // namespace Zel::H3M
