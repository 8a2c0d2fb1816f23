/*
 * Runs one channel through a series of allpass stages that all live in a single ring buffer.
 * prepare comes first, because it sizes the buffer and sets the rate from which filters and delay
 * times are worked out. process then takes a sample at a time and returns the end of the chain and
 * a crossfade between two neighbouring stages.
 */
#include "engine/blocks/reverb/AllpassChain.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace Zel::H3M {

namespace {
constexpr float openFrequency = 20000.0f;  // the low-pass starts to let everything pass
}

void AllpassChain::prepare(float newSampleRate) {
    sampleRate = newSampleRate;
    // The added one lets mask, the longest delay allowed, still cover two seconds: at 44100 Hz,
    // 88201 rounds up to 131072.
    const auto size = int32_t(std::bit_ceil(uint32_t(2.0f * sampleRate) + 1u));
    buffer.setSize(size, 0, true);
    mask = size - 1;
    position = 0;
    highPass.setFirstOrderHighpass(highPassFrequency, sampleRate, true);
    designLowpass(true);
}

void AllpassChain::setCoefficientRange(float first, float last) {
    for (int32_t k = 0; k < stages; ++k) coefficients[k] = first + (last - first) * 0.1f * float(k);
}

void AllpassChain::setHighpassFrequency(float frequency) {
    highPassFrequency = frequency;
    highPass.setFirstOrderHighpass(frequency, sampleRate, false);
}

void AllpassChain::setLowpassFrequency(float frequency) {
    lowPassFrequency = frequency;
    designLowpass(false);
}

void AllpassChain::designLowpass(bool reset) {
    lowPass.setFirstOrderLowpass(std::min(lowPassFrequency, openFrequency), sampleRate, reset);
    if (lowPassFrequency > openFrequency) {
        // For 25000 Hz the filter is designed at 20000 Hz and blended half way to flat.
        lowPass.blendToFlat(std::min((lowPassFrequency - openFrequency) / 10000.0f, 1.0f));
    }
}

void AllpassChain::setDelayTimes(float seconds, float spread) {
    // Stage k ends at spread to the power of (9 - k) / 13 of the whole time; with 0.5 the first
    // ends at about 0.62.
    const float ratio = std::pow(spread, 1.0f / 13.0f);
    float samples = seconds * sampleRate;
    for (int32_t k = stages - 1; k >= 0; --k) {
        delays[k] = std::clamp(int32_t(samples), 1, mask);
        samples *= ratio;
    }
}

void AllpassChain::setTapPosition(float p) {
    // Stops at 8 because process also reads the stage after the tap, and the last index is 9.
    p = std::clamp(p, 0.0f, 8.0f);
    tap = int32_t(p);
    tapFraction = p - float(tap);
}

AllpassChain::Outputs AllpassChain::process(float x) {
    // Each stage writes where the one before it has just read.
    std::array<float, stages> outputs;
    float* samples = buffer.get();
    int32_t write = position;
    float y = x;
    for (int32_t k = 0; k < stages; ++k) {
        const int32_t read = (position + delays[k]) & mask;
        const float in = y;
        y = samples[read] - coefficients[k] * in;
        samples[write] = coefficients[k] * y + in;
        write = read;
        // Filtered after the write, so the filters stay outside the first stage's own feedback.
        if (k == 0) y = highPass.processFirstOrder(lowPass.processFirstOrder(y));
        outputs[k] = y;
    }
    position = (position - 1) & mask;

    // Just below 6 and at 6 the tap gives minus the output of stage 6 alike, so it moves without a
    // jump.
    const float sign = tap % 2 == 0 ? -1.0f : 1.0f;  // neighbours are out of phase
    return {y, sign * ((1.0f - tapFraction) * outputs[tap] - tapFraction * outputs[tap + 1])};
}

float AllpassChain::getMagnitude(float cyclesPerSample) const {
    return lowPass.getMagnitude(cyclesPerSample) * highPass.getMagnitude(cyclesPerSample);
}

}  // namespace Zel::H3M
