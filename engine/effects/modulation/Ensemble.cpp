#include "engine/effects/modulation/Ensemble.h"

#include <cmath>
#include <numbers>

#include "engine/effects/common/MixLaw.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
constexpr int32_t controlPeriod = 64;

struct Voice {
    float offset;       // to the sweep; 2 is a cycle
    float shimmerRate;  // shimmers in a cycle, doubled
    float depthOffset;
    float delayFactor;
};
constexpr Voice voices[] = {{0.0f, 5, 0.45f, 1.0f}, {0.64f, 6, 0.4f, 0.9f}, {1.27f, 7, 0.35f, 1.1f}};
}  // namespace

const kxParameterInfo Ensemble::parameters[] = {
    {Rate, "Rate", 0, 0.5f, "Rate", &SharedTypes::lfoRate},
    {Depth, "Depth", 0, 0.5f, "Depth", &SharedTypes::chorusDelay},
    {Delay, "Delay", 0, 0.0f, "Delay", &SharedTypes::chorusDelay},
    {Shimmer, "Shimmer", 0, 0.5f, "Shimmer", &SharedTypes::percent},
    {Width, "Width", 0, 1.0f, "Width", &SharedTypes::percent},
    {Mix, "Mix", 0, 0.75f, "Mix", &SharedTypes::percent},
};

Ensemble::Ensemble(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool Ensemble::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    reapplyParameters();
    ring.prepare(int32_t(0.05f * sampleRate));
    for (RampedTap& tap : taps) tap.reset(100);
    tick.start(controlPeriod);
    sweep.reset();
    rest(0);
    ringInput.startFrom(0.0f);  // the wet sound fades in
    isSmoothing = true;
    return true;
}

void Ensemble::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Rate:
            increment = SharedTypes::lfoRate.toPlain(value) * 2.0f * controlPeriod / sampleRate;
            return;
        case Depth:
            depth.set(SharedTypes::chorusDelay.toPlain(value) * 0.001f * sampleRate);
            break;
        case Delay:
            delay.set(SharedTypes::chorusDelay.toPlain(value) * 0.001f * sampleRate + 0.001f);
            break;
        case Shimmer:
            shimmer.set(0.1f * value);
            break;
        case Width:
            width.set(1.5f * value);
            break;
        case Mix:
            dry.set(dryGain(value));
            ringInput.set(0.15f * wetGain(value));
            break;
        default:
            return;
    }
    isSmoothing = true;
}

void Ensemble::aimTaps() {
    const float coefficient = 10.0f * smoothingCoefficient;
    depth.approach(coefficient);
    delay.approach(coefficient);
    shimmer.approach(coefficient);
    sweep.advance(increment);
    for (int i = 0; i < 3; ++i) {
        const Voice& voice = voices[i];
        const float phase = sweep.shifted(voice.offset);
        const float drift = (1.0f - std::fabs(phase)) * phase;  // nearly a sine
        const float glitter = std::sin(std::numbers::pi_v<float> * voice.shimmerRate * phase) + 1.0f;
        const float samples = (glitter * shimmer.get() + drift + voice.depthOffset) * depth.get() +
                              voice.delayFactor * delay.get();
        taps[i].aim(ring, samples + 1.0f, controlPeriod);
    }
}

void Ensemble::rest(int32_t) {
    snapSmoothers(depth, delay, shimmer, width, dry, ringInput);
    isSmoothing = false;
}

void Ensemble::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (isSmoothing) isSmoothing = beginChanges(smoothingCoefficient, width, dry, ringInput);

    for (int32_t i = offset; i < offset + frames; ++i) {
        if (tick.next()) aimTaps();
        const float left = in[0][i], right = in[1][i], dryNow = dry.next();
        float wet[3];
        for (int tap = 0; tap < 3; ++tap) wet[tap] = 0.5f * taps[tap].next(ring, 0.0f);
        const float common = wet[0] + wet[1] + wet[2];
        const float side = (wet[0] - wet[1]) * width.next();
        ring.push((left + right) * ringInput.next() + 1e-8f + 0.2f * common);
        out[0][i] = left * dryNow + common + side;
        out[1][i] = right * dryNow + common - side;
    }
}

}  // namespace Zel::H3M
