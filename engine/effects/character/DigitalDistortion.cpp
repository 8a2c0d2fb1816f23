#include "engine/effects/character/DigitalDistortion.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/smoothing/EnvelopeSpeed.h"
#include "engine/core/Noise.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
constexpr float mostBits = 16.0f, fullRate = 50000.0f;  // nothing is reduced, and nothing wanders

class kxParameterTypeRate final : public kxParameterTypeExp {
public:
    kxParameterTypeRate() : kxParameterTypeExp(20000, 1000, "Hz") {}
    float toPlain(float x) const override { return x < 0.01f ? fullRate : kxParameterTypeExp::toPlain(x); }
};

constexpr kxParameterTypeCustomMeasurements::Point bitPoints[] = {
    {0, mostBits}, {0.1f, 9}, {0.9f, 3}, {1, 2}};
const kxParameterTypeCustomMeasurements bitsType{bitPoints, "bit"};
const kxParameterTypeRate rateType;
const kxParameterTypeExp highPassType{10, 10000, "Hz"};
const kxParameterTypeExp lowPassType{100, 20000, "Hz"};
}  // namespace

const kxParameterInfo DigitalDistortion::parameters[] = {
    {DigitalDepth, "DigitalDepth", 0, 0.0f, "Digital Depth", &SharedTypes::percent},
    {DigitalVary, "DigitalVary", 0, 0.0f, "Digital Vary", &SharedTypes::percent},
    {DigitalBits, "DigitalBits", 0, 0.5f, "Digital Bits", &bitsType},
    {DigitalRate, "DigitalRate", 0, 0.5f, "Digital Rate", &rateType},
    {DigitalStutter, "DigitalStutter", 0, 0.3f, "Digital Glitch", &SharedTypes::percent},
    {DigitalStutterLen, "DigitalStutterLen", 0, 0.5f, "Digital Glitch Length", &SharedTypes::percent},
    {DigitalInputHP, "DigitalInputHP", 0, 0.0f, "Digital Input HP", &highPassType},
    {DigitalInputLP, "DigitalInputLP", 0, 1.0f, "Digital Input LP", &lowPassType},
    {DigitalWetLP, "DigitalWetLP", 0, 0.9f, "Digital Smooth", &SharedTypes::highFrequency},
    {DigitalEnv, "DigitalEnv", 0, 1.0f, "Digital Env", &SharedTypes::percent},
    {DigitalStereo, "DigitalStereo", 0, 1.0f, "Digital Stereo", &SharedTypes::percent},
    {DigitalDepthOffset, "DigitalDepthOffset", 0, 1.0f, "Digital Depth Offset", &SharedTypes::percent},
};

DigitalDistortion::DigitalDistortion(kxDSP_Parent* owner, H3ProcessContext* context)
    : H3Effect(owner, context) {
    registerParameters(parameters, publicCount, parameterCount);
}

bool DigitalDistortion::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    tick.prepare(sampleRate);
    bitsTick.prepare(sampleRate, 0.42f);
    rateTick.prepare(sampleRate, 0.62f);
    lengthTick.prepare(sampleRate, 0.38f);
    filterSmoothing = onePoleCoefficient(5.0f * float(tick.getPeriod()) / sampleRate);
    wanderSmoothing = onePoleCoefficient(float(tick.getPeriod()) / sampleRate);
    envelopeCoefficient = envelopeSpeed(4.6f, sampleRate);
    dcCoefficient = onePoleCoefficient(5.0f / sampleRate);
    fadeStep = 10000.0f / sampleRate;
    envelope = slowEnvelope = 0.0f;
    for (Side& side : sides) {
        DelayRing line = std::move(side.stutter.line);
        line.prepare(int32_t(0.2f * sampleRate));
        side = Side();
        side.stutter.line = std::move(line);
    }
    reapplyParameters();
    settle();
    return true;
}

void DigitalDistortion::settle() {
    snapSmoothers(depth, bits, rate, length, highPass, lowPass, wetLowPass);
    updateFilters();
}

void DigitalDistortion::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case DigitalDepth:
        case DigitalDepthOffset: {
            const float amount = getParameter(DigitalDepth) * getParameter(DigitalDepthOffset);
            depth.set(amount * amount);
            boost = 1.0f + 4.0f * std::max(amount - 0.5f, 0.0f);
            return;
        }
        case DigitalBits:
            bits.set(bitsType.toPlain(value));
            return;
        case DigitalRate:
            rate.set(rateType.toPlain(value));
            return;
        case DigitalStutterLen:
            length.set(value);
            return;
        case DigitalInputHP: {
            const float frequency = highPassType.toPlain(value);
            highPass.set(frequency > 10.0f ? frequency : 0.0f);
            return;
        }
        case DigitalInputLP:
            lowPass.set(lowPassType.toPlain(value));
            return;
        case DigitalWetLP:
            wetLowPass.set(SharedTypes::highFrequency.toPlain(value));
            return;
        default:
            return;
    }
}

void DigitalDistortion::wander() {
    const float vary = getParameter(DigitalVary);
    if (bitsTick.next()) {
        const float wanted = bitsType.toPlain(getParameter(DigitalBits));
        if (wanted < mostBits)
            bits.set(std::clamp((0.2f * vary * whiteNoise() + 1.0f) * wanted, 2.0f, mostBits));
    }
    if (rateTick.next()) {
        const float wanted = rateType.toPlain(getParameter(DigitalRate));
        if (wanted < fullRate)
            rate.set(std::clamp((0.7f * vary * whiteNoise() + 1.0f) * wanted, 1000.0f, fullRate));
    }
    if (lengthTick.next())
        length.set(std::min((0.5f * vary * whiteNoise() + 1.0f) * getParameter(DigitalStutterLen), 1.0f));
}

