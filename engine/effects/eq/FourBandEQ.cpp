#include "engine/effects/eq/FourBandEQ.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
constexpr float range = 15.0f;  // dB up and down
const kxParameterTypeCutBoost gainType{range};
}  // namespace

const kxParameterInfo FourBandEQ::parameters[] = {
    {LowGain, "LowGain", 0, 0.5f, "Low Gain", &gainType},
    {LowFreq, "LowFreq", 0, 0.5f, "Low Freq", &SharedTypes::lowFrequency},
    {MidGain, "MidGain", 0, 0.5f, "Mid Gain", &gainType},
    {MidFreq, "MidFreq", 0, 0.5f, "Mid Freq", &SharedTypes::midFrequency},
    {MidQ, "MidQ", 0, 0.5f, "Mid Q", &SharedTypes::q},
    {HiMidGain, "HiMidGain", 0, 0.5f, "High Mid Gain", &gainType},
    {HiMidFreq, "HiMidFreq", 0, 0.5f, "High Mid Freq", &SharedTypes::midFrequency},
    {HiMidQ, "HiMidQ", 0, 0.5f, "High Mid Q", &SharedTypes::q},
    {HighGain, "HighGain", 0, 0.5f, "High Gain", &gainType},
    {HighFreq, "HighFreq", 0, 0.5f, "High Freq", &SharedTypes::trebleFrequency},
    {LowCut, "LowCut", 0, 0.5f, "Low Cut", &SharedTypes::lowCut},
    {HighCut, "HighCut", 0, 0.5f, "Hig hCut", &SharedTypes::highCut},
    {Output, "Output", 0, 0.5f, "Output", &SharedTypes::outputGain},
};

FourBandEQ::FourBandEQ(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool FourBandEQ::prepare(H3ProcessContext* newContext) {
    const bool prepared = H3Effect::prepare(newContext);
    reapplyParameters();
    for (Channel& channel : channels) channel = {};
    rest(0);
    return prepared;
}

// The plain number of a parameter; frequencies as fractions of the sample rate.
float FourBandEQ::plain(Parameter index) const {
    return parameters[index].type->toPlain(getParameter(index));
}

void FourBandEQ::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    const auto frequency = [this](Parameter index) {
        return std::min(plain(index) * inverseSampleRate, 0.499f);
    };
    const auto shelf = [this](Parameter gain) {  // square root of its gain
        return std::exp(0.115f * range * (getParameter(gain) - 0.5f));
    };
    switch (index) {
        case LowGain:
        case LowFreq: {
            const float b = shelf(LowGain);
            smoothers[LowTuning].set(cyclesPerSample(plain(LowFreq), 1000.0f) * 13.0f / b);
            smoothers[LowHeight].set((b * b - 1.0f) * 0.5f);
            break;
        }
        case MidGain:
        case MidFreq:
        case MidQ:
            setPeak(MidGain, MidFreq, MidQ, MidTuning);
            break;
        case HiMidGain:
        case HiMidFreq:
        case HiMidQ:
            setPeak(HiMidGain, HiMidFreq, HiMidQ, HiMidTuning);
            break;
        case HighGain:
        case HighFreq: {
            const float b = shelf(HighGain), w = frequency(HighFreq);
            const float c = 3.14f * w - 2.0f * w * w;
            smoothers[HighTuning].set(std::min(1.0f, (0.7f * c * (1.0f - b) + b) * c));
            smoothers[HighHeight].set((b * b - 1.0f) * 0.5f);
            break;
        }
        case LowCut:
            smoothers[LowCutTuning].set(onePoleCoefficient(frequency(LowCut)));
            break;
        case HighCut:
            smoothers[HighCutTuning].set(onePoleCoefficient(frequency(HighCut)));
            break;
        case Output:
            smoothers[OutputGain].set(std::exp(4.6052f * getParameter(Output) - 2.3026f));
            break;
        default:
            return;
    }
    changed = true;
}

void FourBandEQ::setPeak(Parameter gain, Parameter frequency, Parameter q, Coefficient tuning) {
    const float height = (std::exp(0.23f * range * (getParameter(gain) - 0.5f)) - 1.0f) * 0.5f;
    const float damping = (1.75f - 1.7f * getParameter(q)) * (height < 0.0f ? 2.0f : 1.0f);  // cuts are wider
    const float w = std::min(plain(frequency) * inverseSampleRate, 0.499f);
    const float c = 1.0f - std::cos(2.0f * std::numbers::pi_v<float> * w);
    const float h = damping * c * 0.5f;
    smoothers[tuning].set(std::sqrt(h * h + 2.0f * c) - h);
    smoothers[tuning + 1].set(height);
    smoothers[tuning + 2].set(damping);
}

void FourBandEQ::rest(int32_t) {
    for (BlockSmoother& smoother : smoothers) smoother.snap();
    changed = false;
}

void FourBandEQ::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    const bool isSmoothing = changed;
    if (isSmoothing) {
        changed = false;
        for (BlockSmoother& smoother : smoothers) changed |= smoother.beginChange(smoothingCoefficient);
    }
    Coefficients c;
    for (size_t k = 0; k < c.size(); ++k) c[k] = smoothers[k].get();
    for (int32_t i = offset; i < offset + frames; ++i) {
        if (isSmoothing) {
            for (size_t k = 0; k < c.size(); ++k) c[k] = smoothers[k].next();
            for (const Coefficient tuning : {MidTuning, HiMidTuning}) {
                // Between two settings a peak filter could become unstable.
                const float u = 1.98f - c[tuning];
                c[tuning + 2] = std::min(c[tuning + 2], u + u * u * u * (0.3f + 0.15f * u * u));
            }
        }
        for (int channel = 0; channel < 2; ++channel)
            out[channel][i] = channels[channel].process(in[channel][i], c);
    }
}

inline float FourBandEQ::Channel::process(float x, const Coefficients& c) {
    x = mid.process(x, c[MidTuning], c[MidHeight], c[MidDamping]);
    x = hiMid.process(x, c[HiMidTuning], c[HiMidHeight], c[HiMidDamping]);
    const float sum = x + previous;
    previous = x;
    lowShelf += (sum * c[LowHeight] - lowShelf) * c[LowTuning];
    highShelf += (sum - highShelf) * c[HighTuning];
    highCut += ((2.0f * x - highShelf) * c[HighHeight] + lowShelf + x - highCut) * c[HighCutTuning];
    lowCut += (highCut - lowCut) * c[LowCutTuning];
    return (highCut - lowCut) * c[OutputGain];
}

inline float FourBandEQ::Peak::process(float x, float tuning, float height, float damping) {
    band += (((x + previous) * height + 1e-8f - band) * damping - low) * tuning;
    low += tuning * band;
    previous = x;
    return x + band;
}

}  // namespace Zel::H3M
