/*
 * Multiplies each stereo sample by three gains: two from the LFOs fast and slow, and one from
 * random dropouts. setParameter turns knob values into rates, ranges and smoother targets; render
 * advances the LFOs, the depth variation and the dropouts once per sample before it computes the
 * gain. Both channels share depth, balance and dropout mix, but have their own LFO levels and
 * dropout gains. prepare must run first, as it sets the per-sample coefficients and the counters.
 */
#include "engine/effects/character/VolumeMods.h"

#include <algorithm>
#include <cmath>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeFloat fastRateType{4, 30, "%.2f", "Hz"};
const kxParameterTypeStyleMix balanceType{"F", "S"};
}  // namespace

// The rows follow the enum, so VolDepthOffset stays last, behind the publicCount others. Its
// default of 1 leaves VolDepth unscaled.
const kxParameterInfo VolumeMods::parameters[] = {
    {VolDepth, "VolDepth", 0, 0.0f, "Volume Depth", &SharedTypes::percent},
    {VolVary, "VolVary", 0, 0.7f, "Volume Vary", &SharedTypes::percent},
    {VolFastRate, "VolFastRate", 0, 0.2307f, "Volume Fast Rate", &fastRateType},
    {VolSlowRate, "VolSlowRate", 0, 0.2307f, "Volume Slow Rate", &SharedTypes::wobbleRate},
    {VolBalance, "VolBalance", 0, 0.5f, "Volume Fast/Slow", &balanceType},
    {VolFastDrift, "VolFastDrift", 0, 0.0f, "Volume Fast Drift", &SharedTypes::percent},
    {VolSlowDrift, "VolSlowDrift", 0, 0.8f, "Volume Slow Drift", &SharedTypes::percent},
    {VolStereo, "VolStereo", 0, 0.0f, "Volume Stereo", &SharedTypes::percent},
    {VolDropOuts, "VolDropOuts", 0, 0.0f, "Volume Dropouts", &SharedTypes::percent},
    {VolDepthOffset, "VolDepthOffset", 0, 1.0f, "Volume Depth Offset", &SharedTypes::percent},
};

VolumeMods::VolumeMods(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, publicCount, parameterCount);
}

bool VolumeMods::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    smoothing = onePoleCoefficient(10.0f / sampleRate);
    dropoutCoefficient = onePoleCoefficient(20.0f / sampleRate);
    // Comes before settle, which snaps the smoothers to the targets set here.
    reapplyParameters();
    fast.reset(0.75f);  // both start loud
    slow.reset(0.75f);
    varied = 1.0f;
    variedStep = 0.0f;
    // At 1, both counters run out on the first sample, which then draws new values.
    variedCountdown = gapSamples = 1;
    dropoutSamples[0] = dropoutSamples[1] = 0;
    dropoutGains[0] = dropoutGains[1] = 1.0f;
    settle();
    return true;
}

void VolumeMods::settle() {
    fast.settle();
    slow.settle();
    snapSmoothers(balance, depth, dropoutMix);
}

void VolumeMods::setParameter(int32_t index, float value) {
    // Comes first because updateDropouts and dropOut read the values back with getParameter.
    H3Effect::setParameter(index, value);
    switch (index) {
        case VolDepth:
        case VolDepthOffset:
        case VolDropOuts:
            updateDropouts();
            return;
        case VolVary:
            // The factor keeps the varied depth from falling below 0.2 of the full one.
            vary = 0.8f * value;
            return;
        case VolFastRate:
            fast.setRate(fastRateType.toPlain(value));
            return;
        case VolSlowRate:
            slow.setRate(SharedTypes::wobbleRate.toPlain(value));
            return;
        case VolBalance:
            balance.set(value);
            return;
        case VolFastDrift:
            fast.setDrift(1.6f * value);
            return;
        case VolSlowDrift:
            slow.setDrift(1.6f * value);
            return;
        case VolStereo:
            fast.setStereo(0.5f * value);
            slow.setStereo(0.5f * value);
            return;
        default:
            return;
    }
}

