#include "engine/effects/character/DoubleVibrato.h"

#include <algorithm>
#include <cmath>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
constexpr float longestDelay = 0.02f;  // seconds, of each LFO

const kxParameterTypeFloat fastRateType{0.5f, 20, "%.2f", "Hz"};
const kxParameterTypeString crossType{"Mult|Diff"};
const kxParameterTypeStyleMix balanceType{"F", "S"};
}  // namespace

const kxParameterInfo DoubleVibrato::parameters[] = {
    {VibDepth, "VibDepth", 0, 0.0f, "Pitch Depth", &SharedTypes::percent},
    {VibVary, "VibVary", 0, 0.0f, "Pitch Vary", &SharedTypes::percent},
    {VibFlutterRate, "VibFlutterRate", 0, 0.35f, "Pitch Fast Rate", &fastRateType},
    {VibDrift, "VibDrift", 0, 0.3f, "Pitch Drift", &SharedTypes::percent},
    {VibStereo, "VibStereo", 0, 0.0f, "Pitch Stereo", &SharedTypes::percent},
    {VibWowRate, "VibWowRate", 0, 0.5f, "Pitch Slow Rate", &SharedTypes::wobbleRate},
    {VibXMod, "VibXMod", 0, 0.0f, "Pitch X-Mod", &SharedTypes::percent},
    {VibXModType, "VibXModType", 0, 0.0f, "Pitch X-Mod Type", &crossType},
    {VibMix, "VibMix", 0, 1.0f, "Pitch Mix", &SharedTypes::percent},
    {VibWowFluttBal, "VibWowFluttBal", 0, 0.0f, "Pitch Fast/Slow", &balanceType},
    {VibDepthOffset, "VibDepthOffset", 0, 1.0f, "Pitch Depth Offset", &SharedTypes::percent},
};

DoubleVibrato::DoubleVibrato(kxDSP_Parent* owner, H3ProcessContext* context)
    : H3Effect(owner, context), compressor(owner, context) {
    registerParameters(parameters, publicCount, parameterCount);
}

bool DoubleVibrato::setProperty(uint32_t property, const void* data, int32_t size) {
    if (property != code("exfr")) return H3Effect::setProperty(property, data, size);
    hasExternalRange = true;
    return true;
}

bool DoubleVibrato::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    compressor.prepare(newContext);
    compressor.setParameter(Compressor::Attack, 0.0f);
    compressor.setParameter(Compressor::Threshold, 0.7f);
    compressor.setParameter(Compressor::Knee, 0.5f);
    compressor.setParameter(Compressor::Output, 0.6f);

    for (DelayRing& line : lines) line.prepare(int32_t(2.1f * longestDelay * sampleRate) + 2);
    lfoSmoothing = 1.0f - std::pow(0.999f, 48000.0f / sampleRate);
    dcCoefficient = onePoleCoefficient(50.0f / sampleRate);
    productDc[0] = productDc[1] = 0.0f;
    reapplyParameters();
    fast.reset(0.0f);
    slow.reset(0.0f);
    varied.snapTo(1.0f);
    settle();
    seam.prepare(sampleRate);
    return true;
}

void DoubleVibrato::settle() {
    fast.settle();
    slow.settle();
    depth.snapTo(depthTarget);
    snapSmoothers(balance, mix, vibratoGain, productGain, bypass);
}

void DoubleVibrato::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case VibDepth:
        case VibDepthOffset: {
            const float amount = getParameter(VibDepth) * getParameter(VibDepthOffset);
            depthTarget = amount * std::sqrt(amount);
            bypass.set(std::max(1.0f - 20.0f * amount, 0.0f));
            return;
        }
        case VibVary:
            vary = 0.8f * value;
            return;
        case VibFlutterRate:
            fast.setRate(hasExternalRange ? 20.0f * value * value + 0.2f : fastRateType.toPlain(value));
            return;
        case VibDrift:
            fast.setDrift(4.0f * value);
            slow.setDrift(4.0f * value);
            return;
        case VibStereo:
            fast.setStereo(0.5f * value * value);
            slow.setStereo(0.5f * value * value);
            return;
        case VibWowRate:
            slow.setRate(SharedTypes::wobbleRate.toPlain(value));
            return;
        case VibXMod: {
            const float rest = 2.0f - 2.0f * value;
            vibratoGain.set(value <= 0.5f ? 1.0f : rest * rest);
            productGain.set(value <= 0.5f ? 4.0f * value * value : 1.0f);
            return;
        }
        case VibXModType:
            seam.change(isProduct, value <= 0.5f);
            return;
        case VibMix:
            mix.set(value);
            return;
        case VibWowFluttBal:
            balance.set(value);
            return;
        default:
            return;
    }
}

