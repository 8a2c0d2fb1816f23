#include "engine/effects/modulation/VintageChorus.h"

#include <algorithm>
#include <cmath>

#include "engine/effects/common/MixLaw.h"
#include "engine/parameters/ContinuousTypes.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeFloat rateType{0.4f, 3.2f, "%.2f", "Hz"};
}  // namespace

const kxParameterInfo VintageChorus::parameters[] = {
    {Rate, "Rate", 0, 0.5f, "Rate", &rateType},
    {Depth, "Depth", 0, 0.5f, "Depth", &SharedTypes::percent},
    {Mix, "Mix", 0, 0.5f, "Mix", &SharedTypes::percent},
    {Feedback, "Feedback", 0, 0.0f, "Feedback", &SharedTypes::percent},
};

VintageChorus::VintageChorus(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, Feedback, parameterCount);
}

bool VintageChorus::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    reapplyParameters();
    ring.prepare(int32_t(0.012f * sampleRate));
    sweep.reset();
    smoothedSweep = 0.0f;
    const float wanted =
        sampleRate > 64000.0f ? 33290.0f / sampleRate + 0.029f : 19051.0f / sampleRate + 0.24f;
    filterCoefficient = std::min(wanted, 1.1f);  // beyond, the filter is unstable
    std::fill(std::begin(filter), std::end(filter), 0.0f);
    rest(0);
    return true;
}

void VintageChorus::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Rate:
            increment = rateType.toPlain(value) * 2.0f / sampleRate;
            return;
        case Depth:
            depth.set(value * value * 0.0098f * sampleRate);
            break;
        case Feedback:
            feedback.set(0.44f * wetGain(value));
            [[fallthrough]];
        case Mix:
            updateMix();
            break;
        default:
            return;
    }
    isSmoothing = true;
}

void VintageChorus::updateMix() {
    const float mix = getParameter(Mix);
    dry.set(1.0f - 0.29f * mix);
    wet.set((1.0f - feedback.getTarget()) * 0.2175f * mix);
}

// Cubic interpolation, with a gain of 2.
float VintageChorus::readRing(float delay) const {
    const auto whole = int32_t(delay);
    const float f = delay - float(whole);
    const float* q = ring.at(whole);
    const float cubic = 3.0f * (q[1] - q[2]) - q[0] + q[3];
    const float square = 4.0f * q[2] + 2.0f * q[0] - (5.0f * q[1] + q[3]);
    return ((square + cubic * f) * f + q[2] - q[0]) * f + 2.0f * q[1];
}

float VintageChorus::dull(float x) {
    const float k = filterCoefficient, before = filter[1];
    filter[0] += (x - filter[0]) * k;
    filter[1] += (filter[0] - filter[1]) * k;
    filter[2] += (before + filter[1] - filter[3] - filter[2]) * k;
    return filter[3] += k * filter[2];
}

void VintageChorus::rest(int32_t frames) {
    sweep.skip(double(frames) * increment);
    snapSmoothers(depth, dry, wet, feedback);
    isSmoothing = false;
}

void VintageChorus::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (isSmoothing) {
        const bool depthMoves = depth.beginDelay(smoothingCoefficient);
        isSmoothing = beginChanges(smoothingCoefficient, dry, wet, feedback) || depthMoves;
    }
    const float shortest = 0.00175f * sampleRate, smoothing = 200.0f / sampleRate;

    for (int32_t i = offset; i < offset + frames; ++i) {
        const float left = in[0][i], right = in[1][i];
        sweep.advance(increment);
        const float triangle = std::fabs(sweep.get());
        smoothedSweep += ((triangle * triangle - triangle) * 0.1f + triangle - smoothedSweep) * smoothing;
        const float echo =
            readRing(smoothedSweep * depth.next() + shortest) * (0.455f + 0.045f * smoothedSweep);
        ring.push(dull(echo * feedback.next() + left + right + 1e-8f));
        const float dryNow = dry.next(), wetNow = wet.next();
        out[0][i] = left * dryNow + echo * wetNow;
        out[1][i] = right * dryNow + echo * wetNow;
    }
    lamp.set(sweep.get() < 0.0f ? 1.0f : 0.0f);
}

const void* VintageChorus::getProperty(uint32_t property, int32_t* size) {
    return property == code("lfo ") ? lamp.read(size) : H3Effect::getProperty(property, size);
}

}  // namespace Zel::H3M
