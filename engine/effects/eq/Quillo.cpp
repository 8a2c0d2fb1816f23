#include "engine/effects/eq/Quillo.h"

#include <algorithm>
#include <cstring>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

const kxParameterInfo Quillo::parameters[] = {
    {QuilloLow, "QuilloLow", 0, 0.5f, "Low", &SharedTypes::biPercent},
    {QuilloHi, "QuilloHi", 0, 0.5f, "High", &SharedTypes::biPercent},
};

Quillo::Quillo(kxDSP_Parent* owner, H3ProcessContext* context)
    : H3Effect(owner, context), lowFrequency(0.4114f), highFrequency(0.5721f), eq(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
    eq.setParameter(ParametricEQ::LowMidIn, 0.0f);
    eq.setParameter(ParametricEQ::HighMidIn, 0.0f);
}

bool Quillo::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    moveShelves();
    return eq.prepare(newContext);
}

void Quillo::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    if (index == QuilloLow) eq.setParameter(ParametricEQ::LowGain, value);
    if (index == QuilloHi) eq.setParameter(ParametricEQ::HighGain, value);
}

void Quillo::moveShelves() {
    const auto follow = [this](int32_t parameter, const std::atomic<float>& wanted) {
        const float value = wanted.load(std::memory_order_relaxed);
        if (eq.getParameter(parameter) != value) eq.setParameter(parameter, value);
    };
    follow(ParametricEQ::LowFreq, lowFrequency);
    follow(ParametricEQ::HighFreq, highFrequency);
}

void Quillo::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    moveShelves();
    eq.process(in, out, frames, flags, offset);
}

bool Quillo::setProperty(uint32_t property, const void* data, int32_t size) {
    if (property != 2 && property != 3) return false;
    float value;
    if (!data || size != sizeof value) return true;
    std::memcpy(&value, data, sizeof value);
    (property == 2 ? highFrequency : lowFrequency)
        .store(std::clamp(value, 0.0f, 1.0f), std::memory_order_relaxed);
    return true;
}

}  // namespace Zel::H3M