// Fast movements bend the pitch more, so they get smaller.
inline void DoubleVibrato::updateDelays(float depthNow) {
    const float balanceNow = balance.approach(lfoSmoothing);
    const float longest = longestDelay * 0.999f * sampleRate * depthNow * depthNow;
    fastDelay = longest * fastShare(balanceNow) * std::min(6.0f / fast.getRate(), 1.0f);
    slowDelay = longest * slowShare(balanceNow) * std::min(6.0f / slow.getRate(), 1.0f);
}

void DoubleVibrato::wander() {
    fast.wander(sampleRate);
    slow.wander(sampleRate);
    if (varied.isDue()) {
        const float target = 1.0f - whiteNoiseUnipolar() * 0.99f * vary;
        varied.aim(target, int32_t((0.8f * whiteNoiseUnipolar() + 0.4f) * sampleRate));
    }
    if (depth.isDue()) depth.aim(depthTarget, int32_t(0.1f * sampleRate));
}

// Adds the difference to the input, or the product with it, which is ring modulation.
void DoubleVibrato::crossModulate(const float* dry, const float* wet, float* added) {
    const float gain = productGain.next();
    if (isProduct && gain == 0.0f) {
        added[0] = added[1] = 0.0f;
        return;
    }
    for (int i = 0; i < 2; ++i) {
        added[i] = wet[i] - dry[i];
        if (!isProduct) continue;
        const float product = wet[i] * dry[i];
        productDc[i] += dcCoefficient * (product - productDc[i]);
        added[i] = (product - productDc[i]) * 12.0f * gain;
    }
    if (isProduct) compressor.processStereoSample(added[0], added[1]);
}

void DoubleVibrato::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    beginSmoothers(smoothingCoefficient, mix, vibratoGain, productGain, bypass);

    for (int32_t i = offset; i < offset + frames; ++i) {
        const float dry[2] = {in[0][i], in[1][i]};
        wander();
        fast.next(inverseSampleRate, lfoSmoothing);
        slow.next(inverseSampleRate, lfoSmoothing);
        updateDelays(varied.next() * depth.next());

        for (int channel = 0; channel < 2; ++channel) lines[channel].push(dry[channel]);
        const float wet[2] = {lines[0].read(fast.left() * fastDelay + slow.left() * slowDelay),
                              lines[1].read(fast.right() * fastDelay + slow.right() * slowDelay)};
        float added[2];
        crossModulate(dry, wet, added);
        seam.apply(added[0], added[1]);
        const float gain = vibratoGain.next(), amount = mix.next() * (1.0f - bypass.next());
        for (int channel = 0; channel < 2; ++channel)
            out[channel][i] = dry[channel] + (wet[channel] * gain + added[channel] - dry[channel]) * amount;
    }
}

inline void DoubleVibrato::playSample(float& left, float& right, bool withSlow) {
    bypass.begin(smoothingCoefficient);
    const float dry = bypass.next();
    if (depth.isDue()) depth.aim(depthTarget, int32_t(0.3f * sampleRate));
    fast.next(inverseSampleRate, lfoSmoothing);
    if (withSlow) slow.next(inverseSampleRate, lfoSmoothing);
    updateDelays(depth.next());

    const float delay = fast.left() * fastDelay + (withSlow ? slow.left() * slowDelay : 0.0f);
    lines[0].push(left);
    lines[1].push(right);
    const float wetLeft = lines[0].read(delay), wetRight = lines[1].read(delay);
    left = wetLeft + dry * (left - wetLeft);
    right = wetRight + dry * (right - wetRight);
}

void DoubleVibrato::processStereoSample(float& left, float& right) {
    playSample(left, right, true);
}

void DoubleVibrato::processStereoSampleOneLfo(float& left, float& right) {
    playSample(left, right, false);
}

}  // namespace Zel::H3M
