#include "engine/effects/modulation/VintagePhaser.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/effects/common/MixLaw.h"
#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
constexpr int32_t controlPeriod = 64;
constexpr float twoDecades = 4.605f;  // ln(100)

const kxParameterTypeExp rateType{0.1f, 10, "Hz", "%.2f"};
const kxParameterTypeExp rateOffsetType{25, 400, "%", "%.0f"};
const kxParameterTypeString offsetKindType{"Phase|Rate"};
const kxParameterTypeString modelType{"Vibe|Stone|Ninety|Tron"};
}  // namespace

const kxParameterInfo VintagePhaser::parameters[] = {
    {Rate, "Rate", 0, 0.5f, "Rate", &rateType},
    {Depth, "Depth", 0, 0.5f, "Depth", &SharedTypes::percent},
    {Feedback, "Feedback", 0, 0.0f, "Feedback", &SharedTypes::percent},
    {Offset, "Offset", 0, 0.5f, "Offset", &SharedTypes::angle},
    {OffsetType, "OffsetType", 0, 0.0f, "Offset Type", &offsetKindType},
    {Model, "Model", 0, 0.67f, "Model", &modelType},
    {Mix, "Mix", 0, 0.5f, "Mix", &SharedTypes::percent},
};
const kxParameterInfo VintagePhaser::rateOffset = variant(parameters[Offset], &rateOffsetType);

VintagePhaser::VintagePhaser(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

const kxParameterInfo* VintagePhaser::getParameterInfo(int32_t index) const {
    return index == Offset && hasOwnRate() ? &rateOffset : H3Effect::getParameterInfo(index);
}

bool VintagePhaser::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    reapplyParameters();
    tick.start(controlPeriod);
    leftSweep.reset();
    rightSweep.reset();
    rest(0);
    sides[0] = sides[1] = {};
    seam.prepare(sampleRate);
    return true;
}

void VintagePhaser::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Rate:
        case Offset:
            updateRate();
            return;
        case OffsetType:
            notifyObserver(ObserverCode::infoChanged, Offset);
            return;
        case Depth:
            updateRange();
            return;
        case Feedback:
            updateFeedback();
            return;
        case Model: {
            const bool hadSixStages = pedal == Tron;
            pedal = Pedal(modelType.toStep(value));
            updateRange();
            updateFeedback();
            if (hadSixStages == (pedal == Tron)) return;
            seam.cut();
            feedback.snap();
            for (Side& side : sides) side.feedbackLow = side.stages[4].state = side.stages[5].state = 0.0f;
            return;
        }
        case Mix:
            dry.set(dryGain(value));
            wet.set(wetGain(value));
            return;
        default:
            return;
    }
}

void VintagePhaser::updateRate() {
    const float offset = getParameter(Offset);
    increment = rateType.toPlain(getParameter(Rate)) * 2.0f * controlPeriod / sampleRate;
    rightIncrement = rateOffsetType.toPlain(offset) * 0.01f * increment;
    stereoOffset.set(2.0f * offset - 1.0f);
}

void VintagePhaser::updateRange() {
    const float x = getParameter(Depth);
    float high = 0.0f, low = 0.0f;
    switch (pedal) {
        case Vibe:
            high = ((x - x * x) * 0.4f + x) * 0.287f + 0.69f;
            low = 0.69f - 0.44f * x;
            break;
        case Stone:
            high = 0.58f * x + 0.34f;
            low = 0.34f - 0.34f * x;
            break;
        case Ninety:
            high = 0.42f * x + 0.5f;
            low = 0.5f - 0.4f * x;
            break;
        case Tron:
            high = (2.0f * x - x * x) * 0.14f + 0.77f;
            low = 0.77f - 0.56f * x;
            break;
    }
    range = high - low;
    rangeLog = twoDecades * range;
    topLog = std::log(2.0f * std::numbers::pi_v<float> / sampleRate) + twoDecades + twoDecades * high;
}

void VintagePhaser::updateFeedback() {
    const float x = getParameter(Feedback);
    const float inverted = -0.9f * (2.0f * x - x * x);
    feedback.set(pedal == Tron ? 0.4f * (x * x + x) : pedal == Stone ? inverted : 0.6f * inverted - 0.1f);
}

void VintagePhaser::moveSweeps() {
    leftSweep.advance(increment);
    if (hasOwnRate()) {
        rightSweep.advance(rightIncrement);
    } else {
        rightSweep = leftSweep;
        rightSweep.advance(stereoOffset.approach(increment));
    }
    aimSide(sides[0], leftSweep.get());
    aimSide(sides[1], rightSweep.get());
}

void VintagePhaser::aimSide(Side& side, float phase) const {
    const float triangle = std::fabs(phase), square = phase * phase;
    const float shape = pedal == Vibe   ? triangle + 0.3f * (square - triangle)
                        : pedal == Tron ? triangle + range * (square - triangle)
                                        : 2.0f * square - square * square;
    constexpr float evenStages[] = {0.03f, 1.0f, 0.39f, 1.0f};  // frequency as a share of the odd ones
    const float frequency = std::exp(topLog - rangeLog * shape);
    const float targets[] = {frequency - 1.0f, evenStages[pedal] * frequency - 1.0f};
    for (int i = 0; i < 2; ++i)  // the limit matters below 44.1 kHz, where the feedback would be unstable
        side.steps[i] = (std::min(targets[i], 0.95f) - side.coefficients[i]) / controlPeriod;
}

// The feedback enters in the middle.
float VintagePhaser::nextFourStages(Side& side, float x, float feedbackGain) const {
    const auto [odd, even] = side.coefficients;
    const float middle = side.stages[1].process(side.stages[0].process(x + 1e-8f, odd), even);
    const float third = side.stages[2].process(middle + feedbackGain * side.feedback, odd);
    return side.feedback = side.stages[3].process(third, even);
}

float VintagePhaser::nextSixStages(Side& side, float x, float feedbackGain) const {
    float y = x + 1e-8f + feedbackGain * side.feedback;
    for (Stage& stage : side.stages) y = stage.process(y, side.coefficients[0]);
    side.feedback = y - side.feedbackLow;
    side.feedbackLow += side.feedback * 750.0f * inverseSampleRate;
    return y;
}

void VintagePhaser::rest(int32_t) {
    snapSmoothers(feedback, stereoOffset, wet, dry);
}

void VintagePhaser::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    beginSmoothers(smoothingCoefficient, feedback, wet, dry);

    for (int32_t i = offset; i < offset + frames; ++i) {
        if (tick.next()) moveSweeps();
        const float feedbackNow = feedback.next(), dryNow = dry.next(), wetNow = wet.next();
        float shifted[2];
        for (int channel = 0; channel < 2; ++channel) {
            Side& side = sides[channel];
            for (int pair = 0; pair < 2; ++pair) side.coefficients[pair] += side.steps[pair];
            const float x = in[channel][i];
            shifted[channel] =
                pedal == Tron ? nextSixStages(side, x, feedbackNow) : nextFourStages(side, x, feedbackNow);
        }
        seam.apply(shifted[0], shifted[1]);
        for (int channel = 0; channel < 2; ++channel)
            out[channel][i] = in[channel][i] * dryNow + shifted[channel] * wetNow;
    }
}

}  // namespace Zel::H3M
