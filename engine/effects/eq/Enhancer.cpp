#include "engine/effects/eq/Enhancer.h"

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeFloat gainType{0.0f, 12.0f, "%.1f", "dB"};
const kxParameterTypeExp lowFreqType{40.0f, 640.0f, "Hz"};
const kxParameterTypeExp highFreqType{1000.0f, 10000.0f, "Hz"};
const kxParameterTypeString phaseType{"+|-"};
}  // namespace

const kxParameterInfo Enhancer::parameters[] = {
    {LowGain, "LowGain", 0, 0.0f, "Low Gain", &gainType},
    {LowFreq, "LowFreq", 0, 0.5f, "Low Freq", &lowFreqType},
    {HighGain, "HighGain", 0, 0.0f, "High Gain", &gainType},
    {HighFreq, "HighFreq", 0, 0.5f, "High Freq", &highFreqType},
    {Harmonics, "Harmonics", 0, 0.0f, "Harmonics", &gainType},
    {HarmPhase, "HarmPhase", 0, 0.0f, "Harm. Phase", &phaseType},
    {Output, "Output", 0, 1.0f, "Output", &SharedTypes::level},
};

Enhancer::Enhancer(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool Enhancer::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    source.reset();
    source.setFrequency(1500.0f / sampleRate);
    overtones.reset();
    highsLeft = highsRight = {};
    lowStates[0] = lowStates[1] = 0.0f;
    highFrequency.prepare(sampleRate);
    reapplyParameters();
    rest(0);
    return true;
}

void Enhancer::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case LowGain:
            lowGain.set(2.0f * value * value);
            break;
        case LowFreq:
            lowCoefficient = onePoleCoefficient(lowFreqType.toPlain(value) / sampleRate);
            break;
        case HighGain:
            highGain.set(0.75f * value * value);
            break;
        case HighFreq:
            highFrequency.set(2.0f * highFreqType.toPlain(value) / sampleRate);
            break;
        case Harmonics:
        case HarmPhase: {
            const float amount = getParameter(Harmonics);
            harmonics.set(amount * amount * (getParameter(HarmPhase) < 0.5f ? 4.0f : -4.0f));
            break;
        }
        case Output:
            outputGain.set(value * value);
            break;
    }
    changed = true;
}

void Enhancer::followHighFrequency() {
    const float fraction = highFrequency.get();
    overtones.setFrequency(fraction);
    highCoefficient = onePoleCoefficient(0.5f * fraction);
    highFeedback = 2.16f - 0.9f * highCoefficient * highCoefficient;
}

// A half-wave rectifier.
Double2 Enhancer::makeOvertones(float left, float right, float amount) {
    const Double2 high = source.split(Double2{left, right}).high;
    return overtones.split(high > 1e-8 ? high * double(amount) : Double2{1e-8, 1e-8}).high;
}

float Enhancer::HighPass::process(float x, float coefficient, float feedback) {
    const float u = (x * feedback - band) * feedback - low;
    band += coefficient * u;
    const float high = u - band;
    low += coefficient * band;
    return high;
}

void Enhancer::rest(int32_t) {
    highFrequency.snap();
    followHighFrequency();
    snapSmoothers(lowGain, highGain, harmonics, outputGain);
    changed = false;
}

void Enhancer::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (changed) changed = beginChanges(smoothingCoefficient, lowGain, highGain, harmonics, outputGain);

    const float *inLeft = in[0] + offset, *inRight = in[1] + offset;
    float *outLeft = out[0] + offset, *outRight = out[1] + offset;
    for (int32_t i = 0; i < frames; ++i) {
        if (highFrequency.next()) followHighFrequency();
        const float l = inLeft[i] + 1e-8f, r = inRight[i] + 1e-8f;
        const float amount = harmonics.next(), highs = highGain.next(), total = outputGain.next();

        lowStates[0] += ((l + r) * lowGain.next() - lowStates[0]) * lowCoefficient;
        lowStates[1] += (lowStates[0] - lowStates[1]) * lowCoefficient;
        const float low = lowStates[1] - 0.15f * lowStates[0];

        const Double2 added = makeOvertones(l, r, amount);
        const float highLeft = highs * highsLeft.process(l, highCoefficient, highFeedback);
        const float highRight = highs * highsRight.process(r, highCoefficient, highFeedback);
        outLeft[i] = (highLeft + low + l + float(added[0])) * total;
        outRight[i] = (highRight + low + r + float(added[1])) * total;
    }
}

}  // namespace Zel::H3M
