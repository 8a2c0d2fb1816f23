#include "engine/effects/dynamics/Gate.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/maths/Decibels.h"
#include "engine/effects/dynamics/DynamicsLaws.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeExp attackType{1e-5f, 1.0f, "s"};
const kxParameterTypeExp holdType{0.001f, 10.0f, "s"};
const kxParameterTypeString keyFilterType{"Out|In|Listen"};
}  // namespace

const kxParameterInfo Gate::parameters[] = {
    {Thresh, "Thresh", 0, 0.5f, "Threshold", &SharedTypes::deepThreshold},
    {Attack, "Attack", 0, 0.0f, "Attack", &attackType},
    {Hold, "Hold", 0, 0.5f, "Hold", &holdType},
    {Release, "Release", 0, 0.25f, "Release", &holdType},
    {Range, "Range", 0, 1.0f, "Range", &SharedTypes::biPercent},
    {Highpass, "Highpass", 0, 0.0f, "Highpass", &SharedTypes::frequency},
    {Lowpass, "Lowpass", 0, 1.0f, "Lowpass", &SharedTypes::frequency},
    {KeyFilter, "KeyFilter", 0, 0.0f, "Key Filter", &keyFilterType},
};

Gate::Gate(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool Gate::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    highpassFrequency.prepare(sampleRate);
    reapplyParameters();
    highpass.reset();
    lowpassLeft = lowpassRight = {};
    holdCounter = 0;
    gain = 0.0f;
    state = 0;
    rest(0);
    return true;
}

void Gate::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Thresh:
            threshold = decibelsToGain(SharedTypes::deepThreshold.toPlain(value));
            break;
        case Attack:
            attackCoefficient =
                value < 0.001f ? 1.0f : followerCoefficient(attackType.toPlain(value), sampleRate);
            break;
        case Hold:
            holdLength = int32_t(holdType.toPlain(value) * sampleRate);
            break;
        case Release:
            releaseCoefficient = followerCoefficient(holdType.toPlain(value), sampleRate);
            break;
        case Range: {
            // Above the middle the closed gate is the quiet one, below it the open one.
            const float rest = 1.0f - std::fabs(2.0f * value - 1.0f);
            const float quiet = std::max(rest * rest, 1e-8f);
            openLevel.set(value > 0.5f ? 1.0f : quiet);
            closedLevel.set(value > 0.5f ? quiet : 1.0f);
            break;
        }
        case Highpass:
            highpassFrequency.set(2.0f * SharedTypes::frequency.toPlain(value) / sampleRate);
            break;
        case Lowpass:
            lowpassCoefficient.set(
                value > 0.999f ? 1.0f
                               : onePoleCoefficient(SharedTypes::frequency.toPlain(value) / sampleRate));
            break;
        case KeyFilter:
            keyMode = keyFilterType.toStep(value);
            listening.set(keyMode == Listen ? 1.0f : 0.0f);
            break;
    }
}

// The part of the spectrum that the gate detects on.
Double2 Gate::filterKey(float left, float right) {
    if (highpassFrequency.next()) highpass.setFrequency(highpassFrequency.get());
    const float lowLeft = lowpassLeft.process(left, lowpassCoefficient.next());
    const float lowRight = lowpassRight.process(right, lowpassCoefficient.get());
    return highpass.split(Double2{lowLeft, lowRight}).high;
}

float Gate::nextGain(float key) {
    const float open = openLevel.next(), closed = closedLevel.next();
    if (key > threshold) {
        holdCounter = holdLength;
        triggered = true;
        return gain += (open - gain) * attackCoefficient;
    }
    if (holdCounter > 0) {
        --holdCounter;
        return gain += (open - gain) * attackCoefficient;
    }
    return gain += (closed - gain) * releaseCoefficient;
}

void Gate::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    holdCounter = std::min(holdCounter, holdLength);
    beginSmoothers(smoothingCoefficient, openLevel, closedLevel, listening, lowpassCoefficient);
    const bool filters = keyMode != Out || listening.get() > 0.0f;
    triggered = false;

    const float *inLeft = in[0] + offset, *inRight = in[1] + offset;
    float *outLeft = out[0] + offset, *outRight = out[1] + offset;
    for (int32_t i = 0; i < frames; ++i) {
        const float l = inLeft[i], r = inRight[i];
        const Double2 filtered = filters ? filterKey(l, r) : Double2{};
        const Double2 key = keyMode == Out ? Double2{l, r} : filtered;
        const float level = nextGain(float(std::max(std::fabs(key[0]), std::fabs(key[1]))));
        const float keyGain = listening.next(), gatedGain = (1.0f - keyGain) * level;
        outLeft[i] = keyGain * float(filtered[0]) + gatedGain * l;
        outRight[i] = keyGain * float(filtered[1]) + gatedGain * r;
    }
    if (!filters) {
        // The filters' state decays, and doesn't open the gate when they are switched on again.
        lowpassLeft = lowpassRight = {};
        lowpassCoefficient.snap();
        highpass.split(Double2{});
    }
    state.store(triggered ? 2 : holdCounter > 0 ? 1 : 0, std::memory_order_relaxed);
}

// The hold runs out and the gate closes while nothing plays.
void Gate::rest(int32_t frames) {
    snapSmoothers(openLevel, closedLevel, listening, lowpassCoefficient);
    highpassFrequency.snap();
    highpass.setFrequency(highpassFrequency.get());
    holdCounter = std::min(holdCounter, holdLength);
    const int32_t closing = frames - holdCounter;
    holdCounter = std::max(holdCounter - frames, 0);
    const float closed = closedLevel.get();
    if (closing <= 0 || gain == closed) return;
    const float coefficient = closed > gain ? attackCoefficient : releaseCoefficient;
    gain = closed + (gain - closed) * std::pow(1.0f - coefficient, float(closing));
    if (gain - closed < 1e-8f) gain = closed;
}

const void* Gate::getProperty(uint32_t property, int32_t* size) {
    if (property != 9) return H3Effect::getProperty(property, size);
    propertyResult = state.load(std::memory_order_relaxed);
    *size = sizeof propertyResult;
    return &propertyResult;
}

}  // namespace Zel::H3M
