/*
 * Runs a four-stage ladder with clipped input and mixes its stage outputs into the chosen
 * response. The setters only store targets: applyPendingModes and updateDistortion pass them on to
 * the drive and the response, and filter glides to the cutoff. The feedback is one sample old.
 */
#include "engine/blocks/filters/SaturatingLadderFilter.h"

#include <algorithm>
#include <cmath>

namespace Zel::H3M {

void SaturatingLadderFilter::prepare(float samplePeriod) {
    dcBlocker.setFrequency(20.0f * samplePeriod, 0.0002f);
    dcBlocker.clear();
    feedback = 0.0f;
    stages = {};
    drive.prepare(samplePeriod);
    // No mode matches -1, so the next applyPendingModes sets the mode of the drive again.
    appliedDistortion = -1;
}

void SaturatingLadderFilter::setCutoff(float cyclesPerSampleCubed) {
    cutoff = std::clamp(std::cbrt(cyclesPerSampleCubed) * 1.95f, 4e-6f, 0.99f);
}

void SaturatingLadderFilter::setDrive(float amount) {
    driveAmount = std::clamp(amount, 0.0f, 1.0f);
}

void SaturatingLadderFilter::setResonance(float x) {
    const float r = 0.8f * std::clamp(x, 0.0f, 1.0f);
    // Rises steeply at first and flattens towards the top: 0.5 gives 0.64 and 1 gives 0.96.
    resonance = (2.0f - r) * r;
}

void SaturatingLadderFilter::applyPendingModes() {
    if (appliedDistortion != requestedDistortion) {
        appliedDistortion = requestedDistortion;
        drive.setMode(appliedDistortion);
    }
    if (appliedResponse != requestedResponse) {
        appliedResponse = requestedResponse;
        response = getLadderResponse(appliedResponse);
    }
    drive.flush();
    dcBlocker.flush();
    for (float& stage : stages) {
        if (std::abs(stage) < 1e-18f) stage = 0.0f;
    }
}

void SaturatingLadderFilter::updateDistortion() {
    drive.setAmount(driveAmount);
    inputGain = 0.0625f * (1.0f + resonance) * drive.getInputGain();
}

float SaturatingLadderFilter::filter(float x) {
    smoothedCutoff = 0.95f * smoothedCutoff + 0.05f * cutoff;
    const float c = smoothedCutoff;
    const float gain = 0.5f * c * (3.1416f - 1.16f * c * c);
    const float pole = 1.0f - 2.0f * gain;

    // The higher the cutoff, the less feedback the resonance takes.
    const float u = 1.0f - c, h = u * u * u * u;
    const float feedbackGain = ((1.8f - 1.2f * c) * (1.0f - h) + 4.5f * u * h) * (0.85f * 1.1f * resonance);
    float v = inputGain * x - feedbackGain * feedback;
    // The curve below is almost level at both limits, so the clipping has no hard corner: -0.5
    // becomes -0.3 and 0.7 becomes about 0.5.
    v = std::clamp(v, -0.5f, 0.7f);
    v += 0.3f * v * v - v * v * v;

    float in = v, mix = response[0] * v;
    for (size_t i = 0; i < 4; ++i) {
        const float out = gain * in + stages[i];
        // As pole is 1 - 2 gain, each stage passes DC at a gain of 1, whatever the cutoff.
        stages[i] = pole * out + gain * in;
        in = out;
        mix += response[i + 1] * out;
    }
    feedback = dcBlocker.process(in);
    return mix;
}

}  // namespace Zel::H3M
