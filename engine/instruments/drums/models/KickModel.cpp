/*
 * Computes a kick sample by sample: the sweep sets the pitch, noise shakes the phase increment of
 * the sine, and the shaped sine and its harmonics share one gain. The nearness of the pitch to its
 * target decides when rumble and distortion begin to fade.
 */
#include "engine/instruments/drums/models/KickModel.h"

namespace Zel::H3M {

void KickModel::setup(float newPeriod, std::span<const int16_t> noiseBand, const KickParams& newParams,
                      float pitchRatio) {
    params = newParams;
    period = newPeriod;
    oscillator.setAll(params.click * 0.25f + 0.5f);
    rumbleNoise.setup(noiseBand, 0.0f);
    shaper.setup(1.5f, params.distortionAlt);
    rumbleFade = DrumFadeIn::over(params.rumbleFadeIn, period);
    currentHz = params.startFrequency;
    targetHz = pitchRatio * params.frequency;
    punch = 1.0f;
    // Rates per second times the period, so the fall is the same at any sample rate: in one second
    // punch drops to about 2%, distortion to about 45%.
    punchFactor = std::exp(-0.3f * std::exp(2.53f) * period);
    distortionFactor = std::exp(-0.3f * std::exp(0.99f) * period);
    startRamp = 1.0f;
    // The lower limit of one sample lets a time of 0 end the ramp at once, without a division by
    // 0.
    startRampStep = 1.0f / std::max(params.startDecayTime / period, 1.0f);
}

float KickModel::render() {
    currentHz = params.sweep.next(currentHz, targetHz);
    if (currentHz < 1.5f * targetHz) {
        punch *= punchFactor;
        params.distortion *= distortionFactor;
    }
    // Full from 100 Hz upwards; at 50 Hz 0.65 is left.
    const float rumble = params.rumble * std::min(currentHz * 0.007f + 0.3f, 1.0f);
    const float modulation = rumble * punch * rumbleFade.value * rumbleNoise.next(currentHz);
    rumbleFade.next();

    const float increment = (modulation + 1.0f) * currentHz * period;
    const float harmonicBase = (params.harmTrack ? currentHz : targetHz) * period;
    float harmonics = 0.0f;
    const float body = oscillator.tick(increment, 2.0f * harmonicBase, params.harm2Level, 3.0f * harmonicBase,
                                       params.harm3Level, harmonics);
    if (increment < 0.0f) oscillator.wrap();  // the sine table reaches only a few cycles below 0
    params.harm2Level *= params.harmDecay;
    params.harm3Level *= params.harmDecay;

    startRamp = std::max(startRamp - startRampStep, 0.0f);
    // Crossfades from a gain of 1 to the contour, so the contour can't dull the onset.
    const float gain = (1.0f - startRamp) * params.contour.next(currentHz) + startRamp;
    return gain * params.level * (shaper.process(body, params.distortion) + harmonics);
}

}  // namespace Zel::H3M
