#include "engine/effects/dynamics/DeEsserPro.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/maths/Decibels.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeSquared detectFreqType{1200.0f, 10000.0f, "%.0f", "Hz"};
const kxParameterTypeString detectModeType{"Highpass|Bandpass"};
const kxParameterTypeFloat suppressionType{0.0f, -48.0f, "%.1f", "dB"};
const kxParameterTypeSquared supprFreqType{20.0f, 6000.0f, "%.0f", "Hz"};
const kxParameterTypeFloat attackType{1.0f, 50.0f, "%.0f", "ms"};
const kxParameterTypeFloat releaseType{10.0f, 200.0f, "%.0f", "ms"};
}  // namespace

const kxParameterInfo DeEsserPro::parameters[] = {
    {DetectFreq, "DetectFreq", 0, 0.5f, "Detect Freq", &detectFreqType},
    {DetectMode, "DetectMode", 0, 0.0f, "Detect Mode", &detectModeType},
    {Audition, "Audition", 0, 0.0f, "Audition", &SharedTypes::onOff},
    {Threshold, "Threshold", 0, 0.5f, "Threshold", &SharedTypes::deepThreshold},
    {Suppression, "Suppression", 0, 0.1875f, "Suppression", &suppressionType},
    {SupprFreq, "SupprFreq", 0, 0.4048f, "Suppress Freq", &supprFreqType},
    {Att, "Att", 0, 0.0f, "Att", &attackType},
    {Rel, "Rel", 0, 0.105f, "Rel", &releaseType},
    {Level, "Level", 0, 0.707f, "Level", &SharedTypes::levelTo6dB},
};

DeEsserPro::DeEsserPro(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool DeEsserPro::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    lookAhead = int32_t(0.005f * sampleRate);
    delayLeft.prepare(lookAhead + 1);
    delayRight.prepare(lookAhead + 1);
    holdLength = int32_t(0.025f * sampleRate);
    releaseStep = 1.0f / float(holdLength);

    reapplyParameters();
    designDetector(true);
    designSuppression(true);
    rest(0);
    envelopeLeft = envelopeRight = 0.0f;
    gain = 1.0f;
    holdCounter = 0;
    for (PeakMeter* meter : {&detected, &outputLeft, &outputRight}) meter->clear();
    reduction.clear();
    return true;
}

void DeEsserPro::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case DetectFreq:
        case DetectMode:
            designDetector(false);
            break;
        case Audition:
            listening.set(value > 0.5f ? 1.0f : 0.0f);
            break;
        case Threshold:
            threshold = decibelsToGain(SharedTypes::deepThreshold.toPlain(value));
            break;
        case Suppression:
            lowestGain = decibelsToGain(suppressionType.toPlain(value));
            break;
        case SupprFreq:
            designSuppression(false);
            break;
        case Att:
            attackCoefficient = onePoleCoefficient(250.0f / (attackType.toPlain(value) * sampleRate));
            break;
        case Rel:
            releaseCoefficient = onePoleCoefficient(250.0f / (releaseType.toPlain(value) * sampleRate));
            break;
        case Level:
            level.set(2.0f * value * value);
            break;
    }
}

void DeEsserPro::designDetector(bool reset) {
    const float hz = detectFreqType.toPlain(getParameter(DetectFreq));
    if (getParameter(DetectMode) > 0.5f)
        detector[0].setBandpass(hz, 1.2f, 1.0f, sampleRate, reset);
    else
        detector[0].setHighpass(hz, 0.5f, 1.0f, sampleRate, reset);
    detector[1].copyFrom(detector[0], reset);
}

void DeEsserPro::designSuppression(bool reset) {
    lows.setLowpass(supprFreqType.toPlain(getParameter(SupprFreq)), 0.4f, 1.0f, sampleRate, reset);
}

// Falls at once to what brings the hiss down to the threshold, waits, and rises linearly.
float DeEsserPro::nextGain(float left, float right) {
    const auto follow = [this](float& envelope, float now) {
        envelope += (now - envelope) * (now > envelope ? attackCoefficient : releaseCoefficient);
    };
    follow(envelopeLeft, std::fabs(left));
    follow(envelopeRight, std::fabs(right));
    const float envelope = std::max(envelopeLeft, envelopeRight);
    const float wanted = envelope > threshold ? threshold / envelope : 1.0f;
    if (gain > wanted) {
        gain = wanted;
        holdCounter = holdLength;
    }
    if (holdCounter > 0)
        --holdCounter;
    else
        gain += releaseStep;
    return gain = std::clamp(gain, lowestGain, 1.0f);
}

void DeEsserPro::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    const float *inLeft = in[0] + offset, *inRight = in[1] + offset;
    float *outLeft = out[0] + offset, *outRight = out[1] + offset;
    beginSmoothers(smoothingCoefficient, level, listening);
    Biquad first = detector[0], second = detector[1], low = lows;  // copies stay in registers
    for (int32_t i = 0; i < frames; ++i) {
        delayLeft.push(inLeft[i]);
        delayRight.push(inRight[i]);
        float detectorLeft, detectorRight;
        first.processStereoSmoothed(inLeft[i], inRight[i], detectorLeft, detectorRight);
        second.processStereoSmoothed(detectorLeft, detectorRight, detectorLeft, detectorRight);
        const float now = nextGain(detectorLeft, detectorRight);

        const float l = *delayLeft.at(lookAhead), r = *delayRight.at(lookAhead);
        float lowLeft, lowRight;
        low.processStereoSmoothed(l, r, lowLeft, lowRight);
        const float heardGain = level.next() * listening.next(), gainOfRest = level.get() - heardGain;
        outLeft[i] = heardGain * detectorLeft + gainOfRest * ((l - lowLeft) * now + lowLeft);
        outRight[i] = heardGain * detectorRight + gainOfRest * ((r - lowRight) * now + lowRight);
    }
    detector[0] = first;
    detector[1] = second;
    lows = low;
    detected.set(std::max(envelopeLeft, envelopeRight));
    reduction.set(gain);
    outputLeft.addBlock(outLeft, frames);
    outputRight.addBlock(outRight, frames);
}

const void* DeEsserPro::getProperty(uint32_t property, int32_t* size) {
    switch (property) {
        case code("envF"):
            return detected.read(size);
        case code("omtl"):
            return outputLeft.read(size);
        case code("omtr"):
            return outputRight.read(size);
        case code("rmet"):
            return reduction.readDecibels(size);
        default:
            return H3Effect::getProperty(property, size);
    }
}

}  // namespace Zel::H3M
