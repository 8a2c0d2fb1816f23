#include "engine/effects/chains/QuarlMKII.h"

#include <algorithm>
#include <cmath>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {

// The frequency of a filter that is off at one end of its range.
class kxParameterTypeCut : public kxParameterTypeExp {
public:
    kxParameterTypeCut(float min, float max, float off)
        : kxParameterTypeExp(min, max, "Hz", "%.0f"), off(off) {}
    ShortText formatValue(float x) const override {
        return isOff(x) ? "Off" : kxParameterTypeExp::formatValue(x);
    }
    ShortText formatUnit(float x) const override { return isOff(x) ? "" : kxParameterTypeExp::formatUnit(x); }
    float parseText(std::string_view text, float current) const override {
        return text.starts_with("Off") ? off : kxParameterTypeExp::parseText(text, current);
    }
    bool isOff(float x) const { return std::fabs(x - off) < 0.01f; }

private:
    float off;  // 0 or 1
};

const kxParameterTypeCut highPassType{20.0f, 6000.0f, 0.0f};
const kxParameterTypeCut lowPassType{200.0f, 20000.0f, 1.0f};

}  // namespace

const kxParameterInfo QuarlMKII::parameters[] = {
    {VibOn, "VibOn", 0, 0.0f, "Pitch Mods On", &SharedTypes::onOff},
    {DistOn, "DistOn", 0, 0.0f, "Distortion On", &SharedTypes::onOff},
    {DigitalOn, "DigitalOn", 0, 0.0f, "Digital Mods On", &SharedTypes::onOff},
    {NoiseOn, "NoiseOn", 0, 0.0f, "Vinyl Noise On", &SharedTypes::onOff},
    {VolOn, "VolOn", 0, 0.0f, "Volume Mods On", &SharedTypes::onOff},
    {EQOn, "EQOn", 0, 0.0f, "Timbre Mods On", &SharedTypes::onOff},
    {GlobalDepth, "GlobalDepth", 0, 1.0f, "Intensity", &SharedTypes::percent},
    {GlobalGain, "GlobalGain", 0, 0.707f, "Global Gain", &SharedTypes::levelTo6dB},
    {GlobalHP, "GlobalHP", 0, 0.0f, "Global High-Pass", &highPassType},
    {GloablLP, "GloablLP", 0, 1.0f, "Global Low-Pass", &lowPassType},  // so spelled in patches
    {GlobalWidth, "GlobalWidth", 0, 0.5f, "Global Width", &SharedTypes::doublePercent},
};

QuarlMKII::QuarlMKII(kxDSP_Parent* owner, H3ProcessContext* context)
    : H3Effect(owner, context),
      vibrato(owner, context),
      distortion(owner, context),
      digital(owner, context),
      noise(owner, context),
      volume(owner, context),
      timbre(owner, context),
      stages{BypassableEffect(vibrato), BypassableEffect(distortion), BypassableEffect(digital),
             BypassableEffect(noise),   BypassableEffect(volume),     BypassableEffect(timbre)} {
    registerParameters(parameters, ownCount, ownCount);
}

bool QuarlMKII::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    highPass.prepare(sampleRate);
    lowPass.prepare(sampleRate);
    for (int32_t index = 0; index < ownCount; ++index) setParameter(index, getParameter(index));
    for (BypassableEffect& stage : stages) stage.prepare(newContext, sampleRate);
    rest(0);
    meters.clear();
    return true;
}

void QuarlMKII::idle() {
    for (BypassableEffect& stage : stages) stage.effect.idle();
    H3Effect::idle();
}

QuarlMKII::Place QuarlMKII::find(int32_t index) const {
    index -= ownCount;
    if (index < 0) return {};
    for (const BypassableEffect& stage : stages) {
        const int32_t count = stage.effect.getParameterCount(false);
        if (index < count) return {&stage.effect, index};
        index -= count;
    }
    return {};
}

int32_t QuarlMKII::getParameterCount(bool) const {
    int32_t count = ownCount;
    for (const BypassableEffect& stage : stages) count += stage.effect.getParameterCount(false);
    return count;
}

const kxParameterInfo* QuarlMKII::getParameterInfo(int32_t index) const {
    if (index >= 0 && index < ownCount) return &parameters[index];
    const Place place = find(index);
    return place.effect ? place.effect->getParameterInfo(place.index) : nullptr;
}

