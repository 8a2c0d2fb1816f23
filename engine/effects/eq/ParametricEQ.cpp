#include "engine/effects/eq/ParametricEQ.h"

#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
constexpr float meterGain = 0.2f;
}  // namespace

ParametricEQ::ParametricEQ(kxDSP_Parent* owner, H3ProcessContext* context)
    : SixBandEQ(owner, context, stereoTable),
      wideLowMidFreq(variant(stereoTable[LowMidFreq], &SharedTypes::midFrequency)) {}

bool ParametricEQ::prepare(H3ProcessContext* newContext) {
    playsThreeBands = hasThreeBands;
    SixBandEQ::prepare(newContext);
    rest(0);
    return true;
}

void ParametricEQ::setParameter(int32_t index, float value) {
    SixBandEQ::setParameter(index, value);
    if (index != LowType && index != HighType) return;
    // The gain and the Q keep their values, which now mean something else.
    for (const int32_t changed : {index - 2, index - 1}) {
        notifyObserver(ObserverCode::infoChanged, changed);
        kxDSP::setParameter(changed, getParameter(changed));
    }
}

bool ParametricEQ::hasDynamicParameterInfo(int32_t index) const {
    return index == LowGain || index == LowQ || index == HighGain || index == HighQ;
}

const kxParameterInfo* ParametricEQ::getParameterInfo(int32_t index) const {
    return index == LowMidFreq && hasThreeBands ? &wideLowMidFreq : SixBandEQ::getParameterInfo(index);
}

void ParametricEQ::followBandCount() {
    if (playsThreeBands == hasThreeBands) return;
    playsThreeBands = true;
    setParameter(LowMidFreq, getParameter(LowMidFreq));
}

void ParametricEQ::rest(int32_t frames) {
    followBandCount();
    SixBandEQ::rest(frames);
    outputLeft.clear();
    outputRight.clear();
}

void ParametricEQ::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    followBandCount();
    float *left = out[0] + offset, *right = out[1] + offset;
    if (playsThreeBands) {
        for (const Section section : {Low, LowMid, High})
            sections[section].processStereo(left, right, frames);
        return;
    }
    output.processStereo(in[0] + offset, in[1] + offset, left, right, frames);
    for (EQBand& section : sections) section.processStereo(left, right, frames);
    if (!isMetered.load(std::memory_order_relaxed)) return;
    outputLeft.addBlock(left, frames, meterGain);
    outputRight.addBlock(right, frames, meterGain);
}

bool ParametricEQ::setProperty(uint32_t property, const void* data, int32_t size) {
    if (property != 1089) return SixBandEQ::setProperty(property, data, size);
    hasThreeBands = true;
    return true;
}

const void* ParametricEQ::getProperty(uint32_t property, int32_t* size) {
    switch (property) {
        case code("omtl"):
        case code("omtr"):
            isMetered.store(true, std::memory_order_relaxed);
            return (property == code("omtl") ? outputLeft : outputRight).read(size);
        case 28: {
            const bool isPart = owner && owner->getProperty(Property::patch, size);
            return SixBandEQ::getProperty(isPart ? 27 : 0, size);
        }
        default:
            return SixBandEQ::getProperty(property, size);
    }
}

}  // namespace Zel::H3M
