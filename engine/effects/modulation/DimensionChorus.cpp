#include "engine/effects/modulation/DimensionChorus.h"

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeFloat speedType{0.1f, 1, "%.2f", "Hz"};
}  // namespace

const kxParameterInfo DimensionChorus::parameters[] = {
    {Speed, "Speed", 0, 0.5f, "Speed", &speedType},
    {Depth, "Depth", 0, 0.5f, "Depth", &SharedTypes::percent},
    {Intensity, "Intensity", 0, 0.5f, "Intensity", &SharedTypes::percent},
    {Spread, "Spread", 0, 0.5f, "Stereo Spread", &SharedTypes::percent},
    {Mix, "Mix", 0, 1.0f, "Mix", &SharedTypes::percent},
    {MonoMode, "MonoMode", 0, 0.0f, "MonoMode", &SharedTypes::onOff},
};

DimensionChorus::DimensionChorus(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, MonoMode, parameterCount);
}

bool DimensionChorus::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    reapplyParameters();
    ring.prepare(int32_t(0.0165f * sampleRate));
    triangle = highPass = previousInput = 0.0f;
    const float f = 80.0f / sampleRate;
    highPassLoss = ((1.448f * f - 3.482f) * f + 2.897f) * f;
    rest(0);
    return true;
}

void DimensionChorus::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Speed:
            triangleStep = speedType.toPlain(value) * 2.0f / sampleRate;
            return;
        case Depth:
            depth.set((0.0035f * value + 0.001f) * sampleRate);
            break;
        case Intensity:
            delay.set((0.005f * value * value + 0.005f) * sampleRate);
            break;
        case Spread:
            separation.set(2.0f * value);
            secondDelay.set(0.001f * value * sampleRate);
            break;
        case Mix:
            wet.set(0.5f * value);
            break;
        case MonoMode:
            isMono = value >= 0.5f;
            return;
        default:
            return;
    }
    isSmoothing = true;
}

float DimensionChorus::nextTriangle() {
    triangle += triangleStep;
    if (triangle * triangle >= 1.0f) {
        triangle -= 2.0f * triangleStep;
        triangleStep = -triangleStep;
    }
    return triangle;
}

void DimensionChorus::rest(int32_t) {
    snapSmoothers(delay, depth, secondDelay, wet, separation);
    isSmoothing = false;
}

void DimensionChorus::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (isSmoothing) {
        const bool gainsMove = beginChanges(smoothingCoefficient, wet, separation);
        const bool delayMoves = delay.beginDelay(smoothingCoefficient);
        const bool depthMoves = depth.beginDelay(smoothingCoefficient);
        const bool secondMoves = secondDelay.beginDelay(smoothingCoefficient);
        isSmoothing = gainsMove || delayMoves || depthMoves || secondMoves;
    }

    for (int32_t i = offset; i < offset + frames; ++i) {
        const float left = isMono ? out[0][i] : in[0][i];  // mono works in place
        const float right = isMono ? left : in[1][i];
        const float middle = 0.5f * (left + right);
        highPass = (middle + highPass - previousInput) * (1.0f - highPassLoss);
        highPass = (highPass + 1.0f) - 1.0f;  // flushes a tiny state to zero
        previousInput = middle;
        ring.push(highPass);

        const float base = delay.next() - 1.0f, swing = depth.next() * nextTriangle();
        const float first = ring.read(base - swing), second = ring.read(base + swing + secondDelay.next());
        const float wetNow = wet.next(), crossing = 1.0f - separation.next();
        out[0][i] = left - wetNow * (first + (isMono ? 1.0f : crossing) * second + highPass);
        out[1][i] = right - wetNow * (second + crossing * first + highPass);
    }
}

}  // namespace Zel::H3M
