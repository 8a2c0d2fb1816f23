/*
 * Feeds a waveguide with filtered noise and triangle: a strike that lasts one period, then a
 * crossfade to a sustained mix that may be silent. update() stores levels and ratios and tunes the
 * waveguide's damping; updateControls() applies whatever depends on the current pitch, at the
 * control rate. start() must precede update(), which divides by the sample rate.
 */
#include "engine/blocks/oscillators/models/ExcitedWaveguideModel.h"

#include "engine/blocks/filters/OnePole.h"
#include "engine/blocks/maths/Tables.h"
#include "engine/core/Noise.h"

namespace Zel::H3M {

void ExcitedWaveguideModel::start(float newSampleRate, float) {
    sampleRate = newSampleRate;
    smoothing = onePoleCoefficient(2.0f / (sampleRate / 8.0f));
    waveguide.start(sampleRate);
    strike.filter.clearFirst();
    sustain.filter.clearFirst();
    triangle.start(0.0f);
    clock.restart();
}

void ExcitedWaveguideModel::update(const ModelSettings& settings) {
    dispersion.set(settings.p1);
    strike.noise = settings.p4;
    strike.triangle = 1.0f - settings.p4;
    const float blow = settings.p2 - 0.5f;  // below 0 the triangle goes on, above it the noise
    // At p2 = 0.5 both are 0 and the string just rings out. At 1 the noise gets 0.75, at 0 the
    // triangle gets 0.25.
    sustain.noise = blow > 0.0f ? 3.0f * blow * blow : 0.0f;
    sustain.triangle = blow > 0.0f ? 0.0f : blow * blow;
    triangleRatio.set(semitoneRatio(60.0f * settings.p6));
    cutoffRatio = semitoneRatio(72.0f * settings.p5 + 12.0f);
    // The filters are designed at the next control tick, where the note's increment is known.
    cutoffChanged = true;
    waveguide.setTone((1.0f - settings.p3) * 0.65f, settings.frequency / sampleRate);
    clock.restart();
    if (settings.noteStart) {
        dispersion.snap();
        triangleRatio.snap();
        strikeLevel = 1.0f;
        // One period: 100 samples for 441 Hz at 44100 Hz.
        strikeLeft = int32_t(sampleRate / std::max(settings.frequency, 1.0f));
    }
}

void ExcitedWaveguideModel::updateControls(float noteIncrement) {
    dispersion.approach(smoothing);
    triangleRatio.approach(smoothing);
    triangleIncrement = std::clamp(triangleRatio.get() * noteIncrement, lowestIncrement, 0.25f);
    waveguide.setPitch(dispersion.get(), noteIncrement);
    if (cutoffChanged) {
        // cutoffRatio is at least 2, so the cutoff starts at 8 times the note; the limit keeps it
        // below half the sample rate.
        const float cutoff = std::min(4.0f * noteIncrement * cutoffRatio, 0.499f);
        strike.filter.design(cutoff, 1.0f);
        sustain.filter.design(cutoff, 0.3f);
        cutoffChanged = false;
    }
}

float ExcitedWaveguideModel::tick(float frequency, float&, float&) {
    if (clock.next()) updateControls(frequency / sampleRate);
    const float wave = triangle.tick(triangleIncrement);
    const float noise = 2.0f * whiteNoiseUnipolar();
    // Both filters run all the time, so neither has stale state when the crossfade reaches it.
    const float struck = strike.tick(noise, wave);
    const float sustained = sustain.tick(noise, wave);
    if (strikeLeft > 0) {
        --strikeLeft;
    } else {
        // Halves about every 34 samples; what the strike loses goes to the sustained part.
        strikeLevel *= 0.98f;
    }
    return 0.7f * waveguide.tick(strikeLevel * struck + (1.0f - strikeLevel) * sustained);
}

}  // namespace Zel::H3M
