#include "engine/effects/dynamics/Dyn3Compressor.h"

#include <array>
#include <cmath>

#include "engine/blocks/maths/Decibels.h"
#include "engine/effects/dynamics/kxParameterTypeRatio.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {

const kxParameterTypeRatio ratioType{"%.1f:1", "%.1f:1"};
const kxParameterTypeExp attackType{1e-4f, 0.3f, "s"};
const kxParameterTypeExp releaseType{0.01f, 4.0f, "s"};
const kxParameterTypeFloat outputType{0.0f, 30.0f, "%.1f", "dB"};

constexpr float decibelsPerOctave = 6.0206f;
constexpr int32_t stepLength = 8;  // samples

// Octaves below full scale of amplitudes in 4096 steps.
const std::array<float, 4097> octaves = [] {
    std::array<float, 4097> table;
    table[0] = -10.0f;
    for (size_t i = 1; i < table.size(); ++i) table[i] = float(std::log2(double(i) / 4096.0));
    return table;
}();

float levelOf(float amplitude) {
    const float position = amplitude * 4095.999f;
    const auto i = size_t(std::min(4095.0f, position));
    return octaves[i] + (octaves[i + 1] - octaves[i]) * (position - float(i));
}

// Coefficient of an envelope follower that reaches 90 % after the time.
float coefficient(float seconds, float sampleRate) {
    constexpr float logTenth = -2.3025851f;
    return logTenth / (logTenth - seconds * sampleRate);
}

}  // namespace

const kxParameterInfo Dyn3Compressor::parameters[] = {
    {Threshold, "Threshold", 0, 0.8f, "Threshold", &SharedTypes::deepThreshold},
    {Ratio, "Ratio", 0, 0.75f, "Ratio", &ratioType},
    {Knee, "Knee", 0, 0.5f, "Knee", &SharedTypes::percent},
    {Attack, "Attack", 0, 0.5f, "Attack", &attackType},
    {Release, "Release", 0, 0.5f, "Release", &releaseType},
    {Output, "Output", 0, 0.5f, "Output", &outputType},
    {Mix, "Mix", 0, 1.0f, "Mix", &SharedTypes::percent},
};

Dyn3Compressor::Dyn3Compressor(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool Dyn3Compressor::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    inputLoudness.prepare(sampleRate);
    outputLoudness.prepare(sampleRate);
    tailLength = inputLoudness.getLength();
    approach = 265.0f / sampleRate;
    countdown = 1;
    reapplyParameters();
    reduction.clear();
    rest(0);
    envelope = 0.1f;
    return true;
}

void Dyn3Compressor::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Threshold:
            target.threshold = SharedTypes::deepThreshold.toPlain(value) / decibelsPerOctave;
            break;
        case Ratio:
            target.slope = 0.99f * value;
            break;
        case Knee:
            target.knee = 30.0f / decibelsPerOctave * value;
            break;
        case Attack:
            attackCoefficient.set(coefficient(attackType.toPlain(value), sampleRate));
            break;
        case Release:
            releaseCoefficient = coefficient(releaseType.toPlain(value), sampleRate);
            break;
        case Output:
            target.outputGain = decibelsToGain(outputType.toPlain(value));
            break;
        case Mix:
            mix.set(value);
            break;
    }
}

void Dyn3Compressor::Curve::approach(const Curve& target, float part) {
    threshold += (target.threshold - threshold) * part;
    knee += (target.knee - knee) * part;
    slope += (target.slope - slope) * part;
    outputGain += (target.outputGain - outputGain) * part;
}

// A parabola leads from no reduction at the lower end of the knee to the full slope at the upper one.
float Dyn3Compressor::Curve::gainAt(float level) const {
    const float above = level - (threshold - 0.5f * knee);
    if (above <= 0.0f) return 1.0f;
    const float fall = above < knee ? 0.5f * above * above / knee : above - 0.5f * knee;
    return std::exp2(-slope * fall);
}

void Dyn3Compressor::rest(int32_t) {
    snapSmoothers(attackCoefficient, mix);
    curve = target;
    envelope = 0.0f;
    levels.clear();
    inputLoudness.clear();
    outputLoudness.clear();
}

void Dyn3Compressor::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    const float *inLeft = in[0] + offset, *inRight = in[1] + offset;
    float *outLeft = out[0] + offset, *outRight = out[1] + offset;
    levels.addInput(inLeft, inRight, frames);
    inputLoudness.addBlock(inLeft, inRight, frames);
    mix.begin(smoothingCoefficient);
    float lowest = 1.0f;
    for (int32_t i = 0; i < frames; ++i) {
        if (--countdown <= 0) {
            countdown = stepLength;
            curve.approach(target, approach);
        }
        const float l = inLeft[i], r = inRight[i];
        const float now = std::max(std::fabs(l), std::fabs(r)) + 1e-10f;
        const float attack = attackCoefficient.approach(smoothingCoefficient);
        envelope += now >= envelope ? (now - envelope) * attack : -envelope * releaseCoefficient;

        const float gain = curve.gainAt(levelOf(envelope));
        lowest = std::min(lowest, gain);
        const float wet = mix.next();
        const float total = wet * gain * curve.outputGain + (1.0f - wet);
        outLeft[i] = l * total;
        outRight[i] = r * total;
    }
    reduction.add(lowest);
    levels.addOutput(outLeft, outRight, frames);
    outputLoudness.addBlock(outLeft, outRight, frames);
}

const void* Dyn3Compressor::getProperty(uint32_t property, int32_t* size) {
    switch (property) {
        case code("iRMt"):
            return inputLoudness.read(size);
        case code("RMmt"):
            return outputLoudness.read(size);
        case code("rmet"):
            return reduction.readDecibels(size);
        default:
            return levels.getProperty(property, size);
    }
}

}  // namespace Zel::H3M
