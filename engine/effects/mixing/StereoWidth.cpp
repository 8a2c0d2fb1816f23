#include "engine/effects/mixing/StereoWidth.h"

#include <cmath>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeSquared delayType{0.0f, 8.0f, "%.1f", "ms"};
}  // namespace

const kxParameterInfo StereoWidth::parameters[] = {
    {Width, "Width", 0, 0.5f, "Width", &SharedTypes::doublePercent},
    {Low, "Low", 0, 0.5f, "Low", &SharedTypes::doublePercent},
    {Mid, "Mid", 0, 0.5f, "Mid", &SharedTypes::doublePercent},
    {High, "High", 0, 0.5f, "High", &SharedTypes::doublePercent},
    {Delay, "Delay", 0, 0.0f, "Delay", &delayType},
    {LevelTrim, "LevelTrim", 0, 0.5f, "Level Trim", &SharedTypes::levelTo12dB},
    {PanTrim, "PanTrim", 0, 0.5f, "Pan Trim", &SharedTypes::pan},
};

StereoWidth::StereoWidth(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool StereoWidth::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    delayLine.prepare(int32_t(0.01f * sampleRate));
    belowHigh = belowMid = 0.0f;
    highCoefficient = onePoleCoefficient(3600.0f / sampleRate);
    midCoefficient = onePoleCoefficient(280.0f / sampleRate);
    reapplyParameters();
    rest(0);
    return true;
}

void StereoWidth::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Width:  // scales the three bands, so observers are notified of them too
            for (const int32_t band : {Low, Mid, High}) setParameter(band, getParameter(band));
            break;
        case Low:
        case Mid:
        case High: {
            const float width = 4.0f * getParameter(Width);
            lowWidth.set(width * getParameter(Low));
            midWidth.set(width * getParameter(Mid));
            highWidth.set(width * getParameter(High));
            break;
        }
        case Delay:
            targetDelay = std::floor(0.001f * delayType.toPlain(value) * sampleRate);
            break;
        case LevelTrim:
        case PanTrim: {
            const float level = getParameter(LevelTrim), pan = getParameter(PanTrim);
            const float gain = (1.0f - 0.5858f * std::fabs(pan - 0.5f)) * 4.0f * level * level;
            leftGain.set((1.0f - pan) * gain);
            rightGain.set(pan * gain);
            break;
        }
    }
    changed = true;
}

float StereoWidth::widen(float difference) {
    belowHigh += (difference + 1e-8f - belowHigh) * highCoefficient;
    belowMid += (belowHigh - belowMid) * midCoefficient;
    return belowMid * lowWidth.next() + (belowHigh - belowMid) * midWidth.next() +
           (difference - belowHigh) * highWidth.next();
}

void StereoWidth::rest(int32_t) {
    delay = targetDelay;
    snapSmoothers(lowWidth, midWidth, highWidth, leftGain, rightGain);
    changed = false;
}

void StereoWidth::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (changed) {
        if (std::fabs(targetDelay - delay) < 0.01) delay = targetDelay;
        const bool isSmoothing =
            beginChanges(smoothingCoefficient, lowWidth, midWidth, highWidth, leftGain, rightGain);
        changed = isSmoothing || delay != targetDelay;
    }
    const double delaySpeed = 0.3 * smoothingCoefficient;

    const float *inLeft = in[0] + offset, *inRight = in[1] + offset;
    float *outLeft = out[0] + offset, *outRight = out[1] + offset;
    for (int32_t i = 0; i < frames; ++i) {
        const float middle = inLeft[i] + inRight[i];
        const float side = widen(inLeft[i] - inRight[i]);
        delay += (targetDelay - delay) * delaySpeed;
        delayLine.push(middle - side);
        outLeft[i] = (middle + side) * leftGain.next();
        outRight[i] = delayLine.read(float(delay)) * rightGain.next();
    }
}

}  // namespace Zel::H3M
