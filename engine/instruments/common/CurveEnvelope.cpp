#include "engine/instruments/common/CurveEnvelope.h"

#include <algorithm>

namespace Zel::H3M {

namespace {
constexpr int32_t sustainSteps = 128;  // in which the level follows its parameter
}

void CurveEnvelope::startEnvelope(const Settings& newSettings) {
    settings = newSettings;
    gate = true;
    beginCycle();
}

void CurveEnvelope::updateEnvelope(const Settings& newSettings) {
    if (stage >= FadeOut) return;
    const int32_t oldLength = stageLength();
    settings = newSettings;
    if (stage == Decay) to = settings.sustain;
    if (stageLength() == oldLength) return;
    remaining = std::max(remaining + (stageLength() - oldLength), 1);
    increment = (1.0f - phase) / float(remaining);
}

// An envelope that sustains was an ADSR until its mode changed, and would never end by itself.
void CurveEnvelope::keyUp() {
    gate = false;
    if (stage < FadeOut && (settings.mode != OneShot || stage == Sustain))
        beginStage(Release, settings.release);
}

void CurveEnvelope::releaseEnvelope(int32_t steps, const RisingCurve& curve) {
    gate = false;
    settings.releaseCurve = curve;
    beginStage(FadeOut, steps);
}

void CurveEnvelope::beginCycle() {
    output = 0.0f;
    if (settings.delay > 0)
        beginStage(Delay, settings.delay);
    else
        beginStage(Attack, settings.attack);
}

void CurveEnvelope::beginStage(Stage next, int32_t steps) {
    stage = next;
    remaining = steps;
    phase = 0.0f;
    increment = steps > 0 ? 1.0f / float(steps) : 0.0f;
    from = next == Decay ? 1.0f : output;
    to = next == Attack ? 1.0f : next == Decay || next == Sustain ? settings.sustain : 0.0f;
}

void CurveEnvelope::advanceStage() {
    if (stage == Delay)
        beginStage(Attack, settings.attack);
    else if (stage == Attack)
        beginStage(Decay, settings.decay);
    else if (settlesAtSustain())
        beginStage(Sustain, sustainSteps);
    else if (stage == Decay)
        beginStage(Release, settings.release);
    else if (settings.mode == Loop && gate)
        beginCycle();
    else
        stage = Finished;
}

// 0 for the stages that no setting times.
int32_t CurveEnvelope::stageLength() const {
    const int32_t lengths[Finished + 1] = {settings.delay, settings.attack, settings.decay, 0,
                                           settings.release};
    return lengths[stage];
}

RisingCurve CurveEnvelope::stageCurve() const {
    switch (stage) {
        case Attack:
            return settings.attackCurve;
        case Decay:
            return settings.decayCurve;
        case Release:
        case FadeOut:
            return settings.releaseCurve;
        default:
            return {};
    }
}

float CurveEnvelope::getRampValue() const {
    if (stage == Attack) return phase;
    return stage == Delay || stage == Sustain ? output : 1.0f - phase;
}

void CurveEnvelope::renderEnvelope(float* __restrict out, int32_t count) {
    while (count > 0 && stage != Finished) {
        const int32_t length = std::min(remaining + 1, count);
        if (from == to) {
            std::fill_n(out, length, to);
        } else {
            const RisingCurve curve = stageCurve();
            const float start = from, distance = to - from, step = increment;
            for (int32_t i = 0; i < length; ++i)
                out[i] = start + distance * curve.at(1.0f - float(remaining - i) * step);
        }
        remaining -= length;
        phase = 1.0f - float(remaining + 1) * increment;
        output = out[length - 1];
        out += length;
        count -= length;
        if (remaining < 0) advanceStage();
    }
    std::fill_n(out, count, 0.0f);
}

float CurveEnvelope::next() {
    float value = 0.0f;
    renderEnvelope(&value, 1);
    return value;
}

}  // namespace Zel::H3M
