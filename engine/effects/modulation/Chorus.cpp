#include "engine/effects/modulation/Chorus.h"

#include <cmath>

#include "engine/effects/common/MixLaw.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeString waveType{"Tri|Sine"};
}  // namespace

const kxParameterInfo Chorus::parameters[] = {
    {Rate, "Rate", 0, 0.5f, "Rate", &SharedTypes::lfoRate},
    {Depth, "Depth", 0, 0.25f, "Depth", &SharedTypes::chorusDelay},
    {PreDelay, "PreDelay", 0, 0.5f, "Pre-Delay", &SharedTypes::chorusDelay},
    {Feedback, "Feedback", 0, 0.0f, "Feedback", &SharedTypes::percent},
    {LfoWave, "LfoWave", 0, 1.0f, "LFO Wave", &waveType},
    {LfoPhase, "LfoPhase", 0, 0.75f, "Offset", &SharedTypes::angle},
    {Mix, "Mix", 0, 0.5f, "Mix", &SharedTypes::percent},
};

Chorus::Chorus(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool Chorus::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    reapplyParameters();
    ring.prepare(int32_t(0.05f * sampleRate));
    rest(0);
    ringInput.startFrom(0.0f);  // the wet sound fades in
    feedback.startFrom(0.0f);
    sweep.reset();
    brightened[0] = brightened[1] = 0.0f;
    isSmoothing = true;
    return true;
}

void Chorus::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Rate:
            increment = SharedTypes::lfoRate.toPlain(value) * 2.0f / sampleRate;
            return;
        case Depth:
            depth.set(SharedTypes::chorusDelay.toPlain(value) * 0.001f * sampleRate);
            break;
        case PreDelay:
            preDelay.set(SharedTypes::chorusDelay.toPlain(value) * 0.001f * sampleRate);
            break;
        case Feedback:
            updateFeedback();
            break;
        case LfoWave:
            roundness.set(waveType.toStep(value) != 0 ? 1.0f : 0.0f);
            break;
        case LfoPhase:
            stereoOffset.set(2.0f * value - 1.0f);
            break;
        case Mix:
            dry.set(dryGain(value));
            ringInput.set(0.25f * wetGain(value));  // the sum of both sides, read twice
            updateFeedback();
            break;
        default:
            return;
    }
    isSmoothing = true;
}

void Chorus::updateFeedback() {
    feedback.set(getParameter(Mix) < 0.01f ? 0.0f : 0.245f * getParameter(Feedback));
}

bool Chorus::beginBlock() {
    const bool gainsMove =
        beginChanges(smoothingCoefficient, dry, ringInput, feedback, stereoOffset, roundness);
    const bool depthMoves = depth.beginDelay(smoothingCoefficient, 0.5f);  // slowly: they bend the pitch
    const bool preDelayMoves = preDelay.beginDelay(smoothingCoefficient, 0.25f);
    return gainsMove || depthMoves || preDelayMoves;
}

void Chorus::rest(int32_t) {
    snapSmoothers(dry, ringInput, feedback, depth, preDelay, stereoOffset, roundness);
    isSmoothing = false;
}

void Chorus::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (isSmoothing) isSmoothing = beginBlock();

    for (int32_t i = offset; i < offset + frames; ++i) {
        const float left = in[0][i], right = in[1][i];
        const float depthNow = depth.next(), preDelayNow = preDelay.next(), shift = stereoOffset.next();
        const float round = roundness.next();
        const auto readTap = [&](float phase) {
            const float triangle = std::fabs(phase);
            const float shape = triangle + round * (smoothTriangle(triangle) - triangle);
            return ring.readSpread(depthNow * shape + preDelayNow);
        };
        sweep.advance(increment);
        const float leftTap = readTap(sweep.shifted(shift));
        const float rightTap = readTap(sweep.shifted(2.0f * shift));
        brightened[0] += 1.46f * (leftTap - brightened[0]);
        brightened[1] += 1.46f * (rightTap - brightened[1]);

        const float dryNow = dry.next();
        ring.push((left + right) * ringInput.next() + (leftTap + rightTap) * feedback.next() + 1e-8f);
        out[0][i] = left * dryNow + brightened[0];
        out[1][i] = right * dryNow + brightened[1];
    }
    lamp.set(sweep.shifted(stereoOffset.get()) < 0.0f ? 1.0f : 0.0f);
    keepTail(out, frames, *flags, offset);
}

const void* Chorus::getProperty(uint32_t property, int32_t* size) {
    return property == code("lfo ") ? lamp.read(size) : H3Effect::getProperty(property, size);
}

}  // namespace Zel::H3M
