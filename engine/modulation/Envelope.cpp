#include "engine/modulation/Envelope.h"

#include <algorithm>
#include <cmath>

#include "engine/modulation/EnvelopeTypes.h"

namespace Zel::H3M {

namespace {
constexpr H3EnvelopeTime stageTime{100.0f};
constexpr H3EnvelopeTime delayTime{5.0f};
}  // namespace

// Settings

void EnvelopeParams::setParameter(int32_t parameter, float x) {
    using enum EnvelopeStage;
    const float amount = 1.0f - 2.0f * x;  // none at 0.5
    ++changes;
    // clang-format off
    switch (parameter) {
        case InitLevel: initialLevel = x * x; break;
        case Parameter::Attack: at(Attack).time = x; break;
        case AttackVel: at(Attack).velocity = amount; break;
        case AttackCurve: at(Attack).curve = x; break;
        case AttackLevel: at(Attack).level = x * x; break;
        case Parameter::Hold: at(Hold).time = x; break;
        case HoldVel: at(Hold).velocity = amount; break;
        case HoldCurve: at(Hold).curve = x; break;
        case HoldLevel: at(Hold).level = x * x; break;
        case Parameter::Decay: at(Decay).time = x; break;
        case DecayVel: at(Decay).velocity = amount; break;
        case DecayCurve: at(Decay).curve = x; break;
        case Parameter::Sustain: sustain = x; break;
        case SustainVel: sustainVelocity = amount; break;
        case Parameter::Release: at(Release).time = x; break;
        case ReleaseVel: at(Release).velocity = amount; break;
        case ReleaseCurve: at(Release).curve = x; break;
        case ReleaseKey: releaseKeyTracking = amount; break;
        case EnvKeytrack: keyTracking = amount; break;
        case VelSens: softestLog = -11.0524f * x * x; break;  // 96 dB at 1
        case VelCurve: velocityCurve = int32_t(x * 5.9f); break;
        case Sync: sync = x >= 0.5f; break;
        case Overlap: at(QuickRelease).time = x * 0.5f; break;
        case Fade: setFade(x); break;
        case FadeCurve: at(Sustain).curve = x; break;
        case Delay: delaySeconds = delayTime.toPlain(x); break;
    }
    // clang-format on
}

void EnvelopeParams::setFade(float x) {
    Stage& fade = at(EnvelopeStage::Sustain);
    if (x >= 0.49f && x <= 0.51f) {
        fade.time = 0.0f;
        fade.level = -1.0f;
        return;
    }
    const Stage& decay = at(EnvelopeStage::Decay);
    fade = {x < 0.5f ? 2.0f * x : 2.0f * (1.0f - x), decay.velocity, decay.curve, x < 0.5f ? 0.0f : 1.0f};
}

float EnvelopeParams::levelOfVelocity(float v) const {
    if (velocityCurve == 5) return std::exp((1.0f - v) * softestLog);  // linear in decibels
    const float curves[] = {1.0f - v * v, v, (v + v * v) * 0.5f, v * v, v * v * v};
    const float softest = std::exp(softestLog);
    return softest + (1.0f - softest) * curves[std::clamp(velocityCurve, 0, 4)];
}

// One voice

float EnvelopeState::start(const EnvelopeParams& settings, float velocity, float newKey) {
    params = &settings;
    seenChanges = params->changes;
    latched = false;
    velocityOffset = velocity - 1.0f;
    velocityLevel = params->levelOfVelocity(velocity);
    key = newKey;
    keyTime = std::exp(key * params->keyTracking);
    delayTicks = params->delaySeconds * params->controlRate;
    elapsedTicks = 0.0f;
    gate = 1.0f;
    target = params->initialLevel * velocityLevel;
    enterStage(EnvelopeStage::Attack);
    return level();
}

float EnvelopeState::tick() {
    if (isDelayed()) {
        elapsedTicks += 1.0f;
        return 0.0f;
    }
    position = position * multiplier + increment;
    if (position < 0.0) {
        if (stage == EnvelopeStage::Sustain) {
            position = 0.0;  // the fade has arrived
        } else {
            enterStage(EnvelopeStage(int32_t(stage) + 1));
        }
    }
    return level();
}

void EnvelopeState::release(bool force) {
    if (latched && !force) return;
    timeOffsets[int32_t(EnvelopeStage::QuickRelease)] = 0.0f;
    enterStage(force ? EnvelopeStage::QuickRelease : EnvelopeStage::Release);
}

void EnvelopeState::refresh() {
    if (hasEnded() || seenChanges == params->changes) return;
    if (stage == EnvelopeStage::Sustain && params->hasFade())
        return;  // looked at again when the fade is gone
    seenChanges = params->changes;
    if (stage == EnvelopeStage::QuickRelease) return;
    const bool hasNewTarget =
        stage != EnvelopeStage::Attack && stage != EnvelopeStage::Release && levelOf(stage) != target;
    if (stage == EnvelopeStage::Sustain) {
        if (!hasNewTarget) return;
        target = level();
        enterStage(EnvelopeStage::Decay);
        return;
    }
    if (hasNewTarget) rampFrom(target + span * float(position), levelOf(stage));
    setCurve(ticksOf(stage));
}

// The level at which a stage up to the sustain ends.
float EnvelopeState::levelOf(EnvelopeStage which) const {
    if (which < EnvelopeStage::Decay) return params->at(which).level * velocityLevel;
    const float root = std::clamp(params->sustain + params->sustainVelocity * velocityOffset, 0.0f, 1.0f);
    return root * root * velocityLevel;
}

double EnvelopeState::ticksOf(EnvelopeStage which) const {
    const bool isFade = which == EnvelopeStage::Sustain;
    const EnvelopeParams::Stage& settings = params->at(which);
    const float offset = timeOffsets[int32_t(isFade ? EnvelopeStage::Decay : which)];
    const float time = settings.time + settings.velocity * velocityOffset + offset;
    const float seconds = stageTime.toPlain(std::clamp(time, 0.0f, 1.0f)) * keyTime;
    return double(seconds) * params->controlRate * (params->sync && !isFade ? params->tempoScale : 1.0f);
}

// Sends the position from 1 below 0 in this many ticks, along the stage's curve.
void EnvelopeState::setCurve(double ticks) {
    constexpr double steepest = 9.2103405;  // ln 10000
    const double bend = (double(params->at(stage).curve) - 0.5) * 2.0;
    ticks = std::max(ticks, 0.999);  // a stage without length ends at the first tick
    if (std::abs(bend) <= 0.05) {
        multiplier = 1.0;
        increment = -1.0 / ticks;
    } else {
        multiplier = std::exp(steepest * bend / ticks);
        increment = std::expm1(steepest * bend / ticks) / std::expm1(-steepest * bend);
    }
}

void EnvelopeState::rampFrom(float from, float to) {
    target = to;
    span = from - to;
    position = 1.0;
}

void EnvelopeState::enterStage(EnvelopeStage next) {
    stage = next;
    if (stage >= EnvelopeStage::Ended) return end();
    if (stage >= EnvelopeStage::Release) return enterRelease();
    if (stage == EnvelopeStage::Sustain) return enterSustain();
    if (stage == EnvelopeStage::Hold && ticksOf(stage) <= 0.0) stage = EnvelopeStage::Decay;
    const double ticks = ticksOf(stage);
    float from = target;
    if (stage == EnvelopeStage::Attack && ticks < 1.0)  // too short to be heard as a rise
        from += (levelOf(stage) - from) * float((1.0 - ticks) * (1.0 - ticks));
    rampFrom(from, levelOf(stage));
    setCurve(ticks);
}

void EnvelopeState::enterSustain() {
    if (latched || (target <= 0.0f && !params->hasFade())) return enterStage(EnvelopeStage::Release);
    if (params->hasFade()) {
        rampFrom(target, params->at(stage).level);
        setCurve(ticksOf(stage));
    } else {
        rampFrom(target, target);
        multiplier = 1.0;
        increment = 0.0;
    }
}

void EnvelopeState::enterRelease() {
    gate = 0.0f;
    position = std::max(position, 0.0);
    const float from = level();
    if (from <= 0.0f) return enterStage(EnvelopeStage::Ended);
    keyTime = std::exp(key * params->releaseKeyTracking);
    rampFrom(from, 0.0f);
    setCurve(ticksOf(stage));
}

void EnvelopeState::end() {
    stage = EnvelopeStage::Ended;
    rampFrom(0.0f, 0.0f);
    multiplier = 1.0;
    increment = 0.0;
}

}  // namespace Zel::H3M
