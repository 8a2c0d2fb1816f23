#include "engine/effects/eq/KillEQ.h"

#include <algorithm>
#include <cmath>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeString killType{"Thru|Kill"};
const kxParameterTypeExp lowFreqType{50.0f, 800.0f, "Hz"};
const kxParameterTypeExp highFreqType{500.0f, 8000.0f, "Hz"};
}  // namespace

const kxParameterInfo KillEQ::parameters[] = {
    {Low, "Low", 0, 0.0f, "Low", &killType},
    {Mid, "Mid", 0, 0.0f, "Mid", &killType},
    {High, "High", 0, 0.0f, "High", &killType},
    {LowGain, "LowGain", 0, 0.5f, "Low Gain", &SharedTypes::levelTo12dB},
    {LowFreq, "LowFreq", 0, 0.5f, "Low Freq", &lowFreqType},
    {MidGain, "MidGain", 0, 0.5f, "Mid Gain", &SharedTypes::levelTo12dB},
    {HighFreq, "HighFreq", 0, 0.5f, "High Freq", &highFreqType},
    {HighGain, "HighGain", 0, 0.5f, "High Gain", &SharedTypes::levelTo12dB},
    {FreqOffset, "FreqOffset", 0, 0.5f, "Freq Offset", &SharedTypes::biPercent},
    {Output, "Output", 0, 0.5001f, "Output", &SharedTypes::outputGain},
};

KillEQ::KillEQ(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool KillEQ::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    lowSplit.reset();
    highSplit.reset();
    for (GlidingSplit* split : {&lowFrequency, &highFrequency}) split->prepare(sampleRate);
    updateCrossovers();
    updateGains();
    rest(0);
    return true;
}

void KillEQ::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    // Observers are notified of the parameters whose effect changes with this one.
    const auto reapply = [this](std::initializer_list<int32_t> dependents) {
        for (const int32_t dependent : dependents) setParameter(dependent, getParameter(dependent));
    };
    switch (index) {
        case Low:
            return reapply({LowGain});
        case Mid:
            return reapply({MidGain});
        case High:
            return reapply({HighGain});
        case Output:
            return reapply({LowGain, MidGain, HighGain});
        case FreqOffset:
            return reapply({LowFreq, HighFreq});
        case LowFreq:
        case HighFreq:
            return updateCrossovers();
        default:
            return updateGains();
    }
}

void KillEQ::updateGains() {
    const float output = 0.4f * std::exp(4.60517f * getParameter(Output));
    const auto gainOf = [&](int32_t kill, int32_t gain) {
        const float x = getParameter(gain);
        return getParameter(kill) > 0.5f ? 0.0f : x * x * output;
    };
    lowGain.set(gainOf(Low, LowGain));
    midGain.set(gainOf(Mid, MidGain));
    highGain.set(gainOf(High, HighGain));
    gainsChanged = true;
}

// The offset moves both by up to eight octaves, beyond the ends of their knobs.
void KillEQ::updateCrossovers() {
    const float offset = 4.0f * getParameter(FreqOffset) - 2.0f;
    const auto fraction = [&](const kxParameterTypeExp& type, int32_t parameter) {  // of Nyquist
        return std::min(2.0f * type.toPlain(getParameter(parameter) + offset) / sampleRate, 0.9f);
    };
    lowFrequency.set(fraction(lowFreqType, LowFreq));
    highFrequency.set(fraction(highFreqType, HighFreq));
}

void KillEQ::followFrequencies() {
    lowSplit.setFrequency(lowFrequency.get());
    highSplit.setFrequency(highFrequency.get());
}

void KillEQ::rest(int32_t) {
    snapSmoothers(lowGain, midGain, highGain);
    gainsChanged = false;
    for (GlidingSplit* split : {&lowFrequency, &highFrequency}) split->snap();
    followFrequencies();
}

void KillEQ::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (gainsChanged) gainsChanged = beginChanges(smoothingCoefficient, lowGain, midGain, highGain);

    const float *inLeft = in[0] + offset, *inRight = in[1] + offset;
    float *outLeft = out[0] + offset, *outRight = out[1] + offset;
    for (int32_t i = 0; i < frames; ++i) {
        if (int(lowFrequency.next()) | int(highFrequency.next())) followFrequencies();
        const double low = lowGain.next(), mid = midGain.next(), high = highGain.next();
        const auto below = highSplit.split(Double2{inLeft[i], inRight[i]} + 1e-8);
        const auto bands = lowSplit.split(below.low);
        const Double2 sum = bands.low * low + bands.high * mid + below.high * high;
        outLeft[i] = float(sum[0]);
        outRight[i] = float(sum[1]);
    }
}

}  // namespace Zel::H3M
