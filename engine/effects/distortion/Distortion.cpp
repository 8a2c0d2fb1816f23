#include "engine/effects/distortion/Distortion.h"

#include <cmath>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
constexpr float clipLimit = 0.25f;

const kxParameterTypeString modeType{"Hard|Soft|Wrap"};
const kxParameterTypeSquared driveType{0, 60, "%.0f", "dB"};
}  // namespace

const kxParameterInfo Distortion::parameters[] = {
    {Mode, "Mode", 0, 0.0f, "Mode", &modeType, nullptr, ParameterFlags::character},
    {PreShape, "PreShape", 0, 0.5f, "Pre-Shape", &SharedTypes::biPercent},
    {Drive, "Drive", 0, 0.5f, "Drive", &driveType},
    {Headroom, "Headroom", 0, 0.5f, "Threshold", &SharedTypes::ceiling},
    {Bias, "Bias", 0, 0.0f, "Edge", &SharedTypes::percent, "Adjust dc bias for asymetric clipping"},
    {HighCut, "HighCut", 0, 1.0f, "High Cut", &SharedTypes::highFrequency},
    {Output, "Output", 0, 1.0f, "Output", &SharedTypes::percent},
    {Stereo, "Stereo", 0, 0.0f, "Stereo", &SharedTypes::onOff},
    {Mix, "Mix", 0, 1.0f, "Mix", &SharedTypes::percent},
};

Distortion::Distortion(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool Distortion::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    preShapeCoefficient = onePoleCoefficient(600.0f / sampleRate);
    slopeCoefficient = 300.0f / sampleRate;
    slopeScale = 1.3e-4f * sampleRate;
    dcCoefficient = 100.0f / sampleRate;
    sides[0] = sides[1] = {};
    reapplyParameters();
    rest(0);
    seam.prepare(sampleRate);
    return true;
}

void Distortion::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Mode:
            curve.set(220.0f * value);
            break;
        case PreShape:
            preShape.set(value);
            break;
        case Drive:
        case Headroom:
        case Output:
            updateGains();
            break;
        case Bias:
            for (Side& side : sides) side.bias.set(1e-8f - clipLimit * value);
            break;
        case HighCut: {  // near its end the low-pass turns into a lift of the highest sounds
            const float k = onePoleCoefficient(SharedTypes::highFrequency.toPlain(value) / sampleRate);
            highCut.set(value > 0.75f ? k + (value - 0.75f) * 4.0f * (1.5f - k) : k);
            break;
        }
        case Stereo: {
            const bool wasStereo = isStereo;
            seam.change(isStereo, SharedTypes::onOff.toStep(value) != 0);
            if (isStereo && !wasStereo) startRightSide();
            break;
        }
        case Mix:
            mix.set(value * value);
            break;
        default:
            return;
    }
    isSmoothing = true;
}

// The threshold lifts the sound into the clipper and takes it down again after it.
void Distortion::updateGains() {
    const float drive = getParameter(Drive), output = getParameter(Output);
    const float threshold = (getParameter(Headroom) - 1.0f) * 2.3f;
    for (Side& side : sides) side.inputGain.set(std::exp(6.9f * drive * drive - threshold));
    outputGain.set(std::exp(threshold) * 2.0f * output * output + 1e-5f);
}

// Its drive comes up from nothing, at the rest level of the left side.
void Distortion::startRightSide() {
    Side right;
    right.inputGain = sides[0].inputGain;
    right.inputGain.startFrom(0.0f);
    right.bias = sides[0].bias;
    right.clipper.setup(clipLimit, right.bias.get());
    right.dc = sides[0].dc;
    sides[1] = right;
}

void Distortion::settleAtRest() {
    for (Side& side : sides) {
        side.bias.snap();
        side.clipper.setup(clipLimit, side.bias.get());
        side.dc = bend(side.bias.get());
    }
}

bool Distortion::beginBlock() {
    bool moves = beginChanges(smoothingCoefficient, mix, preShape, outputGain, highCut, curve);
    for (Side& side : sides) {
        const float target = side.inputGain.getTarget();
        if (std::fabs(side.inputGain.get() - target) < 0.001f * target) side.inputGain.snap();
        moves |= beginChanges(smoothingCoefficient, side.inputGain, side.bias);
    }
    return moves;
}

float Distortion::bend(float y) const {
    const float amount = curve.get(), square = y * y;
    y += (0.5f * square - 0.1f) * square * y * amount;
    return y + 0.006f * y * amount;
}

inline float Distortion::distort(Side& side, float x) {
    // Below the middle the highs go, above it the lows.
    const float low = side.preShape.low;
    const float highs = side.preShape.process(x + 1e-8f, preShapeCoefficient, 1.0f) + low;
    const float lows = side.preShape.band + side.preShape.low;
    const float shaped = highs + preShape.get() * (lows - highs) - 0.5f * side.preShape.low;

    float driven = shaped * side.inputGain.next() + side.bias.next();
    const float slope = std::fabs(driven - side.lastDriven);
    side.lastDriven = driven;
    side.steepness += slopeCoefficient * (slope * slopeScale + 0.5f - side.steepness);
    if (side.steepness > 1.0f) driven /= side.steepness;

    float y = side.clipper.process(driven);
    if (isBent) y = bend(y);
    side.dc += dcCoefficient * (y - side.dc);
    return side.lowPass += highCut.get() * ((y - side.dc) * outputGain.get() - side.lowPass);
}

void Distortion::rest(int32_t) {
    snapSmoothers(mix, preShape, outputGain, highCut, curve);
    for (Side& side : sides) side.inputGain.snap();
    settleAtRest();
    isSmoothing = false;
}

void Distortion::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (isSmoothing) isSmoothing = beginBlock();
    isBent = curve.get() + curve.getTarget() != 0.0f;

    for (int32_t i = offset; i < offset + frames; ++i) {
        const float left = in[0][i], right = in[1][i];
        const float mixNow = mix.next();
        for (BlockSmoother* smoother : {&preShape, &outputGain, &highCut, &curve}) smoother->next();
        float wetLeft = distort(sides[0], isStereo ? left : (left + right) * 0.5f);
        float wetRight = isStereo ? distort(sides[1], right) : wetLeft;
        seam.apply(wetLeft, wetRight);
        out[0][i] = left + mixNow * (wetLeft - left);
        out[1][i] = right + mixNow * (wetRight - right);
    }
}

}  // namespace Zel::H3M
