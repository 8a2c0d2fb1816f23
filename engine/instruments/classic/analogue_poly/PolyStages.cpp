/*
 * Sets up the stages of a voice behind its oscillators when it starts, and gives them new targets
 * at each tick; the work per sample is in the header. Changes are spread out: a tick sets a target
 * or a step, or goes a share of the way, and process moves on from there. The equaliser and the
 * filter jump to their first frequency instead, so a new voice doesn't sweep in from 0.
 */
#include "engine/instruments/classic/analogue_poly/PolyStages.h"

#include <cmath>

#include "engine/blocks/maths/Decibels.h"
#include "engine/instruments/classic/analogue_poly/PolyParameters.h"
#include "engine/parameters/kxParameterType.h"

namespace Zel::H3M::Poly {

void VoiceEq::start(const Settings& settings) {
    inverseRate = 1.0f / settings.sampleRate;
    smoothing = 10.0f * inverseRate;
    drive = settings.eqDrive;
    driveShare = 1.0f - std::pow(0.99f, float(settings.tickSamples));
}

void VoiceEq::tick(const Settings& settings, float frequencyOffset, float gainOffset) {
    // The conversions run when a value has changed. The stored values begin at -1, outside the
    // clamped range, so the first tick computes both targets.
    if (const float value = std::clamp(settings.eqFrequency + frequencyOffset, 0.0f, 1.0f);
        value != frequencyValue) {
        frequencyValue = value;
        targetHz = parameters[VoiceEQFreq].type->toPlain(value);
    }
    if (const float value = std::clamp(settings.eqGain + gainOffset, 0.0f, 1.0f); value != gainValue) {
        gainValue = value;
        // Within 0.02 of the middle, about 1.9 dB, the gain becomes exactly 1, which the
        // comparison for isFlat relies on.
        targetGain = std::abs(value - 0.5f) < 0.02f ? 1.0f : decibelsToGain(96.0f * value - 48.0f);
    }
    isFlat = targetGain == 1.0f && (!isDesigned || std::abs(gain - 1.0f) < 1e-5f);
    if (!isDesigned || isFlat) {
        hz = targetHz;
        gain = targetGain;
    }
    const bool pitchIsModulated =
        settings.modSource >= ModSource::Osc1 &&
        (settings.modTarget == Target::Pitch || settings.modTarget == Target::Osc2Pitch);
    trackingSpeed = pitchIsModulated ? 0.005f : 1.0f;
    keytrack = settings.eqKeytrack;
    follow(drive, settings.eqDrive, driveShare);
}

void VoiceEq::redesign(float tracked) {
    if (isDesigned) return peak.moveTo(usedHz * inverseRate, gain);
    usedHz = tracked;
    peak.jumpTo(usedHz * inverseRate, gain);
    isDesigned = true;
}

void DriveStage::start(const Settings& settings) {
    drive.start(settings.sampleRate);
    amount = settings.mixerDrive;
    asymmetry = settings.mixerAsymmetry;
}

void VariableSlopeFilter::tick(const Settings& settings, float radiansPerSample, float share) {
    const float w = radiansPerSample;
    damping = settings.damping;
    inputGain = (5.0f * settings.saturation + 1.021f - damping) * 0.5f;
    bandLimit = 1.95f - 0.95f * damping;
    const float bandTarget = std::min(w > 1.5f ? 1.3515f : w - 0.044f * w * w * w, bandLimit);

    const float f = w * (2.0f * settings.saturation + 4.0f) / 6.2831855f;
    const float poleTarget =
        std::min(f > 0.4f ? (f - 0.4f) * 0.22f + 0.862f : f * ((f * f - f) * 17.2f + 6.2831855f), 1.0f);

    // bandLimit falls when the damping rises, so the old coefficient is first pulled under the new
    // limit.
    bandCoefficient = isTuned ? std::min(bandCoefficient, bandLimit) : bandTarget;
    if (!isTuned) poleCoefficient = poleTarget;
    isTuned = true;
    bandStep = (bandTarget - bandCoefficient) * share;
    poleStep = (poleTarget - poleCoefficient) * share;

    follow(slope, settings.slope, share);
    // At most 3, since process also reads taps[tap + 1]. A slope of 2.5 gives tap 2 and half the
    // way to tap 3.
    tap = std::min(int32_t(slope), 3);
    tapFraction = slope - float(tap);
}

void Amplifier::start(const Settings& settings) {
    clipper.setup(0.4f, -0.1f);
    shape = settings.ampShape;
    lowCoefficient = 4398.23f / settings.sampleRate;
    dcCoefficient = 100.0f / settings.sampleRate;
}

void Amplifier::tick(const Settings& settings, float targetGain, float share) {
    follow(shape, settings.ampShape, 0.3f * share);
    cubic = std::min(2.0f - 2.0f * shape, 1.0f) * 2.0833333f;
    if (targetGain < 1e-6f) targetGain = 0.0f;
    gainStep = (targetGain - gain) * share;
    // A tiny remaining step is taken at once, so that the gain lands on its target.
    if (std::abs(gainStep) >= 1e-8f) return;
    gain = targetGain;
    gainStep = 0.0f;
}

}  // namespace Zel::H3M::Poly
