#include "engine/effects/dynamics/DeEsser.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/maths/Decibels.h"
#include "engine/effects/dynamics/DynamicsLaws.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeExp frequencyType{1000.0f, 16000.0f, "Hz"};
const kxParameterTypeFloat pressureType{0.0f, 20.0f, "%.1f", "dB"};
constexpr float attackSeconds = 0.0001f, releaseSeconds = 0.0316f;
}  // namespace

const kxParameterInfo DeEsser::parameters[] = {
    {Mode, "Mode", 0, 0.0f, "Key Listen", &SharedTypes::onOff},
    {Freq, "Freq", 0, 0.5f, "Tune", &frequencyType},
    {Thresh, "Thresh", 0, 0.5f, "Threshold", &SharedTypes::deepThreshold},
    {Pressure, "Pressure", 0, 0.0f, "Pressure", &pressureType},
};

DeEsser::DeEsser(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool DeEsser::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    frequency.prepare(sampleRate);
    reapplyParameters();
    attackCoefficient = followerCoefficient(attackSeconds, sampleRate);
    releaseCoefficient = followerCoefficient(releaseSeconds, sampleRate);
    crossover.reset();
    rest(0);
    return true;
}

void DeEsser::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Mode:
            listening.set(SharedTypes::onOff.toStep(value) == 1 ? 1.0f : 0.0f);
            break;
        case Freq:
            frequency.set(1.5f * frequencyType.toPlain(value) / sampleRate);
            break;
        case Thresh:
            inverseThreshold = decibelsToGain(-SharedTypes::deepThreshold.toPlain(value));
            break;
        case Pressure:
            pressure = decibelsToGain(pressureType.toPlain(value));
            break;
    }
}

void DeEsser::rest(int32_t) {
    listening.snap();
    frequency.snap();
    crossover.setFrequency(frequency.get());
    gain = 1.0f;
    meter.set(1.0f);
}

void DeEsser::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    const float *inLeft = in[0] + offset, *inRight = in[1] + offset;
    float *outLeft = out[0] + offset, *outRight = out[1] + offset;
    listening.begin(smoothingCoefficient);
    float lowest = 1.0f;
    for (int32_t i = 0; i < frames; ++i) {
        if (frequency.next()) crossover.setFrequency(frequency.get());
        const auto [low, high] = crossover.split(Double2{inLeft[i], inRight[i]} + 1e-8);
        const float highLeft = float(high[0]), highRight = float(high[1]);
        const float level = pressure * inverseThreshold * std::max(std::fabs(highLeft), std::fabs(highRight));
        const float wanted = 1.0f / std::max(level, 1.0f);
        gain += (wanted - gain) * (gain > wanted ? attackCoefficient : releaseCoefficient);
        lowest = std::min(lowest, gain);

        const float lowGain = 1.0f - listening.next();
        const float highGain = lowGain * pressure * gain + listening.get();
        outLeft[i] = lowGain * float(low[0]) + highGain * highLeft;
        outRight[i] = lowGain * float(low[1]) + highGain * highRight;
    }
    meter.add(lowest);
}

const void* DeEsser::getProperty(uint32_t property, int32_t* size) {
    return property == 5 ? meter.read(size) : H3Effect::getProperty(property, size);
}

}  // namespace Zel::H3M
