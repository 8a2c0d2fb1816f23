#include "engine/effects/mixing/Gain.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/maths/Decibels.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {

constexpr float silent = 0.001f;  // the fader below this is shut

class kxParameterTypeMixerFader : public kxParameterTypeFloat {
public:
    constexpr kxParameterTypeMixerFader() : kxParameterTypeFloat(-100.0f, 24.0f, "%.2f", "dB") {}
    ShortText formatValue(float x) const override {
        return x < silent ? "-inf" : kxParameterTypeFloat::formatValue(x);
    }
};

const kxParameterTypeMixerFader faderType;

}  // namespace

const kxParameterInfo Gain::parameters[] = {{Vol, "Vol", 0, 0.806452f, "Gain", &faderType}};
const kxParameterInfo Gain::smallVol{Vol, "Vol", 0, 0.806452f, "Gain", &SharedTypes::levelTo12dB};

Gain::Gain(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool Gain::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    window.prepare(sampleRate);
    tailLength = window.getLength();
    rest(0);
    return true;
}

float Gain::getTarget() const {
    const float x = getParameter(Vol);
    if (isSmall) return 4.0f * x * x;
    return x < silent ? 0.0f : decibelsToGain(faderType.toPlain(x));
}

void Gain::rest(int32_t) {
    gain = getTarget();
    for (PeakMeter* meter : {&peakLeft, &peakRight, &loudness}) meter->clear();
}

void Gain::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    const float *inLeft = in[0] + offset, *inRight = in[1] + offset;
    float *outLeft = out[0] + offset, *outRight = out[1] + offset;
    const float target = getTarget(), speed = 100.0f / sampleRate;
    float highestLeft = 0.0f, highestRight = 0.0f, meanSquare = 0.0f;
    for (int32_t i = 0; i < frames; ++i) {
        gain += (target - gain) * speed;
        const float l = gain * inLeft[i], r = gain * inRight[i];
        highestLeft = std::max(highestLeft, l);
        highestRight = std::max(highestRight, r);
        meanSquare = window.add(0.5f * (l + r));
        outLeft[i] = l;
        outRight[i] = r;
    }
    if (std::fabs(target - gain) < 1e-6f) gain = target;
    peakLeft.add(highestLeft);
    peakRight.add(highestRight);
    loudness.set(std::sqrt(meanSquare));
}

bool Gain::setProperty(uint32_t property, const void* data, int32_t size) {
    if (property != code("smal")) return false;
    isSmall = true;
    return true;
}

const void* Gain::getProperty(uint32_t property, int32_t* size) {
    switch (property) {
        case code("omtl"):
            return peakLeft.read(size);
        case code("omtr"):
            return peakRight.read(size);
        case code("RMmt"):
            return loudness.read(size);
        default:
            return H3Effect::getProperty(property, size);
    }
}

const kxParameterInfo* Gain::getParameterInfo(int32_t index) const {
    if (index != Vol) return nullptr;
    return isSmall ? &smallVol : &parameters[Vol];
}

}  // namespace Zel::H3M
