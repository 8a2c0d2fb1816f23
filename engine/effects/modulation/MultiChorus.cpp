/*
 * Splits each channel into lows and highs, runs the highs through delay taps swept by one LFO at
 * several phases, and adds the lows back at full level whatever the mix. setParameter sets targets
 * and raises isSmoothing; render glides the gains, width and fade per sample. Every controlPeriod
 * samples a tick calls moveControls, which moves depth, delay, low cut and sweep, and then aims
 * the taps, so each tap ramps until the next tick. With six triangle voices the two rings change
 * roles: they no longer hold left and right but a first chorus and a second one fed by it.
 */
#include "engine/effects/modulation/MultiChorus.h"

#include <algorithm>
#include <cmath>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
// In samples. The sweep increment, the coefficient in moveControls and the tap ramps all scale
// with it.
constexpr int32_t controlPeriod = 32;

const kxParameterTypeString voicesType{"3|4|6"};
const kxParameterTypeString waveType{"Triangle|Sine"};
}  // namespace

const kxParameterInfo MultiChorus::parameters[] = {
    {Rate, "Rate", 0, 0.5f, "Rate", &SharedTypes::lfoRate},
    {Depth, "Depth", 0, 0.5f, "Depth", &SharedTypes::chorusDelay},
    {PreDelay, "PreDelay", 0, 0.5f, "Delay", &SharedTypes::chorusDelay},
    {Width, "Width", 0, 1.0f, "Width", &SharedTypes::percent},
    {LowCut, "LowCut", 0, 0.0f, "Low Cut", &SharedTypes::lowFrequencyTable},
    {Mode, "Mode", 0, 0.5f, "Voices", &voicesType},
    {LfoWave, "LfoWave", 0, 1.0f, "LFO Wave", &waveType},
    {Mix, "Mix", 0, 0.5f, "Mix", &SharedTypes::percent},
};

MultiChorus::MultiChorus(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool MultiChorus::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    reapplyParameters();
    for (DelayRing& ring : rings) ring.prepare(int32_t(0.055f * sampleRate) + 1);
    for (RampedTap& tap : taps) tap.reset(100);
    tick.start(controlPeriod);
    sweep.reset();
    for (int side = 0; side < 2; ++side) {
        lowCut[side].clear();
        brightened[side] = 0.0f;
    }
    // rest snaps every smoother to its target and clears isSmoothing, so the fade from silence and
    // the flag have to be set after it.
    rest(0);
    fadeIn.startFrom(0.0f);
    isSmoothing = true;
    seam.prepare(sampleRate);
    return true;
}

void MultiChorus::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Rate:
            // A cycle spans 2, from -1 to 1. At 1 Hz and 48 kHz this is 64 / 48000 per tick, and
            // 1500 ticks a second add up to 2.
            increment = SharedTypes::lfoRate.toPlain(value) * 2.0f * controlPeriod / sampleRate;
            return;
        case Depth:
            depth.set(SharedTypes::chorusDelay.toPlain(value) * 0.001f * sampleRate);
            break;
        case PreDelay:
            // aimTaps subtracts 1 from each delay, so the floor of 1.01 keeps the position just
            // above zero.
            delay.set(std::max(SharedTypes::chorusDelay.toPlain(value) * 0.001f * sampleRate, 1.01f));
            break;
        case Width:
            narrowing.set(0.5f - 0.5f * value);
            // The wet gain depends on the width too.
            updateMix();
            break;
        case LowCut:
            lowCutCoefficient.set(onePoleCoefficient(
                (value < 0.01f ? 5.0f : 2.0f * SharedTypes::lowFrequencyTable.toPlain(value)) / sampleRate));
            break;
        case Mode:
        case LfoWave:
            updateVoices();
            break;
        case Mix:
            updateMix();
            break;
        default:
            return;
    }
    isSmoothing = true;
}

void MultiChorus::updateVoices() {
    constexpr int32_t voiceCounts[] = {3, 4, 6};
    constexpr float sineOffsets[] = {1.0f / 3.0f, 0.4f, 2.0f / 7.0f}, triangleOffsets[] = {0.5f, 1.0f, 1.0f};
    const int32_t mode = voicesType.toStep(getParameter(Mode));
    const bool wantsSine = waveType.toStep(getParameter(LfoWave)) != 0;
    const bool wasCascade = isCascade();
    // The comparison needs the old voices and isSine, so it comes before they are overwritten. The
    // wet gain then climbs again from zero to its present target.
    if (voiceCounts[mode] != voices || wantsSine != isSine) {
        wet.startFrom(0.0f);
        seam.cut();
    }
    voices = voiceCounts[mode];
    isSine = wantsSine;
    if (isCascade() != wasCascade) {  // the lines hold something else from now on
        for (DelayRing& ring : rings) ring.clear();
        fadeIn.startFrom(0.0f);
    }
    voiceOffset = isSine ? sineOffsets[mode] : triangleOffsets[mode];
    // With three voices the second one is read on both sides, at half gain on each.
    innerGain = voices == 3 ? 0.5f : 1.0f;
}

void MultiChorus::updateMix() {
    const float mix = getParameter(Mix);
    // Lifts the middle of the crossfade: at mix 0.5 the boost is 0.2071, so both factors are
    // 0.7071 instead of 0.5. At 0 and 1 it vanishes.
    const float boost = 0.8284f * (mix - mix * mix);
    dry.set(1.0f - mix + boost);
    wet.set((mix + boost) * 0.33f * (1.0f - 0.293f * getParameter(Width)));
}

