#include "engine/instruments/common/LfoState.h"

#include <utility>

namespace Zel::H3M {

const kxParameterTypeString LfoState::shapeChoices{
    "Sine|Triangle|Ramp Up|Ramp Down|Square|RND1|RND2|Pitch Stepper"};
const kxParameterTypeInt LfoState::lfoStepCountType{2, mostSteps};
const kxParameterTypeInt LfoState::lfoStepValueType{-24, 24, "%+d", "semi", 12};

void LfoState::restart(int32_t delayTicks, int32_t fadeTicks) {
    cycle.phase = -1.0f;
    stopped = false;
    delayCounter = delayTicks;
    fade = fadeTicks > 0 ? 0.0f : 1.0f;
    fadeIncrement = fadeTicks > 0 ? 1.0f / float(fadeTicks) : 0.0f;
}

void LfoState::setShape(int32_t newShape) {
    if (std::exchange(shape, newShape) != newShape) drawRandom();
}

void LfoState::drawRandom() {
    if (isRandom()) cycle.drawRandom();
}

void LfoState::setDirection(int32_t direction) {
    directionScale = direction == Up ? 1.0f : direction == Down ? -1.0f : 2.0f;
    directionOffset = direction == Both ? -1.0f : 0.0f;
}

void LfoState::setOneShot(bool on) {
    oneShot = on;
    stopped = stopped && on;
}

// wave: from the phase to 0..1.
template <class Wave>
void LfoState::play(Wave wave, float* __restrict out, int32_t ticks) {
    const bool drawsRandom = isRandom();
    float output = lastOutput, level = fade;  // copies can stay in registers
    for (int32_t i = 0; i < ticks; ++i) {
        stopped |= oneShot && cycle.isAtEnd();
        const float phase = cycle.tick(drawsRandom);
        if (!stopped) {
            output = (wave(phase) * directionScale + directionOffset) * depth * level;
            level = std::min(level + fadeIncrement, 1.0f);
        }
        out[i] = output;
    }
    lastOutput = output;
    fade = level;
}

float LfoState::tick() {
    float value = 0.0f;
    render(&value, 1);
    return value;
}

void LfoState::render(float* out, int32_t ticks) {
    const int32_t silent = std::min(ticks, delayCounter);
    std::fill_n(out, silent, 0.0f);
    delayCounter -= silent;
    out += silent;
    ticks -= silent;
    switch (shape) {
        case Sine:
            return play([](float phase) { return 0.5f - 2.0f * phase * (1.0f - std::abs(phase)); }, out,
                        ticks);
        case Triangle:
            return play([](float phase) { return 1.0f - std::abs(phase); }, out, ticks);
        case RampUp:
            return play([](float phase) { return (phase + 1.0f) * 0.5f; }, out, ticks);
        case RampDown:
            return play([](float phase) { return 1.0f - (phase + 1.0f) * 0.5f; }, out, ticks);
        case Square:
            return play([](float phase) { return phase < 0.0f ? 0.0f : 1.0f; }, out, ticks);
        case Rnd1:
            return play([&](float) { return cycle.random; }, out, ticks);
        case Rnd2:
            return play([&](float phase) { return cycle.smoothRandomAt(phase); }, out, ticks);
        case PitchStepper:
            // Just below 1, phase + 1 rounds to 2.
            return play(
                [&](float phase) {
                    const auto step = int32_t((phase + 1.0f) * float(stepCount) * 0.5f);
                    return steps[size_t(std::min(step, stepCount - 1))];
                },
                out, ticks);
        default:
            return play([](float) { return 0.5f; }, out, ticks);
    }
}

void LfoState::skip(int32_t ticks) {
    cycle.phase += float(ticks) * cycle.increment;
    if (!cycle.isAtEnd()) return;
    cycle.phase = std::fmod(cycle.phase + 1.0f, 2.0f) - 1.0f;
    drawRandom();
}

}  // namespace Zel::H3M
