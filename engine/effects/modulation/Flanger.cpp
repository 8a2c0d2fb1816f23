#include "engine/effects/modulation/Flanger.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/shapers/CubicClip.h"
#include "engine/effects/common/MixLaw.h"
#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
constexpr float songOffset = 0.5f;  // cycles

const kxParameterTypeOnOff onOffType;
const kxParameterTypeSquared delayType{0, 12, "%.2f", "ms"};
const kxParameterTypeBiPercent feedbackType;
const kxParameterTypeFloat offsetType{-180, 180, "%+.0f", "deg"};
}  // namespace

const kxParameterInfo Flanger::parameters[] = {
    {Trigger, "Trigger", ParameterGroup::button, 0.0f, "Trigger", &onOffType},
    {Sync, "Sync", 0, 0.0f, "Sync", &onOffType},
    {Rate, "Rate", 0, 0.5f, "Rate", &SharedTypes::lfoRate},
    {Depth, "Depth", 0, 0.5f, "Depth", &delayType},
    {PreDelay, "PreDelay", 0, 0.25f, "Delay", &delayType},
    {Feedback, "Feedback", 0, 0.5f, "Feedback", &feedbackType},
    {Invert, "Invert", 0, 0.0f, "Invert", &onOffType},
    {LowCut, "LowCut", 0, 0.0f, "Low Cut", &SharedTypes::lowFrequency},
    {LfoWave, "LfoWave", 0, 0.0f, "LFO Wave", &SharedTypes::percent,
     "Adjust from triangle to sine wave modulation"},
    {LfoPhase, "LfoPhase", 0, 0.5f, "Offset", &offsetType},
    {Mix, "Mix", 0, 0.5f, "Mix", &SharedTypes::percent},
};
const kxParameterInfo Flanger::syncedRate = variant(parameters[Rate], &lfoDivisions.type);

Flanger::Flanger(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

const kxParameterInfo* Flanger::getParameterInfo(int32_t index) const {
    return index == Rate && isSynced() ? &syncedRate : H3Effect::getParameterInfo(index);
}

bool Flanger::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    for (Side& side : sides) {
        side.ring.prepare(int32_t(0.04f * sampleRate));
        side.lowCut.clear();
        side.wet = side.delay = side.lag = 0.0f;
        side.isInterrupted = false;
    }
    sweep.reset();
    hasTriggered = false;
    triggerLevel = 0.0f;
    reapplyParameters();
    snapSmoothers(dry, wet, feedback, depth, preDelay, stereoOffset, roundness);
    isGliding = false;
    return true;
}

// A feedback that never dies down must not go on for ever in a patch that is switched off.
bool Flanger::setProperty(uint32_t property, const void* data, int32_t size) {
    if (property != Property::patchDisabled) return H3Effect::setProperty(property, data, size);
    feedback.set(std::clamp(feedback.getTarget(), -3.0f, 3.0f));
    isGliding = true;
    return true;
}

void Flanger::notify(uint32_t, double) {
    if (isSynced()) updateRate();
}

void Flanger::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case Trigger:
            isHeld = value >= 0.5f;
            break;
        case Sync:
            updateRate();
            notifyObserver(ObserverCode::infoChanged, Rate);
            return;
        case Rate:
            updateRate();
            return;
        case Depth:
            depth.set(delayType.toPlain(value) * 0.001f * sampleRate);
            break;
        case PreDelay:
            preDelay.set(delayType.toPlain(value) * 0.001f * sampleRate);
            break;
        case Feedback:
            feedback.set((value - 0.5f) * 8.1f);
            [[fallthrough]];
        case Invert:
        case Mix:
            setMix(isHeld ? 0.5f : getParameter(Mix));
            break;
        case LowCut: {
            const float hz = value < 0.01f ? 5.0f : SharedTypes::lowFrequency.toPlain(value);
            for (Side& side : sides) side.lowCut.setFrequency(hz / sampleRate);
            return;
        }
        case LfoWave:
            roundness.set(2.0f * value);
            break;
        case LfoPhase:
            stereoOffset.set(2.0f * value - 1.0f);
            break;
        default:
            return;
    }
    isGliding = true;
}

