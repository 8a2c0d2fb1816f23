#include "engine/effects/dynamics/NoiseGate.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/blocks/filters/FirstOrder.h"
#include "engine/blocks/maths/Decibels.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {

const kxParameterTypeFloat thresholdType{-120.0f, 0.0f, "%.1f", "dB"};
const kxParameterTypeExp attackType{0.01f, 1000.0f, "ms", "%.2f"};
const kxParameterTypeFloat holdType{0.0f, 1000.0f, "%.0f", "ms"};
const kxParameterTypeExp releaseType{1.0f, 3000.0f, "ms", "%.2f"};
const kxParameterTypeFloat depthType{0.0f, -120.0f, "%.0f", "dB"};

constexpr float openCutoff = 22000.0f;  // Hz

// Factor that falls by 20 dB in this time.
float fallFactor(float milliseconds, float sampleRate) {
    return std::pow(0.1f, 1.0f / (0.001f * milliseconds * sampleRate));
}

}  // namespace

const kxParameterInfo NoiseGate::parameters[] = {
    {Thresh, "Thresh", 0, 0.6f, "Threshold", &thresholdType},
    {Attack, "Attack", 0, 0.25f, "Attack", &attackType},
    {Hold, "Hold", 0, 0.25f, "Hold", &holdType},
    {Release, "Release", 0, 0.25f, "Release", &releaseType},
    {Depth, "Depth", 0, 1.0f, "Depth", &depthType},
    {DenoiseFilter, "DenoiseFilter", 0, 0.0f, "Denoise Filter", &SharedTypes::onOff},
    {DenoiseFilterThresh, "DenoiseFilterThresh", 0, 0.5f, "Denoise Threshold", &thresholdType},
};

NoiseGate::NoiseGate(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool NoiseGate::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    reapplyParameters();
    denoiser.prepare(sampleRate);
    seam.prepare(sampleRate);
    rest(0);
    return true;
}

void NoiseGate::rest(int32_t) {
    denoiser.rest();
    denoised = !denoises;  // its state is cleared before it plays again
    threshold = openThreshold;
    holdCounter = 0;
    gain = 1.0f;
    levels.clear();
    reduction.clear();
}

void NoiseGate::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Thresh:
            closedThreshold = decibelsToGain(thresholdType.toPlain(value));
            openThreshold = decibelsToGain(thresholdType.toPlain(value) - 6.0f);
            break;
        case Attack:
            attackStep = 1.0f / std::max(attackType.toPlain(value) * 0.001f * sampleRate, 1.0f);
            break;
        case Hold:
            holdLength = int32_t(holdType.toPlain(value) * 0.001f * sampleRate);
            break;
        case Release:
            releaseFactor = fallFactor(releaseType.toPlain(value), sampleRate);
            break;
        case Depth:
            floor = decibelsToGain(depthType.toPlain(value));
            break;
        case DenoiseFilter:
            seam.change(denoises, value > 0.5f);
            break;
        case DenoiseFilterThresh:
            denoiser.setThreshold(decibelsToGain(thresholdType.toPlain(value)));
            break;
    }
}

float NoiseGate::nextGain(float level) {
    if (level > threshold) holdCounter = holdLength;
    if (holdCounter < 0) {
        threshold = closedThreshold;
        gain *= releaseFactor;
    } else {
        threshold = openThreshold;
        gain += attackStep;
        --holdCounter;
    }
    return gain = std::clamp(gain, floor, 1.0f);
}

void NoiseGate::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (denoised != denoises) {
        denoised = denoises;
        denoiser.clear();
    }
    const float *inLeft = in[0] + offset, *inRight = in[1] + offset;
    float *outLeft = out[0] + offset, *outRight = out[1] + offset;
    levels.addInput(inLeft, inRight, frames);
    float lowest = 1.0f;
    for (int32_t i = 0; i < frames; ++i) {
        float l = inLeft[i], r = inRight[i];
        const float now = nextGain((std::fabs(l) + std::fabs(r)) * 0.5f);
        lowest = std::min(lowest, now);
        if (denoises) {
            denoiser.process(l, r, now);
        } else {
            l *= now;
            r *= now;
        }
        seam.apply(l, r);
        outLeft[i] = l;
        outRight[i] = r;
    }
    reduction.add(lowest);
    levels.addOutput(outLeft, outRight, frames);
}

const void* NoiseGate::getProperty(uint32_t property, int32_t* size) {
    return property == code("gmet") ? reduction.readDecibels(size) : levels.getProperty(property, size);
}

// The denoiser

void NoiseGate::Denoiser::prepare(float newSampleRate) {
    constexpr float times[bandCount][2] = {{0.1f, 20}, {0.25f, 30}, {0.5f, 50},
                                           {1, 70},    {2, 80},     {4, 120}};  // ms
    sampleRate = newSampleRate;
    for (size_t i = 0; i < bandCount; ++i) {
        bands[i].highpass.setHighpass(std::ldexp(8000.0f, -int(i)), 1.0f, 1.0f, sampleRate, true);
        bands[i].rise = fallFactor(times[i][0], sampleRate);
        bands[i].fall = fallFactor(times[i][1], sampleRate);
    }
    fastSmoothing = 1.0f - std::pow(0.98f, 44100.0f / sampleRate);
    slowSmoothing = 1.0f - std::pow(0.9995f, 44100.0f / sampleRate);
    clear();
}

void NoiseGate::Denoiser::clear() {
    for (NoiseGateBand& band : bands) {
        band.highpass.prepare(sampleRate);
        band.envelope = 0.0f;
    }
    low[0] = low[1] = 0.0f;
}

void NoiseGate::Denoiser::rest() {
    cutoff = targetCutoff = openCutoff;
    updatePole();
    smoothing = slowSmoothing;
    currentThreshold = threshold;
}

void NoiseGate::Denoiser::updatePole() {
    pole = firstOrderPole(2.0f * cutoff / sampleRate);
}

// Bright sound ends the search at once.
float NoiseGate::Denoiser::findCutoff(float x) {
    constexpr float cutoffs[bandCount] = {openCutoff, 10000, 5000, 2500, 1250, 625};
    for (size_t i = 0; i < bandCount; ++i) {
        NoiseGateBand& band = bands[i];
        const float level = std::fabs(band.highpass.process(x));
        band.envelope = level + (band.envelope - level) * (band.envelope < level ? band.rise : band.fall);
        if (band.envelope > currentThreshold) return cutoffs[i];
    }
    return 362.0f;
}

// Opens fast and closes slowly, and moves the threshold away from where it has just been crossed.
void NoiseGate::Denoiser::follow(float found) {
    if (found != targetCutoff) {
        const bool opens = found > targetCutoff;
        smoothing = opens ? fastSmoothing : slowSmoothing;
        currentThreshold = threshold * (opens ? 0.5f : 2.0f);
        targetCutoff = found;
    }
    const float before = std::exchange(cutoff, cutoff + (targetCutoff - cutoff) * smoothing);
    if (cutoff != before) updatePole();
}

void NoiseGate::Denoiser::process(float& left, float& right, float gain) {
    follow(findCutoff((left + right) * 0.5f));
    const float b = (1.0f - pole) * 0.5f;
    float* sides[] = {&left, &right};
    for (size_t i = 0; i < 2; ++i) {
        const float v = gain * *sides[i] + pole * low[i];
        *sides[i] = b * (low[i] + v);
        low[i] = v;
    }
}

}  // namespace Zel::H3M
