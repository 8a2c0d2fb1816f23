#include "engine/effects/modulation/Flanger.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/blocks/shapers/CubicClip.h"
#include "engine/effects/common/MixLaw.h"
#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
constexpr float songOffset = 0.5f;  // cycles

const kxParameterTypeSquared delayType{0, 12, "%.2f", "ms"};
}  // namespace

const kxParameterInfo Flanger::parameters[] = {
    {Trigger, "Trigger", ParameterGroup::button, 0.0f, "Trigger", &SharedTypes::onOff},
    {Sync, "Sync", 0, 0.0f, "Sync", &SharedTypes::onOff},
    {Rate, "Rate", 0, 0.5f, "Rate", &SharedTypes::lfoRate},
    {Depth, "Depth", 0, 0.5f, "Depth", &delayType},
    {PreDelay, "PreDelay", 0, 0.25f, "Delay", &delayType},
    {Feedback, "Feedback", 0, 0.5f, "Feedback", &SharedTypes::biPercent},
    {Invert, "Invert", 0, 0.0f, "Invert", &SharedTypes::onOff},
    {LowCut, "LowCut", 0, 0.0f, "Low Cut", &SharedTypes::lowFrequency},
    {LfoWave, "LfoWave", 0, 0.0f, "LFO Wave", &SharedTypes::percent,
     "Adjust from triangle to sine wave modulation"},
    {LfoPhase, "LfoPhase", 0, 0.5f, "Offset", &SharedTypes::angle},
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
    isSmoothing = false;
    return true;
}

// Feedback that never decays must not go on for ever in a patch that is switched off.
bool Flanger::setProperty(uint32_t property, const void* data, int32_t size) {
    if (property != Property::patchDisabled) return H3Effect::setProperty(property, data, size);
    feedback.set(std::clamp(feedback.getTarget(), -3.0f, 3.0f));
    isSmoothing = true;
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
    isSmoothing = true;
}

void Flanger::updateRate() {
    const float rate = getParameter(Rate);
    cyclesPerBeat = lfoDivisions.at(rate);
    increment = 2.0f * (isSynced() ? cyclesPerBeat * float(context->beatsPerSample)
                                   : SharedTypes::lfoRate.toPlain(rate) / sampleRate);
}

// The wet sound is turned down a little as the feedback makes it louder.
void Flanger::setMix(float mix) {
    const float gain = getParameter(Invert) > 0.5f ? -wetGain(mix) : wetGain(mix);
    const float square = feedback.getTarget() * feedback.getTarget();
    dry.set(dryGain(mix));
    wet.set(gain * (1.0f - 0.000122f * square * square * square));
    isSmoothing = true;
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

void Flanger::Side::applyLag(float* delays, int32_t frames, float catchingUp) {
    if (lag == 0.0f && !isInterrupted) {
        for (int32_t i = 0; i < frames; ++i) delays[i] = std::max(delays[i], 0.0f);
    } else {
        for (int32_t i = 0; i < frames; ++i) {
            lag = std::exchange(isInterrupted, false) ? delay - delays[i] : lag - lag * catchingUp;
            delays[i] = std::max(delays[i] + lag, 0.0f);
        }
        if (std::fabs(lag) < 1e-12f) lag = 0.0f;
    }
    delay = delays[frames - 1];
}

inline float Flanger::Side::process(float x, float feedbackGain, float delayNow) {
    ring.push(lowCut.process(x + 0.25f * clipCubic(feedbackGain * wet) + 1e-8f));
    return wet += 1.32f * (0.5f * ring.readSpread(delayNow) - wet);
}

// The delay of each side at each frame, in samples.
void Flanger::sweepDelays(Run (&delays)[2], int32_t frames, float step) {
    Run offsets, depths, preDelays, rounds;
    stereoOffset.fill(offsets, frames);
    depth.fill(depths, frames);
    preDelay.fill(preDelays, frames);
    roundness.fill(rounds, frames);
    SweepPhase phase = sweep;  // a copy stays in a register
    for (int32_t i = 0; i < frames; ++i) {
        phase.advance(step);
        delays[0][i] = phase.get();
        delays[1][i] = phase.shifted(offsets[i]);
    }
    sweep = phase;
    for (int channel = 0; channel < 2; ++channel) {
        for (int32_t i = 0; i < frames; ++i) {
            const float triangle = std::fabs(delays[channel][i]), square = triangle * triangle;
            const float round = rounds[i];
            const float shape = round < 1.0f ? triangle + round * (square - triangle)
                                             : square + (round - 1.0f) * (square - square * square);
            delays[channel][i] = shape * depths[i] + preDelays[i];
        }
        sides[channel].applyLag(delays[channel], frames, 100.0f * inverseSampleRate);
    }
}

// Only the feedback loop goes frame by frame; the loops around it are vectorised.
void Flanger::renderRun(float** in, float** out, int32_t frames, int32_t offset, float step) {
    Run delays[2], feedbacks, dryGains, wetGains, delayed[2];
    sweepDelays(delays, frames, step);
    feedback.fill(feedbacks, frames);
    dry.fill(dryGains, frames);
    wet.fill(wetGains, frames);
    for (int32_t i = 0; i < frames; ++i)
        for (int channel = 0; channel < 2; ++channel)
            delayed[channel][i] =
                sides[channel].process(in[channel][offset + i], feedbacks[i], delays[channel][i]);
    for (int channel = 0; channel < 2; ++channel)
        for (int32_t i = 0; i < frames; ++i)
            out[channel][offset + i] =
                delayed[channel][i] * wetGains[i] + in[channel][offset + i] * dryGains[i];
}

void Flanger::rest(int32_t frames) {
    if (followsSong())
        sweep.jumpToSong(*context, cyclesPerBeat, songOffset);
    else
        sweep.skip(double(frames) * increment);
    snapSmoothers(dry, wet, feedback, depth, preDelay, stereoOffset, roundness);
    isSmoothing = false;
}

void Flanger::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    updateTrigger(frames);
    const float pull =
        followsSong() ? sweep.pullToSong(*context, cyclesPerBeat, songOffset) / sampleRate : 0.0f;
    if (isSmoothing) {
        const bool depthMoves = depth.beginDelay(smoothingCoefficient);
        const bool preDelayMoves = preDelay.beginDelay(smoothingCoefficient);
        isSmoothing = beginChanges(smoothingCoefficient, dry, wet, feedback, stereoOffset, roundness) ||
                      depthMoves || preDelayMoves;
    }

    for (int32_t done = 0; done < frames; done += longestRun)
        renderRun(in, out, std::min(frames - done, longestRun), offset + done, increment + pull);
    keepTail(out, frames, *flags, offset);
}

}  // namespace Zel::H3M
