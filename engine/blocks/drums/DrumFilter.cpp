#include "engine/blocks/drums/DrumFilter.h"

#include <algorithm>
#include <cmath>

namespace Zel::H3M {

namespace {
constexpr float inputGain = 0.31663677f;  // e^-1.15
}

void DrumFilter::setup(const Settings& settings) {
    *this = DrumFilter();
    output = settings.output;
    mono = settings.mono;
    mix = settings.mix;
    logCutoff = 8.0f * settings.cutoff + 3.1514f - std::log(settings.sampleRate);
    resonance = settings.resonance * 1.06f;
    envelope = 1.0f;
    envelopeCoefficient =
        1.0f - std::exp(-std::exp(6.0f - 8.0f * settings.envelopeDecay) / settings.sampleRate);
    envelopeDepth = settings.envelopeDepth;
}

DrumFilter::Coefficients DrumFilter::updateCoefficients() {
    const float cutoff = std::min(std::exp(envelopeDepth * envelope + logCutoff), 0.5f);
    const float distance = (cutoff - 0.366f) * (cutoff - 0.366f);
    coefficients.stage = cutoff + 0.8f * cutoff * (1.0f - cutoff);
    coefficients.feedback = ((20.0f * distance + 7.0f) * distance + 2.5f) * (1.0f - cutoff) * resonance;
    return coefficients;
}

float DrumFilter::Channel::process(float x, Coefficients c, int32_t output) {
    x = std::clamp(x - stages[3] * c.feedback, -2.0f, 2.0f);
    x -= x * x * x / 12.0f;
    float before = previous, now = x;
    for (float& stage : stages) {
        const float last = stage;
        stage += c.stage * (before + now - 2.0f * stage);
        before = last;
        now = stage;
    }
    previous = x;
    switch (output) {
        case Bandpass:
            return stages[3] - stages[1];
        case Highpass:
            return stages[0] - x;
        default:
            return stages[3 - output];
    }
}

void DrumFilter::advanceEnvelope(bool step) {
    const float target = starting ? 0.5f : 0.0f;
    starting = false;
    if (step) envelope += (target - envelope) * envelopeCoefficient;
    if (envelope < 1e-8f) envelope = 0.0f;
}

float DrumFilter::filter(Channel& channel, float x) const {
    return (1.0f - mix) * x + mix * channel.process(x * inputGain + offset + 1e-8f, coefficients, output);
}

void DrumFilter::processStereo(float& leftSample, float& rightSample, bool stepEnvelope) {
    advanceEnvelope(stepEnvelope);
    leftSample = filter(left, leftSample);
    rightSample = mono ? leftSample : filter(right, rightSample);
    offset = -offset;
}

void DrumFilter::processSingle(float& sample, bool stepEnvelope) {
    advanceEnvelope(stepEnvelope);
    sample = filter(left, sample);
    offset = -offset;
}

}  // namespace Zel::H3M
