#include "engine/instruments/drums/models/SampleLayerModel.h"

#include <numbers>

namespace Zel::H3M {

namespace {

// One Newton step on an estimate of the reciprocal root from the float's bits. x is 1 or more.
float approximateSqrt(float x) {
    const auto estimate = std::bit_cast<float>(0x5F3759DF - (std::bit_cast<int32_t>(x) >> 1));
    return 1.0f / ((1.5f - 0.5f * x * estimate * estimate) * estimate);
}

}  // namespace

void SampleLayerModel::setup(const DrumSample& sample, float period, const SampleLayerParams& newParams) {
    params = newParams;
    params.swingBias = std::max(params.swingBias, 1e-4f);  // the saturation divides by it
    frames = sample.frames;
    reader.setup(sample, period, params.tune);
    fade = DrumFadeIn::over(params.fadeTime, period);
    if (params.swings) return setupSwing(period);
    DrumFilter highpass;
    highpass.setup({.sampleRate = 1.0f / period,
                    .output = DrumFilter::Highpass,
                    .cutoff = params.filterCutoff,
                    .resonance = params.resonance,
                    .envelopeDecay = 1.0f,
                    .mono = params.width < 0.01f});
    highpass.updateCoefficients();
    filters = Highpasses{highpass, highpass};
}

void SampleLayerModel::setupSwing(float period) {
    using std::numbers::pi;
    const auto radians = [period](float hz) { return 2.0 * pi * std::min(double(hz) * period, 0.49); };
    // sign: -1 for a low-pass, 1 for a high-pass.
    const auto secondOrder = [](double omega, float resonance, double sign) {
        const double alpha = std::sin(omega) / (2.0 * (resonance * 10.0 + 0.5)), scale = 1.0 / (1.0 + alpha);
        const double b = (1.0 + sign * std::cos(omega)) * scale;
        return SwingSection{b / 2.0, -sign * b, b / 2.0, -2.0 * std::cos(omega) * scale,
                            (1.0 - alpha) * scale};
    };
    SwingFilters& sections = filters.emplace<SwingFilters>();
    sections[0] = secondOrder(radians(params.swingLowpassHz), params.swingResonance, -1.0);
    if (params.swingHighpassHz == 0.0f) return;  // their poles would integrate the bias

    const double omega = radians(params.swingHighpassHz);
    sections[1] = secondOrder(omega, params.resonance, 1.0);
    const double pole = -std::sin(pi / 4.0 - omega / 2.0) / std::sin(pi / 4.0 + omega / 2.0);
    if (params.swingFirstOrder) sections[2] = {(1.0 - pole) / 2.0, -(1.0 - pole) / 2.0, 0.0, pole, 0.0};
}

Double2 SwingSection::process(Double2 x) {
    const Double2 w = x - a1 * w1 - a2 * w2;
    const Double2 y = b0 * w + b1 * w1 + b2 * w2;
    w2 = w1;
    w1 = w;
    return y;
}

// Lies between 0 and twice the bias.
float SampleLayerModel::saturate(float x) const {
    const float shifted = 2.5f * x - params.swingBias, relative = shifted / params.swingBias;
    return shifted / approximateSqrt(relative * relative + 1.0f) + params.swingBias;
}

void SampleLayerModel::render(float& left, float& right, float envelope) {
    Float4 frame = broadcast(reader.isFinished() ? reader.nextSilence() : reader.read(frames, 0));
    if (!reader.isFinished()) {
        if (params.width >= 0.01f) {
            const float other = reader.read(frames, 1), sum = frame[0] + other,
                        side = (frame[0] - other) * params.width;
            frame = Float4{sum + side, sum - side} * 0.5f;
        }
        reader.advance();
    }

    const float gain = fade.next() * envelope;
    if (SwingFilters* const sections = std::get_if<SwingFilters>(&filters)) {
        Double2 pair = {saturate(frame[0]) * gain, saturate(frame[1]) * gain};
        for (SwingSection& section : *sections) pair = section.process(pair);
        frame = Float4{float(pair[0]), float(pair[1])};
    } else {
        frame *= gain;
        if (params.filterCutoff > 0.0f)
            for (DrumFilter& highpass : std::get<Highpasses>(filters)) frame = highpass.process(frame, true);
    }
    frame *= params.spike.next() * params.spike.compensation * params.level;
    left = frame[0];
    right = frame[1];
}

}  // namespace Zel::H3M