float QuarlMKII::getParameter(int32_t index) const {
    if (index >= 0 && index < ownCount) return H3Effect::getParameter(index);
    const Place place = find(index);
    return place.effect ? place.effect->getParameter(place.index) : 0.0f;
}

void QuarlMKII::resetParametersToDefaults() {
    for (BypassableEffect& stage : stages) stage.effect.resetParametersToDefaults();
}

void QuarlMKII::setParameter(int32_t index, float value) {
    if (index >= 0 && index < ownCount) {
        H3Effect::setParameter(index, value);
        setOwnParameter(index, value);
        return;
    }
    const Place place = find(index);
    if (!place.effect) return;
    if (place.effect == &distortion) {  // a jump in level must not open the noise
        if (place.index == ProfiledDistortion::DistMasterDrive) noise.setProperty(code("redu"), nullptr, 0);
        if (place.index == ProfiledDistortion::DistModel) noise.setProperty(code("red2"), nullptr, 0);
    }
    place.effect->setParameter(place.index, value);
    notifyObserver(ObserverCode::parameterChanged, index, value);
}

void QuarlMKII::setOwnParameter(int32_t index, float value) {
    switch (index) {
        case GlobalDepth:
            setDepth(std::pow(value, 0.6f));
            return;
        case GlobalGain:
            gain.set(2.0f * value * value);
            return;
        case GlobalHP:
            highPass.setFrequency(highPassType.toPlain(value));
            highPassBlend.set(highPassType.isOff(value) ? 0.0f : 1.0f);
            return;
        case GloablLP:
            lowPass.setFrequency(lowPassType.toPlain(value));
            lowPassBlend.set(lowPassType.isOff(value) ? 0.0f : 1.0f);
            return;
        case GlobalWidth:
            width.set(2.0f * value);
            return;
        default:
            stages[index - VibOn].setOn(value > 0.5f);
            return;
    }
}

void QuarlMKII::setDepth(float depth) {
    noise.setProperty(code("redu"), nullptr, 0);
    for (BypassableEffect& stage : stages) {
        const int32_t depthOffset = stage.effect.getParameterCount(false);  // the first hidden one, in each
        stage.effect.setParameter(depthOffset, depth);
    }
}

void QuarlMKII::rest(int32_t) {
    snapSmoothers(gain, width, highPassBlend, lowPassBlend);
    highPass.settle();
    lowPass.settle();
}

void QuarlMKII::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    float *left = out[0] + offset, *right = out[1] + offset;
    if (in[0] != out[0]) std::copy_n(in[0] + offset, frames, left);
    if (in[1] != out[1]) std::copy_n(in[1] + offset, frames, right);

    // The input meters follow the upper half of the wave.
    for (int32_t i = 0; i < frames; ++i) {
        meters.inputLeft.add(left[i]);
        meters.inputRight.add(right[i]);
    }
    // What an effect adds to silence is signal for the effects after it.
    bool isSilent = *flags & ProcessFlag::inputSilent;
    for (BypassableEffect& stage : stages) isSilent = stage.process(out, frames, offset, isSilent);

    int32_t stageFlags = isSilent ? ProcessFlag::inputSilent : 0;
    if (!updateTail(frames, stageFlags)) {
        *flags |= ProcessFlag::outputSilent;
        return rest(frames);
    }
    *flags &= ~ProcessFlag::outputSilent;
    playGlobalStage(left, right, frames);
    meters.addOutput(left, right, frames);
}

void QuarlMKII::playGlobalStage(float* left, float* right, int32_t frames) {
    beginSmoothers(smoothingCoefficient, gain, width, highPassBlend, lowPassBlend);
    for (int32_t i = 0; i < frames; ++i) {
        const float gainNow = gain.next();
        float l = gainNow * left[i], r = gainNow * right[i], filteredLeft = l, filteredRight = r;
        highPass.process(filteredLeft, filteredRight);
        const float highPassed = highPassBlend.next();
        l += highPassed * (filteredLeft - l);
        r += highPassed * (filteredRight - r);
        filteredLeft = l;
        filteredRight = r;
        lowPass.process(filteredLeft, filteredRight);
        const float lowPassed = lowPassBlend.next();
        l += lowPassed * (filteredLeft - l);
        r += lowPassed * (filteredRight - r);
        const float middle = 0.5f * (l + r), side = 0.5f * (l - r) * width.next();
        left[i] = middle + side;
        right[i] = middle - side;
    }
}

}  // namespace Zel::H3M