void MultiChorus::moveControls() {
    // One step here stands for controlPeriod samples. The sweep and the smoothers move before
    // aimTaps reads them.
    const float coefficient = controlPeriod * smoothingCoefficient;
    lowCutCoefficient.approach(coefficient);
    delay.approach(coefficient);
    depth.approach(coefficient);
    sweep.advance(increment);
    aimTaps();
}

void MultiChorus::aimTaps() {
    const auto shape = [&](float offset) {
        const float triangle = std::fabs(sweep.shifted(offset));
        return isSine ? smoothTriangle(triangle) : triangle;
    };
    // Each runs from 0 to 1. A tap given 1 - shape moves against the one given shape, which drives
    // left and right apart.
    const float first = shape(0.0f), second = shape(voiceOffset), third = shape(2.0f * voiceOffset);
    const float range = depth.get(), base = delay.get(), fiveMs = 0.005f * sampleRate;
    const auto aim = [&](int tap, int ring, float samples) {  // 1 is the newest sample
        taps[tap].aim(rings[ring], samples - 1.0f, controlPeriod);
    };

    if (isCascade()) {
        aim(4, 0, 0.5f * range * third + fiveMs);
        aim(5, 0, 0.5f * range * (1.0f - third) + fiveMs);
        aim(0, 1, range * first + base);
        aim(1, 1, range * (1.0f - first) + base + fiveMs);
        // The extra sample is needed because the base is halved: at its floor of 1.01, 0.505 alone
        // would fall below the newest sample.
        aim(2, 1, range * second + 0.5f * base + 1.0f);
        aim(3, 1, range * (1.0f - second) + 0.5f * base + fiveMs);
        return;
    }
    const bool three = voices == 3, four = voices == 4, six = voices == 6;
    const float outerRange = four && isSine ? 0.8695652f * range : range;
    aim(0, 0, outerRange * first + base);
    aim(1, 1, outerRange * (three ? third : 1.0f - first) + base);
    const float innerRange = six ? 0.8260869f * range : range;
    const float innerBase = four && !isSine ? 0.5f * base + fiveMs : base;
    aim(2, 0, innerRange * second + innerBase);
    aim(3, 1, innerRange * (three ? second : 1.0f - second) + innerBase);
    if (six) {
        aim(4, 0, 0.7391304f * range * third + base);
        aim(5, 1, 0.7391304f * range * (1.0f - third) + base);
    }
}

MultiChorus::Pair MultiChorus::nextWet(float left, float right) {
    if (isCascade()) {
        rings[0].push(0.5f * (left + right));
        // The first ring is pushed before its taps are read for the same sample. fadeIn also
        // scales what they return, since that ring is empty after a change to the cascade.
        rings[1].push(0.3535f *
                      (left + right + fadeIn.get() * (taps[4].next(rings[0]) + taps[5].next(rings[0]))));
        const float leftSum = taps[0].next(rings[1]) + taps[2].next(rings[1]);
        return {leftSum, taps[1].next(rings[1]) + taps[3].next(rings[1])};
    }
    rings[0].push(left);
    rings[1].push(right);
    Pair sum = {taps[0].next(rings[0]) + innerGain * taps[2].next(rings[0]),
                taps[1].next(rings[1]) + innerGain * taps[3].next(rings[1])};
    if (voices == 6) {
        sum.left += taps[4].next(rings[0]);
        sum.right += taps[5].next(rings[1]);
    }
    return sum;
}

void MultiChorus::rest(int32_t frames) {
    // Moves the sweep as far as rendering these frames would have.
    sweep.skip(double(frames) / controlPeriod * increment);
    snapSmoothers(fadeIn, depth, delay, lowCutCoefficient, narrowing, dry, wet);
    isSmoothing = false;
}

void MultiChorus::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    // Once this returns false the call is skipped until a setting or prepare raises the flag
    // again.
    if (isSmoothing) isSmoothing = beginChanges(smoothingCoefficient, fadeIn, narrowing, dry, wet);

    for (int32_t i = offset; i < offset + frames; ++i) {
        if (tick.next()) moveControls();
        const float left = in[0][i], right = in[1][i], fade = fadeIn.next();
        // The tiny offset keeps the filter state from decaying into denormal numbers, which are
        // slow to compute. process also updates low, which is read further down.
        const float highLeft = lowCut[0].process(left + 1e-8f, lowCutCoefficient.get(), 2.0f);
        const float highRight = lowCut[1].process(right + 1e-8f, lowCutCoefficient.get(), 2.0f);
        const Pair sum = nextWet(highLeft * fade, highRight * fade);
        // A coefficient above 1 overshoots: the state becomes 1.45 * input - 0.45 * state. Steady
        // input passes at gain 1, while the highest frequency gains 1.45 / 0.55, about 2.6.
        brightened[0] += 1.45f * (sum.left + 1e-8f - brightened[0]);
        brightened[1] += 1.45f * (sum.right + 1e-8f - brightened[1]);

        // At 0.5 both sides become their average; at 0 they stay as they are.
        const float towardsMiddle = (brightened[0] - brightened[1]) * narrowing.next();
        const float dryNow = dry.next(), wetNow = wet.next();
        const float lowLeft = lowCut[0].low, lowRight = lowCut[1].low;  // passes as it is
        float wetLeft = (brightened[0] - towardsMiddle) * wetNow;
        float wetRight = (brightened[1] + towardsMiddle) * wetNow;
        seam.apply(wetLeft, wetRight);
        out[0][i] = wetLeft + (left - lowLeft) * dryNow + lowLeft;
        out[1][i] = wetRight + (right - lowRight) * dryNow + lowRight;
    }
}

}  // namespace Zel::H3M