void DigitalDistortion::updateFilters() {
    lowPassCoefficient = onePoleCoefficient(lowPass.get() / sampleRate);
    highPassCoefficient = onePoleCoefficient(highPass.get() / sampleRate);
    wetCoefficient = onePoleCoefficient(wetLowPass.get() / sampleRate);
    if (highPass.get() < 0.1f)  // off: what it has gathered would stay for ever
        for (Side& side : sides) side.lower = 0.0f;
}

void DigitalDistortion::updateControls() {
    for (BlockSmoother* frequency : {&highPass, &lowPass, &wetLowPass}) frequency->approach(filterSmoothing);
    updateFilters();

    const float stereo = getParameter(DigitalStereo);
    const float depthInBits = bits.approach(wanderSmoothing);
    levels = std::exp2(depthInBits - 1.0f);
    levelGain = depthInBits < 7.0f ? 1.0f - 0.8f * (1.0f - 0.2f * (depthInBits - 2.0f)) : 1.0f;

    // The right side takes its samples in between those of the left one.
    holdSamples = std::clamp(sampleRate / rate.approach(wanderSmoothing), 1.0f, sampleRate / 440.0f);
    sides[0].untilNext = 0.5f;
    sides[1].untilNext = 0.5f * stereo * holdSamples + 0.5f;

    const float size = length.approach(wanderSmoothing);
    Stutter &left = sides[0].stutter, &right = sides[1].stutter;
    left.length = int32_t((0.03f * size + 0.03f) * sampleRate);
    right.length = stereo > 0.0f ? left.length - 1 : left.length;
    right.mostRepeats = size < 0.3f ? 2 : 3;
    left.mostRepeats = stereo > 0.5f ? 2 : right.mostRepeats;
}

inline float DigitalDistortion::Stutter::next(float x, float fadeStep) {
    line.push(x);
    const float now = *line.at(offset);
    if (fade >= 1.0f) return now;
    const float before = *line.at(previousOffset), y = before + fade * (now - before);
    fade = std::min(fade + fadeStep, 1.0f);
    return y;
}

void DigitalDistortion::Stutter::jumpTo(int32_t newOffset) {
    previousOffset = offset;
    offset = newOffset;
    fade = 0.0f;
    played = 0;
}

void DigitalDistortion::Stutter::restart() {
    repeats = 0;
    jumpTo(0);
}

bool DigitalDistortion::Stutter::advance() {
    if (++played < length) return false;
    if (repeats < mostRepeats) {
        ++repeats;
        jumpTo(offset + length);
        return false;
    }
    restart();
    return true;
}

float DigitalDistortion::followInput(float left, float right) {
    const float x = 6.0f * std::max(std::fabs(left), std::fabs(right));
    envelope = std::max(x, envelope + (x - envelope) * envelopeCoefficient);
    slowEnvelope += (envelope - slowEnvelope) * envelopeCoefficient;

    const float follow = getParameter(DigitalEnv), full = depth.next();
    const float amount = full * (1.0f - follow + follow * std::min(slowEnvelope, 1.0f));
    return amount < full ? std::min(amount * ((boost - 1.0f) * follow + 1.0f), 1.0f) : amount;
}

// A rough side rounds quiet sounds away, the other one lifts them.
inline float DigitalDistortion::reduce(Side& side, float x, bool isRough) const {
    if (--side.untilNext < 0.0f) {
        side.untilNext += holdSamples;
        const float rounding = isRough ? 0.98f - 0.5f * getParameter(DigitalStereo) : 0.98f;
        const float level = std::trunc(levels * std::fabs(x) + rounding) / levels * levelGain;
        side.held = std::copysign(level, x);
    }
    side.dc += dcCoefficient * (side.held - side.dc);
    return side.held - side.dc;
}

void DigitalDistortion::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    depth.begin(smoothingCoefficient);

    const float stutterAmount = getParameter(DigitalStutter);
    for (int32_t i = offset; i < offset + frames; ++i) {
        wander();
        if (tick.next()) updateControls();
        const float input[2] = {in[0][i], in[1][i]};
        const float amount = followInput(input[0], input[1]);
        for (int channel = 0; channel < 2; ++channel) {
            Side& side = sides[channel];
            side.low += lowPassCoefficient * (input[channel] - side.low);
            side.lower += highPassCoefficient * (side.low - side.lower);
            const float band = side.low - side.lower;
            const float x = band + stutterAmount * (side.stutter.next(band, fadeStep) - band);
            const float y = reduce(side, x, channel == 0 ? x < 0.0f : x > 0.0f);
            side.smooth += wetCoefficient * (y - side.smooth);
            out[channel][i] = input[channel] + amount * (side.smooth - band);
        }
        // The right side follows the left one back to the input, unless it is in the middle of a crossfade.
        Stutter& right = sides[1].stutter;
        if (sides[0].stutter.advance() && right.fade >= 1.0f) right.restart();
        right.advance();
    }
}

}  // namespace Zel::H3M
