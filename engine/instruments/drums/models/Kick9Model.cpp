/*
 * Computes a kick one mono sample at a time: setup fixes the whole start state, then each render
 * moves envelopes and pitch on and sends body plus noise through a last saturator. Without
 * nineMode the attack is a computed rise during which the oscillators and the noise wait, and the
 * body takes over where it ends. With nineMode they run from the first sample. The sweep itself
 * starts after the attack in both modes.
 */
#include "engine/instruments/drums/models/Kick9Model.h"

#include "engine/blocks/maths/Tables.h"

namespace Zel::H3M {

void Kick9Model::setup(float newPeriod, const DrumSample& noise, const Kick9Params& newParams,
                       float pitchRatio) {
    params = newParams;
    period = newPeriod;
    const bool isNine = params.nineMode;
    triangle.prepare(1.0f / period, isNine ? 0.75f + 0.25f * params.startPhase : 0.125f * params.startPhase);
    sinePhase = isNine ? 0.5f + 0.25f * params.startPhase : 0.75f + 0.125f * params.startPhase;
    saturator.setup(params.saturation, params.saturation, params.saturationKnee);
    // The balance moves the second drive from 1 to the first: a postSaturation of 3 with a balance
    // of 0.5 gives 3 and 2.
    postSaturator.setup(params.postSaturation,
                        (params.postSaturation - 1.0f) * params.postSaturationBalance + 1.0f,
                        params.postSaturationKnee);
    noiseFilter.setup({.sampleRate = 1.0f / period,
                       .output = DrumFilter::TwoPole,
                       .cutoff = params.noiseCutoff,
                       .resonance = params.noiseResonance,
                       .envelopeDecay = 1.0f,
                       .mono = true});
    noiseFilter.updateCoefficients();
    noiseFrames = noise.frames;
    noiseReader.setup(noise, period);
    contour = {isNine ? params.hiLevel : 1.0f, params.midLevel};

    currentHz = params.startFrequency;
    bodyFrequency = glideTarget = pitchRatio * params.frequency;
    glideCoefficient = 1.0f;
    // With attackFromStart at 1 and a start at 250 Hz, this is 0.25 / 250 = 1 ms.
    attackTime = (1.0f - params.attackFromStart) * params.noiseAttack +
                 params.attackFromStart * 0.25f / params.startFrequency;
    elapsed = 0.0f;
    noiseEnvelope = hiEnvelope = 1.0f;
    pulse = isNine ? params.pulseLevel : 0.0f;
    // Render sweeps once before the first body sample after the rise, so the rise aims at the gain
    // one step down. Unlike next, frequencyGain leaves the contour's lowReached alone.
    startGain = contour.frequencyGain(params.sweep.next(params.startFrequency, params.frequency));
    sineNorm = isNine ? 1.0f : 1.0f / lookupSine(sinePhase);
    sineNegative = isNine;
}

void Kick9Model::setGlide(float coefficient, float pitchRatio) {
    glideCoefficient = coefficient;
    glideTarget = pitchRatio * params.frequency;
}

float Kick9Model::render() {
    elapsed += period;
    bodyFrequency += (glideTarget - bodyFrequency) * glideCoefficient;
    const bool isAttack = elapsed < attackTime;
    const float progress = isAttack ? elapsed / attackTime : 1.0f;
    if (isAttack) {
        noiseEnvelope = progress * progress;
    } else {
        noiseEnvelope *= params.noiseDecay;
        if (noiseEnvelope < 1e-10f) noiseEnvelope = 0.0f;
        pulse *= params.pulseDecay;
        // An upward glide is followed at once, since the sweep never stays below its target; a
        // downward one falls at the sweep's own speed.
        currentHz = params.sweep.next(currentHz, bodyFrequency);
    }

    const float mix = isAttack && !params.nineMode ? rise(progress) * params.bodyLevel
                                                   : progress * progress * progress * params.bodyLevel *
                                                             nextBody() * contour.next(currentHz) +
                                                         nextNoise();
    const float boost = hiEnvelope * params.hiLevel + 1.0f;
    hiEnvelope *= params.pulseDecay;
    return boost * postSaturator.process(mix) * (params.postSaturationCompensation * params.level);
}

float Kick9Model::rise(float progress) const {
    const float rest = 1.0f - progress, square = rest * rest;
    // Halfway through the attack the steeper curve has reached 0.9375 of startGain, the other
    // 0.8125.
    return startGain *
           (params.eightOhEight ? 1.0f - square * square : 1.0f - 0.5f * (square * rest + square));
}

float Kick9Model::nextBody() {
    const float sine = lookupSine(sinePhase);
    sinePhase += currentHz * period;
    sineNegative |= sine < 0.0f;
    float body = sine, opening = 1.0f;
    if (!sineNegative) {
        // At the start phase sineNorm * sine is 1, so opening is 0 and body is 1, where the rise
        // ended. As the sine reaches 0, opening becomes 1 and body meets the plain sine without a
        // step.
        opening = 1.0f - sineNorm * sine;
        body = (sineNorm * sineNorm * sine + opening) * sine;
    }
    body += params.alpha * opening * (saturator.process(triangle.nextTriangle(currentHz, nullptr)) - sine);
    params.alpha *= params.alphaDecay;
    return body;
}

float Kick9Model::nextNoise() {
    // After the attack an envelope of 0 stays 0, so the sample and the filter can stop.
    if (noiseEnvelope == 0.0f) return 0.0f;
    float noise = params.noiseLevel * 4.0f * noiseReader.read(noiseFrames, 0) + pulse;
    noiseReader.advance();
    noiseFilter.processSingle(noise, true);
    return noise * noiseEnvelope;
}

}  // namespace Zel::H3M
