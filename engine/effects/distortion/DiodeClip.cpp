#include "engine/effects/distortion/DiodeClip.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/smoothing/EnvelopeSpeed.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeFloat inputType{200, 800, "%.0f", "Hz"};
const kxParameterTypeFloat highPassType{1000, 4000, "%.0f", "Hz"};
const kxParameterTypeFloat lowPassType{1000, 12000, "%.0f", "Hz"};
}  // namespace

const kxParameterInfo DiodeClip::parameters[] = {
    {InHP, "InHP", 0, 0.5f, "Input HP", &inputType},
    {EnvRate, "EnvRate", 0, 0.5f, "Env Speed", &SharedTypes::percent},
    {OutHP, "OutHP", 0, 0.33333f, "Output HP", &highPassType},
    {OutLP, "OutLP", 0, 0.4545f, "Output LP", &lowPassType},
    {Wide, "Wide", 0, 0.0f, "Wide", &SharedTypes::onOff},
    {Solo, "Solo", 0, 0.0f, "Solo", &SharedTypes::onOff},
    {Oversampling, "Oversampling", 0, 1.0f, "Oversampling", &SharedTypes::onOff},
    {Level, "Level", 0, 0.5f, "Level", &SharedTypes::levelTo12dBTable},
};

DiodeClip::DiodeClip(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool DiodeClip::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    tailLength = int32_t(sampleRate);
    slowCoefficient = 100.0f / sampleRate;
    for (H3AudioBuffer& buffer : wet) buffer.setSize(context->blockSize, 0, true);
    EQBand* const bands[] = {&inputHighPass[0], &inputHighPass[1], &outputHighPass, &outputLowPass};
    for (EQBand* band : bands) {
        band->prepare(sampleRate);
        band->setDeferred(false);
    }
    reapplyParameters();
    for (EQBand* band : bands) band->setDeferred(true);
    rest(0);
    smoother.setFrequencyAndResonance(0.45f, 0.0f);
    return true;
}

void DiodeClip::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    const auto fraction = [&](const kxParameterType& type) {
        return 2.0f * type.toPlain(value) / sampleRate;
    };
    switch (index) {
        case InHP:
            inputHighPass[0].setBand(fraction(inputType), 1.414f, 0.0f, EQBand::FirstOrderHighpass, true);
            inputHighPass[1].setBand(fraction(inputType), 1.111f, 0.0f, EQBand::Highpass, true);
            return;
        case EnvRate:
            envelopeCoefficient = envelopeSpeed(12.0f - 12.0f * value, sampleRate);
            return;
        case OutHP:
            outputHighPass.setBand(fraction(highPassType), 1.414f, 0.0f, EQBand::Highpass, true);
            return;
        case OutLP:
            outputLowPass.setBand(fraction(lowPassType), 1.414f, 0.0f, EQBand::FirstOrderLowpass, true);
            return;
        case Wide:
            rightSign.set(value > 0.5f ? -1.0f : 1.0f);
            return;
        case Solo:
            dry.set(value > 0.5f ? 0.0f : 1.0f);
            return;
        case Level:  // presets rely on a factor of 2.5 where it shows 0 dB
            level.set(10.0f * value * value);
            return;
        default:
            return;
    }
}

inline float DiodeClip::makeSquare(int32_t channel, float x) {
    Side& side = sides[channel];
    side.envelope += (std::fabs(x) + 1e-8f - side.envelope) * envelopeCoefficient;
    side.slow += slowCoefficient * (x - side.slow);
    const float sign = -side.slow;
    const float between = std::copysign(side.envelope, sign + side.lastSign);
    const float now = std::copysign(side.envelope, sign);
    side.lastSign = sign;
    if (getParameter(Oversampling) <= 0.5f) return now;
    smoother.tickTwoStage(channel, between);
    return smoother.tickTwoStage(channel, now);
}

void DiodeClip::rest(int32_t) {
    sides[0] = sides[1] = {};
    smoother.reset();
    smoother.setMode(StateVariableFilter::SteepLowpass);
    for (EQBand* band : {&inputHighPass[0], &inputHighPass[1], &outputHighPass, &outputLowPass})
        band->settle();
    snapSmoothers(level, dry, rightSign);
}

void DiodeClip::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    for (int channel = 0; channel < 2; ++channel)
        std::copy_n(in[channel] + offset, frames, wet[channel].get());
    float* const left = wet[0].get();
    float* const right = wet[1].get();
    inputHighPass[0].processStereo(left, right, frames);
    inputHighPass[1].processStereo(left, right, frames);
    for (int32_t i = 0; i < frames; ++i) {
        left[i] = makeSquare(0, left[i]);
        right[i] = makeSquare(1, right[i]);
    }
    outputHighPass.processStereo(left, right, frames);
    outputLowPass.processStereo(left, right, frames);

    beginSmoothers(smoothingCoefficient, dry, rightSign);
    for (int32_t i = 0; i < frames; ++i) {
        const float gain = level.approach(smoothingCoefficient), dryGain = dry.next();
        out[0][offset + i] = gain * left[i] + dryGain * in[0][offset + i];
        out[1][offset + i] = gain * rightSign.next() * right[i] + dryGain * in[1][offset + i];
    }
}

}  // namespace Zel::H3M