void Flanger::updateRate() {
    const float rate = getParameter(Rate);
    cyclesPerBeat = lfoDivisions.at(rate);
    increment = 2.0f * (isSynced() ? cyclesPerBeat * float(context->beatsPerSample)
                                   : SharedTypes::lfoRate.toPlain(rate) / sampleRate);
}

// The wet sound steps back a little as the feedback makes it louder.
void Flanger::setMix(float mix) {
    const float gain = getParameter(Invert) > 0.5f ? -wetGain(mix) : wetGain(mix);
    const float square = feedback.getTarget() * feedback.getTarget();
    dry.set(dryGain(mix));
    wet.set(gain * (1.0f - 0.000122f * square * square * square));
    isGliding = true;
}

void Flanger::updateTrigger(int32_t frames) {
    if (isHeld) {
        if (triggerLevel >= 1.0f) return;
        hasTriggered = true;
        triggerLevel = 1.0f;
        setMix(0.5f);
        sweep.reset();
        for (Side& side : sides) side.isInterrupted = true;
    } else if (triggerLevel > 0.0f) {
        triggerLevel = std::max(triggerLevel - 0.5f * float(frames * context->beatsPerSample), 0.0f);
        const float mix = getParameter(Mix);
        setMix(mix + triggerLevel * triggerLevel * (0.5f - mix));
    }
}

void Flanger::Side::push(float x, float feedbackGain) {
    ring.push(lowCut.process(x + 0.25f * clipCubic(feedbackGain * wet) + 1e-8f));
}

float Flanger::Side::read(float newDelay) {
    if (isInterrupted) lag = delay - newDelay;
    isInterrupted = false;
    delay = std::max(newDelay + lag, 0.0f);
    return wet += 1.32f * (0.5f * ring.readSpread(delay) - wet);
}

void Flanger::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (!updateTail(frames, *flags, isGliding)) {
        if (followsSong())
            sweep.jumpToSong(*context, cyclesPerBeat, songOffset);
        else
            sweep.skip(double(frames) * increment);
        return;
    }
    updateTrigger(frames);
    const float pull =
        followsSong() ? sweep.pullToSong(*context, cyclesPerBeat, songOffset) / sampleRate : 0.0f;
    if (isGliding) {
        const bool depthMoves = depth.beginDelay(smoothingCoefficient);
        const bool preDelayMoves = preDelay.beginDelay(smoothingCoefficient);
        isGliding = beginSmoothers(smoothingCoefficient, dry, wet, feedback, stereoOffset, roundness) ||
                    depthMoves || preDelayMoves;
    }

    const float catchingUp = 100.0f * inverseSampleRate;
    for (int32_t i = offset; i < offset + frames; ++i) {
        const float feedbackNow = feedback.next(), depthNow = depth.next(), preDelayNow = preDelay.next();
        const float dryNow = dry.next(), wetNow = wet.next(), round = roundness.next();
        sweep.advance(increment + pull);
        const float phases[] = {sweep.get(), sweep.shifted(stereoOffset.next())};
        for (int channel = 0; channel < 2; ++channel) {
            Side& side = sides[channel];
            const float x = in[channel][i];
            side.lag -= side.lag * catchingUp;
            side.push(x, feedbackNow);
            const float triangle = std::fabs(phases[channel]), square = triangle * triangle;
            const float shape = round < 1.0f ? triangle + round * (square - triangle)
                                             : square + (round - 1.0f) * (square - square * square);
            out[channel][i] = side.read(shape * depthNow + preDelayNow) * wetNow + x * dryNow;
        }
    }
    keepTail(out, frames, *flags, offset);
}

}  // namespace Zel::H3M
