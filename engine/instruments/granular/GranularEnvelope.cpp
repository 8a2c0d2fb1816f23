/*
 * Turns the settings into a level per step by running a chain of timed stages. start begins the
 * first stage, and render walks through it and calls advanceStage whenever its steps are used up,
 * which picks the next stage from the mode and the gate. Each stage is a straight ramp that
 * stageShape bends and scales only on output, so curves and levels may change under a running
 * stage. Until start is called the output is 0.
 */
#include "engine/instruments/granular/GranularEnvelope.h"

#include <algorithm>

namespace Zel::H3M::Granular {

namespace {
constexpr int32_t sustainSteps = 128;  // in which the level follows its parameter
}

void GranularEnvelope::start(const Settings& newSettings) {
    settings = newSettings;
    gate = true;
    output = 0.0f;
    beginCycle();
}

void GranularEnvelope::update(const Settings& newSettings) {
    const int32_t oldLength = stageLength();
    settings = newSettings;
    if (stageLength() == oldLength) return;
    // Keeps the steps already done and moves only the end. With 40 of 100 steps left, a new length
    // of 150 leaves 90, while 50 would leave -10 and so becomes 1.
    remaining = std::max(remaining + (stageLength() - oldLength), 1);
    ramp.aim(ramp.target, remaining);
}

// An envelope that sustains was an ADSR until its mode changed, and would never end by itself.
void GranularEnvelope::keyUp() {
    gate = false;
    if (stage < FadeOut && (settings.mode != OneShot || stage == Sustain))
        beginRelease(Release, settings.release);
}

void GranularEnvelope::fadeOut(int32_t steps) {
    gate = false;
    beginRelease(FadeOut, steps);
}

void GranularEnvelope::beginCycle() {
    if (settings.delay > 0)
        beginStage(Delay, 0.0f, 0.0f, settings.delay);
    else
        beginStage(Attack, 0.0f, 1.0f, settings.attack);
}

void GranularEnvelope::beginStage(Stage next, float from, float to, int32_t steps) {
    stage = next;
    remaining = steps;
    ramp.value = from;
    ramp.aim(to, steps);
}

void GranularEnvelope::beginRelease(Stage next, int32_t steps) {
    // The ramp runs from 1 to 0 and is scaled by this level, so a release continues without a jump
    // from whatever the output was.
    releaseLevel = output;
    beginStage(next, 1.0f, 0.0f, steps);
}

void GranularEnvelope::advanceStage() {
    // Only ADSR with the gate open holds at Sustain, which follows itself in short pieces. The
    // other modes go from Decay to Release, and Loop then starts again with its delay.
    if (stage == Delay)
        beginStage(Attack, 0.0f, 1.0f, settings.attack);
    else if (stage == Attack)
        beginStage(Decay, 1.0f, 0.0f, settings.decay);
    else if (stage == Sustain || (stage == Decay && settings.mode == Adsr && gate))
        beginStage(Sustain, output, settings.sustain, sustainSteps);
    else if (stage == Decay)
        beginRelease(Release, settings.release);
    else if (settings.mode == Loop && gate)
        beginCycle();
    else
        stage = Finished;
}

// 0 for the stages that no setting times.
int32_t GranularEnvelope::stageLength() const {
    // FadeOut and Finished have no entry and so read 0, which keeps update from re-timing a fade.
    const int32_t lengths[Finished + 1] = {settings.delay, settings.attack, settings.decay, 0,
                                           settings.release};
    return lengths[stage];
}

GranularEnvelope::Shape GranularEnvelope::stageShape() const {
    switch (stage) {
        case Attack:
            return {0.0f, 1.0f, settings.attackCurve};
        case Decay:
            return {settings.sustain, 1.0f - settings.sustain, settings.decayCurve};
        case Release:
            return {0.0f, releaseLevel, settings.releaseCurve};
        case FadeOut:
            return {0.0f, releaseLevel, 1.0f};
        default:
            return {0.0f, 1.0f, 0.5f};
    }
}

void GranularEnvelope::render(float* __restrict out, int32_t count) {
    while (count > 0 && stage != Finished) {
        // A stage of n steps gives n + 1 values, as both ends of its ramp are played. One of 0
        // steps gives its target alone.
        const int32_t length = std::min(remaining + 1, count);
        const auto [offset, scale, curve] = stageShape();
        for (int32_t i = 0; i < length; ++i)
            out[i] = offset + scale * bendCurve(ramp.target - float(remaining - i) * ramp.step, curve);
        remaining -= length;
        ramp.moveTo(remaining + 1);
        output = out[length - 1];
        out += length;
        count -= length;
        if (remaining < 0) advanceStage();
    }
    std::fill_n(out, count, 0.0f);
}

float GranularEnvelope::next() {
    float value = 0.0f;
    render(&value, 1);
    return value;
}

}  // namespace Zel::H3M::Granular
