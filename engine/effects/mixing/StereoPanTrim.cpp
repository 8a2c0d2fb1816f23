#include "engine/effects/mixing/StereoPanTrim.h"

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeString phaseType{"+|-"};
}  // namespace

const kxParameterInfo StereoPanTrim::parameters[] = {
    {LevelL, "LevelL", 0, 0.5f, "Left Level", &SharedTypes::levelTo12dB},
    {PanL, "PanL", 0, 0.0f, "Left Pan", &SharedTypes::percent},
    {PhaseLL, "PhaseLL", 0, 0.0f, "L>L Phase", &phaseType},
    {PhaseLR, "PhaseLR", 0, 0.0f, "L>R Phase", &phaseType},
    {LevelR, "LevelR", 0, 0.5f, "Right Level", &SharedTypes::levelTo12dB},
    {PanR, "PanR", 0, 1.0f, "Right Pan", &SharedTypes::percent},
    {PhaseRL, "PhaseRL", 0, 0.0f, "R>L Phase", &phaseType},
    {PhaseRR, "PhaseRR", 0, 0.0f, "R>R Phase", &phaseType},
};

StereoPanTrim::StereoPanTrim(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool StereoPanTrim::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    reapplyParameters();
    rest(0);
    return true;
}

void StereoPanTrim::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    if (index < LevelR)
        placeSide(LevelL, leftToLeft, leftToRight);
    else
        placeSide(LevelR, rightToLeft, rightToRight);
    changed = true;
}

// The parameters of a side are consecutive.
void StereoPanTrim::placeSide(int32_t first, BlockSmoother& toLeft, BlockSmoother& toRight) const {
    const float level = getParameter(first), pan = getParameter(first + 1);
    const float gain = 4.0f * level * level;
    toLeft.set((1.0f - pan) * (getParameter(first + 2) < 0.5f ? gain : -gain));
    toRight.set(pan * (getParameter(first + 3) < 0.5f ? gain : -gain));
}

void StereoPanTrim::rest(int32_t) {
    snapSmoothers(leftToLeft, leftToRight, rightToLeft, rightToRight);
    changed = false;
}

void StereoPanTrim::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (changed)
        changed = beginChanges(smoothingCoefficient, leftToLeft, leftToRight, rightToLeft, rightToRight);

    const float *inLeft = in[0] + offset, *inRight = in[1] + offset;
    float *outLeft = out[0] + offset, *outRight = out[1] + offset;
    for (int32_t i = 0; i < frames; ++i) {
        const float l = inLeft[i], r = inRight[i];
        outLeft[i] = leftToLeft.at(i) * l + rightToLeft.at(i) * r;
        outRight[i] = leftToRight.at(i) * l + rightToRight.at(i) * r;
    }
    for (BlockSmoother* gain : {&leftToLeft, &leftToRight, &rightToLeft, &rightToRight})
        gain->advance(frames);
}

}  // namespace Zel::H3M
