#include "engine/effects/H3Effect.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/maths/Decibels.h"
#include "engine/blocks/smoothing/BlockSmoother.h"

namespace Zel::H3M {

H3Effect::H3Effect(kxDSP_Parent* owner, H3ProcessContext* context) : kxDSP(owner, context) {
    adopt(context);
}

bool H3Effect::prepare(H3ProcessContext* newContext) {
    const bool prepared = kxDSP::prepare(newContext);
    adopt(context);
    tailCounter = 0;
    return prepared;
}

void H3Effect::process(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (alwaysRenders() || updateTail(frames, *flags))
        render(in, out, frames, flags, offset);
    else
        rest(frames);
}

void H3Effect::adopt(const H3ProcessContext* source) {
    if (!source) return;
    sampleRate = source->sampleRate;
    inverseSampleRate = 1.0f / sampleRate;
    smoothingCoefficient = std::min(32.0f / sampleRate, 1.0f / float(source->blockSize));
    tailLength = int32_t(0.2f * sampleRate);
}

bool H3Effect::isSilent(const float* const* channels, int32_t frames, int32_t offset, int32_t channelCount) {
    for (int32_t channel = 0; channel < std::max(channelCount, 1); ++channel) {
        const float* samples = channels[channel] + offset;
        for (int32_t i = 0; i < frames; ++i)
            if (std::fabs(samples[i]) > 1e-6f) return false;
    }
    return true;
}

float H3Effect::gainToMeter(float gain) {
    return std::max(gainToDecibels(gain), -100.0f) * 0.01f + 1.0f;
}

float H3Effect::smoothingStep(float& current, float target) const {
    return H3M::smoothingStep(current, target, smoothingCoefficient);
}

float H3Effect::smoothingStepWithFlag(float& current, float target, bool& changed) const {
    const float step = smoothingStep(current, target);
    if (step != 0.0f) changed = true;
    return step;
}

bool H3Effect::updateTail(int32_t frames, int32_t& flags) {
    if (!(flags & ProcessFlag::inputSilent)) {
        tailCounter = tailLength;
    } else if (tailCounter > 0) {
        tailCounter -= frames;
    } else {
        flags |= ProcessFlag::outputSilent;
        return false;
    }
    flags &= ~ProcessFlag::outputSilent;
    return true;
}

void H3Effect::keepTail(const float* const* outputs, int32_t frames, int32_t flags, int32_t offset) {
    if ((flags & ProcessFlag::inputSilent) && !isSilent(outputs, frames, offset, 2)) tailCounter = tailLength;
}

void H3Effect::reapplyParameters() {
    for (int32_t index = 0; index < getParameterCount(true); ++index)
        setParameter(index, getParameter(index));
}

}  // namespace Zel::H3M
