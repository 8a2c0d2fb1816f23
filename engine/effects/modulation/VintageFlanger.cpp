#include "engine/effects/modulation/VintageFlanger.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeExp rateType{0.016f, 10, "Hz", "%.2f"};
}  // namespace

const kxParameterInfo VintageFlanger::parameters[] = {
    {Rate, "Rate", 0, 0.5f, "Rate", &rateType},
    {Depth, "Depth", 0, 0.5f, "Depth", &SharedTypes::percent},
    {Feedback, "Feedback", 0, 0.5f, "Feedback", &SharedTypes::percent},
    {Headroom, "Headroom", 0, 0.5f, "Headroom", &SharedTypes::ceiling},
    {Mix, "Mix", 0, 0.5f, "Mix", &SharedTypes::percent},
};

VintageFlanger::VintageFlanger(kxDSP_Parent* owner, H3ProcessContext* context, bool hasStrongFeedback)
    : H3Effect(owner, context), hasStrongFeedback(hasStrongFeedback) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool VintageFlanger::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    reapplyParameters();
    for (DelayRing& ring : rings) ring.prepare(int32_t(0.015f * sampleRate));
    feedbackFilter.clear();
    feedbackLow = 0.0f;
    snapSmoothers(inputGain, mix);
    phase = 0.0f;
    delay = shortest;
    return true;
}

// Feedback that never decays must not go on for ever in a patch that is switched off.
bool VintageFlanger::setProperty(uint32_t property, const void* data, int32_t size) {
    if (property != Property::patchDisabled) return H3Effect::setProperty(property, data, size);
    feedbackGain = std::min(feedbackGain, 0.85f);
    return true;
}

void VintageFlanger::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Rate:
            increment = rateType.toPlain(value) / sampleRate;
            return;
        case Depth: {
            const float shallow = (1.0f - value) * (1.0f - value);
            shortest = (0.0007f * shallow + 0.0001f) * sampleRate;
            range = (0.0135f - 0.0134f * shallow) * sampleRate;
            return;
        }
        case Feedback: {
            const float strong = value <= 0.91f ? 1.1f * value : 1.0f + 1.5f * (value - 0.91f);
            const float excess = std::max(value - 0.6f, 0.0f);
            feedbackGain = hasStrongFeedback ? strong : value;
            inputGain.set(1.0f - 3.125f * excess * excess);
            return;
        }
        case Headroom:
            floor = -std::exp(2.5f * value - 4.15f);
            return;
        case Mix:
            mix.set(value);
            return;
        default:
            return;
    }
}

void VintageFlanger::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    beginSmoothers(smoothingCoefficient, inputGain, mix);
    const float slow = 25.0f / sampleRate;
    // Beyond 0.3628 the feedback is unstable.
    const float filterCoefficient = std::min(16000.0f / sampleRate, 0.3628f);

    for (int32_t i = offset; i < offset + frames; ++i) {
        const float left = in[0][i], right = in[1][i];
        const float fedBack = feedbackFilter.band * feedbackGain;
        feedbackLow += (fedBack - feedbackLow) * slow;
        const float inputNow = inputGain.next(), mixNow = mix.next();
        rings[0].push(left * inputNow + fedBack - feedbackLow);
        rings[1].push(right * inputNow + fedBack - feedbackLow);

        phase += increment;
        if (phase > 1.0f) phase -= 1.0f;
        delay += (wantedDelay() - delay) * slow;
        const float wetLeft = rings[0].read(delay), wetRight = rings[1].read(delay);

        feedbackFilter.band = std::max(feedbackFilter.band, floor);
        feedbackFilter.process(wetLeft + wetRight + 1e-8f, filterCoefficient, 2.0f);
        out[0][i] = left + (wetLeft - left) * mixNow;
        out[1][i] = right + (wetRight - right) * mixNow;
    }
    keepTail(out, frames, *flags, offset);
}

void VintageFlanger::rest(int32_t frames) {
    phase = float(wrap(phase + double(frames) * increment));
    snapSmoothers(inputGain, mix);
    delay = wantedDelay();
}

}  // namespace Zel::H3M
