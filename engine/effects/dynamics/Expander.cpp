#include "engine/effects/dynamics/Expander.h"

#include "engine/blocks/maths/Decibels.h"
#include "engine/effects/dynamics/DynamicsLaws.h"
#include "engine/effects/dynamics/kxParameterTypeRatio.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeRatio ratioType{"1:%.1f", "1:%.0f"};
const kxParameterTypeFloat rangeType{0.0f, 40.0f, "%.1f", "dB"};
}  // namespace

const kxParameterInfo Expander::parameters[] = {
    {Threshold, "Threshold", 0, 0.5f, "Threshold", &SharedTypes::threshold},
    {Ratio, "Ratio", 0, 0.505f, "Ratio", &ratioType},
    {Range, "Range", 0, 0.5f, "Range", &rangeType},
    {Attack, "Attack", 0, 0.25f, "Attack", &SharedTypes::shortTime},
    {Release, "Release", 0, 0.25f, "Release", &SharedTypes::longTime},
    {Output, "Output", 0, 0.5f, "Output", &SharedTypes::outputGain},
};

Expander::Expander(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool Expander::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    reapplyParameters();
    rest(0);
    return true;
}

void Expander::rest(int32_t) {
    snapSmoothers(threshold, exponent, lowestGain);
    smoothedOutputGain = outputGain;
    envelope = 1e-8f;
    levels.clear();
    reduction.clear();
}

void Expander::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Threshold:
            threshold.set(decibelsToGain(SharedTypes::threshold.toPlain(value)));
            break;
        case Ratio:
            exponent.set(10.0f * value * value);
            break;
        case Range:
            lowestGain.set(decibelsToGain(-rangeType.toPlain(value)));
            break;
        case Attack:
            attackCoefficient = attackFollower(value, sampleRate);
            break;
        case Release:
            releaseCoefficient = releaseFollower(value, sampleRate);
            break;
        case Output:
            outputGain = trimGain(value);
            break;
    }
}

void Expander::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    const float *inLeft = in[0] + offset, *inRight = in[1] + offset;
    float *outLeft = out[0] + offset, *outRight = out[1] + offset;
    levels.addInput(inLeft, inRight, frames);
    beginSmoothers(smoothingCoefficient, threshold, exponent, lowestGain);
    float lowest = 1.0f;
    for (int32_t i = 0; i < frames; ++i) {
        const float l = inLeft[i], r = inRight[i];
        const float level = std::max(std::fabs(r), std::fabs(l) + 1e-8f);
        envelope += (level - envelope) * (level > envelope ? attackCoefficient : releaseCoefficient);

        const float limit = threshold.next(), power = exponent.next(), floor = lowestGain.next();
        const float gain =
            envelope >= limit ? 1.0f : std::max(floor, std::exp(std::log(envelope / limit) * power));
        lowest = std::min(lowest, gain);
        smoothedOutputGain += (outputGain - smoothedOutputGain) * smoothingCoefficient;
        outLeft[i] = l * gain * smoothedOutputGain;
        outRight[i] = r * gain * smoothedOutputGain;
    }
    reduction.add(lowest);
    levels.addOutput(outLeft, outRight, frames);
}

const void* Expander::getProperty(uint32_t property, int32_t* size) {
    return property == code("rmet") ? reduction.readDecibels(size) : levels.getProperty(property, size);
}

}  // namespace Zel::H3M
