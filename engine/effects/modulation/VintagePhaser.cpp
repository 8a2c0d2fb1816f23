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
        case Model:
            setPedal(Pedal(modelType.toStep(value)));
            return;
        case Mix:
            dry.set(dryGain(value));
            wet.set(wetGain(value));
            return;
        default:
            return;
    }
}

// One pedal turns smoothly into another: the stages glide, and those that only the Tron has fade in or out.
void VintagePhaser::setPedal(Pedal newPedal) {
    if (newPedal == pedal) return;
    pedal = newPedal;
    pace.startFrom(0.0f);
    if (tronShare.get() == 0.0f)
        for (Side& side : sides) side.tron = {};
    tronShare.set(pedal == Tron ? 1.0f : 0.0f);
    updateRange();
    updateFeedback();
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
    middleFeedback.set(pedal == Tron ? 0.0f : pedal == Stone ? inverted : 0.6f * inverted - 0.1f);
    tronFeedback.set(pedal == Tron ? 0.4f * (x * x + x) : 0.0f);
}

void VintagePhaser::moveSweeps() {
    pace.approach(0.05f);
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
        side.steps[i] = pace.get() * (std::min(targets[i], 0.95f) - side.coefficients[i]) / controlPeriod;
}

float VintagePhaser::shift(Side& side, float x) const {
    const auto [odd, even] = side.coefficients;
    const float tronGain = tronFeedback.get(), share = tronShare.get();
    auto& [first, second, third, fourth] = side.stages;
    TronStages& tron = side.tron;

    float y = x + 1e-8f;
    if (tronGain != 0.0f) y += tronGain * tron.feedback;
    y = second.process(first.process(y, odd), even);
    if (middleFeedback.get() != 0.0f) y += middleFeedback.get() * side.output;
    y = fourth.process(third.process(y, odd), even);
    if (share != 0.0f) {
        const float sixth = tron.stages[1].process(tron.stages[0].process(y, odd), even);
        if (share == 1.0f)
            y = sixth;
        else
            y += share * (sixth - y);
        tron.feedback = y - tron.feedbackLow;
        tron.feedbackLow += tron.feedback * 750.0f * inverseSampleRate;
    }
    return side.output = y;
}

void VintagePhaser::rest(int32_t) {
    snapSmoothers(middleFeedback, tronFeedback, tronShare, pace, stereoOffset, wet, dry);
}

void VintagePhaser::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    beginSmoothers(smoothingCoefficient, middleFeedback, tronFeedback, tronShare, wet, dry);

    for (int32_t i = offset; i < offset + frames; ++i) {
        if (tick.next()) moveSweeps();
        for (BlockSmoother* smoother : {&middleFeedback, &tronFeedback, &tronShare}) smoother->next();
        const float dryNow = dry.next(), wetNow = wet.next();
        for (int channel = 0; channel < 2; ++channel) {
            Side& side = sides[channel];
            for (int pair = 0; pair < 2; ++pair) side.coefficients[pair] += side.steps[pair];
            const float x = in[channel][i];
            out[channel][i] = x * dryNow + shift(side, x) * wetNow;
        }
    }
}

}  // namespace Zel::H3M