// Dropouts get rarer and shorter at small depths.
void VolumeMods::updateDropouts() {
    const float setDepth = getParameter(VolDepth) * getParameter(VolDepthOffset);
    // The power of 1.5 here and the square in render make the depth cubic: a setDepth of 0.25
    // gives 0.125 here and about 0.0156 there.
    const float amount = setDepth * std::sqrt(setDepth);
    depth.set(amount);
    const float x = getParameter(VolDropOuts) * std::min(2.5f * amount, 1.0f);
    // With x at 1, dropouts last 5 to 105 ms and gaps 50 to 250 ms. With x at 0, a dropout is one
    // microsecond, which draw rounds down to no samples at usual rates.
    dropout = {0.005f * x + 1e-6f, 0.1f * x};
    gap = {0.55f - 0.5f * x, 1.5f - 1.3f * x};
    // Full from an amount of 0.05 up. Below that it fades, so dropouts vanish smoothly as the
    // depth goes to 0.
    dropoutMix.set(std::min(20.0f * amount, 1.0f));
}

int32_t VolumeMods::SecondsRange::draw(float sampleRate) const {
    return int32_t((whiteNoiseUnipolar() * span + shortest) * sampleRate);
}

void VolumeMods::varyDepth() {
    if (--variedCountdown <= 0) {
        const float target = 1.0f - whiteNoiseUnipolar() * vary;
        variedCountdown = int32_t((0.8f * whiteNoiseUnipolar() + 0.4f) * sampleRate);
        // A straight line from the present value, 0.4 to 1.2 seconds long, so a new target causes
        // no jump. This call already adds the first step.
        variedStep = (target - varied) / float(variedCountdown);
    }
    varied += variedStep;
}

void VolumeMods::dropOut() {
    // The order of the tests matters: the gap counts down only while neither side is in a dropout,
    // so it begins after the longer of the two.
    if (dropoutSamples[0] == 0 && dropoutSamples[1] == 0 && --gapSamples <= 0) {
        dropoutSamples[0] = dropoutSamples[1] = dropout.draw(sampleRate);
        if (getParameter(VolStereo) > 0.5f) dropoutSamples[1] = dropout.draw(sampleRate);
        gapSamples = gap.draw(sampleRate);
    }
    for (int i = 0; i < 2; ++i) {
        if (dropoutSamples[i] > 0) --dropoutSamples[i];
        // Glides towards 0 and back to 1 instead of switching, which would click. A very short
        // dropout turns back before it gets near 0.
        dropoutGains[i] += ((dropoutSamples[i] > 0 ? 0.0f : 1.0f) - dropoutGains[i]) * dropoutCoefficient;
    }
}

void VolumeMods::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    beginSmoothers(smoothingCoefficient, depth, dropoutMix);

    for (int32_t i = offset; i < offset + frames; ++i) {
        fast.wander(sampleRate);
        slow.wander(sampleRate);
        varyDepth();
        dropOut();
        fast.next(inverseSampleRate, smoothing);
        slow.next(inverseSampleRate, smoothing);

        const float balanceNow = balance.approach(smoothing), depthNow = depth.next();
        const float amount = depthNow * depthNow * varied;
        const float fastAmount = fastShare(balanceNow) * amount, slowAmount = slowShare(balanceNow) * amount;
        const float mixNow = dropoutMix.next();
        // Each factor blends between 1 and its level: a level of 0.2 at an amount of 0.5 gives
        // 0.6.
        const auto gain = [&](float fastLevel, float slowLevel, float dropoutGain) {
            return (mixNow * dropoutGain + 1.0f - mixNow) * (fastLevel * fastAmount + 1.0f - fastAmount) *
                   (slowLevel * slowAmount + 1.0f - slowAmount);
        };
        out[0][i] = in[0][i] * gain(fast.left(), slow.left(), dropoutGains[0]);
        out[1][i] = in[1][i] * gain(fast.right(), slow.right(), dropoutGains[1]);
    }
}

}  // namespace Zel::H3M
