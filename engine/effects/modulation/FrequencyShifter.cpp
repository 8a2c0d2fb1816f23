#include "engine/effects/modulation/FrequencyShifter.h"

#include <algorithm>

#include "engine/parameters/ContinuousTypes.h"
#include "engine/parameters/SharedTypes.h"
#include "engine/parameters/SteppedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeString modeType{"Up|Down|Up & Down|Stereo"};
const kxParameterTypeExp frequencyType{0.01f, 10000, "Hz"};
}  // namespace

const kxParameterInfo FrequencyShifter::parameters[] = {
    {Mode, "Mode", 0, 0.0f, "Mode", &modeType},
    {Freq, "Freq", 0, 0.25f, "Freq", &frequencyType},
    {Feedback, "Feedback", 0, 0.0f, "Feedback", &SharedTypes::percent},
    {Mix, "Mix", 0, 1.0f, "Mix", &SharedTypes::percent},
};

FrequencyShifter::FrequencyShifter(kxDSP_Parent* owner, H3ProcessContext* context)
    : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool FrequencyShifter::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    carrier.reset();
    reapplyParameters();
    takeDirection();
    rest(0);
    return true;
}

void FrequencyShifter::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Mode:
            wantedDirection = Direction(modeType.toStep(value));
            return;
        case Freq: {
            const float turn = 2.0f * frequencyType.toPlain(value) / sampleRate;  // 2 in a cycle
            carrier.setIncrement(turn < 2e-6f ? 0 : int32_t(std::min(turn, 0.996f) * 0x1p31f));
            return;
        }
        case Feedback:
            feedback.set(0.95f * value);
            return;
        default:
            return;
    }
}

void FrequencyShifter::takeDirection() {
    direction = wantedDirection;
    sides[0] = sides[1] = {};
}

float FrequencyShifter::shift(Side& side, float x, const QuadratureOscillator::Outputs& turn,
                              float sign) const {
    const float fedBack = feedback.get() * side.last;
    float y;
    if (direction == UpAndDown) {
        y = turn.negatedCosine * (fedBack + 2.0f * x);
    } else {
        const auto [a, b] = side.splitter.process(fedBack + x);
        y = sign * turn.sine * a + turn.negatedCosine * b;
    }
    y = std::clamp(y - side.dc, -2.0f, 2.0f);
    side.dc += y * 250.0f * inverseSampleRate;
    return side.last = y;
}

void FrequencyShifter::rest(int32_t) {
    if (direction != wantedDirection) takeDirection();
    mix.snapTo(getParameter(Mix));
    feedback.snap();
}

void FrequencyShifter::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    mix.set(direction == wantedDirection ? getParameter(Mix) : 0.0f);
    beginSmoothers(smoothingCoefficient, mix, feedback);
    if (direction != wantedDirection && mix.get() < 0.01f) takeDirection();
    for (Side& side : sides) side.splitter.flipOffset();

    const float leftSign = direction == Up ? 1.0f : -1.0f, rightSign = direction == Down ? -1.0f : 1.0f;
    for (int32_t i = offset; i < offset + frames; ++i) {
        const float left = in[0][i] + 1e-8f, right = in[1][i] + 1e-8f;
        const auto turn = carrier.next();
        const float feedbackNow = feedback.next();
        const float level = direction == UpAndDown ? 1.0f - 0.7f * feedbackNow : 1.0f;
        const float wetLeft = shift(sides[0], left, turn, leftSign) * level;
        const float wetRight = shift(sides[1], right, turn, rightSign) * level;
        const float mixNow = mix.next();
        out[0][i] = (wetLeft - left) * mixNow + left;
        out[1][i] = (wetRight - right) * mixNow + right;
    }
}

}  // namespace Zel::H3M
