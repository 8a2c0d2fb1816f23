#include "engine/effects/eq/HighpassFilter.h"

#include "engine/parameters/ContinuousTypes.h"
#include "engine/parameters/SharedTypes.h"
#include "engine/util/Numbers.h"

namespace Zel::H3M {

namespace {

constexpr float lowestCutoff = 0.001f;  // below it the filter is open

class kxParameterTypeHPCutoff : public kxParameterTypeExp {
public:
    kxParameterTypeHPCutoff() : kxParameterTypeExp(1.0f, 1000.0f, "Hz", "%.0f") {}
    ShortText formatValue(float x) const override {
        return x < lowestCutoff ? "0" : kxParameterTypeExp::formatValue(x);
    }
    float parseText(std::string_view text, float current) const override {
        const auto number = parseFloat(text);
        if (!number) return current;
        return *number == 0.0f ? 0.0f : std::max(kxParameterTypeExp::parseText(text, current), lowestCutoff);
    }
};

const kxParameterTypeHPCutoff cutoffType;

}  // namespace

const kxParameterInfo HighpassFilter::parameters[] = {
    {Cutoff, "Cutoff", 0, 0.0f, "Cutoff", &cutoffType},
    {Resonance, "Resonance", 0, 0.0f, "Resonance", &SharedTypes::percent},
};

HighpassFilter::HighpassFilter(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool HighpassFilter::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    reapplyParameters();
    cutoff.snap();
    resonance.snap();
    tick.prepare(sampleRate, 0.001f);
    filter.reset();
    filter.setMode(StateVariableFilter::Highpass);
    rest(0);
    return true;
}

void HighpassFilter::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    if (index == Cutoff) cutoff.target = value < lowestCutoff ? 0.0f : cutoffType.toPlain(value) / sampleRate;
    if (index == Resonance) resonance.target = value;
}

// The glides pause.
void HighpassFilter::rest(int32_t) {
    inputLeft.clear();
    inputRight.clear();
}

void HighpassFilter::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    const float *inLeft = in[0] + offset, *inRight = in[1] + offset;
    float *outLeft = out[0] + offset, *outRight = out[1] + offset;
    inputLeft.addBlock(inLeft, frames);
    inputRight.addBlock(inRight, frames);
    for (int32_t i = 0; i < frames; ++i) {
        if (tick.next()) {
            cutoff.step();
            resonance.step();
            filter.setFrequencyAndResonance(cutoff.current, resonance.current);
        }
        outLeft[i] = filter.tick(0, inLeft[i]);
        outRight[i] = filter.tick(1, inRight[i]);
    }
    cutoff.endBlock();
    resonance.endBlock();
}

const void* HighpassFilter::getProperty(uint32_t property, int32_t* size) {
    switch (property) {
        case code("imtl"):
            return inputLeft.read(size);
        case code("imtr"):
            return inputRight.read(size);
        default:
            return H3Effect::getProperty(property, size);
    }
}

}  // namespace Zel::H3M
