/*
 * Turns notes and knob settings into the samples of a single bass voice. Starting a phrase sets
 * the pitch before the envelopes, because the envelope and the boost filter are tuned from it;
 * gliding moves the target pitch alone. Rendering then carries one sample at a time through
 * oscillator, boost, low-pass, drive and high-pass, with most controls smoothed on the way. The
 * last output is kept so that a tail can fade from it once the envelope is silent.
 */
#include "engine/instruments/classic/bassline/BasslineVoice.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/blocks/maths/Decibels.h"
#include "engine/instruments/common/Pitch.h"
#include "engine/instruments/common/VelocityCurve.h"

namespace Zel::H3M::Bassline {

namespace {

constexpr float highestIncrement = 0.33f;

// The step is fixed for a block and added per sample, which makes a straight ramp. Below 1e-8 it
// is cut to 0, so the value stops just short of its target instead of creeping on.
float stepTowards(float target, float current, float share) {
    const float step = (target - current) * share;
    return std::abs(step) < 1e-8f ? 0.0f : step;
}

}  // namespace

void Voice::prepare(const Settings& settings, int32_t blockSize) {
    *this = Voice();
    smoothing = 1.0f - std::exp(-48.42f * settings.inverseRate);
    // At most 1 / blockSize, so that a full block of equal steps cannot pass the target. At 48
    // kHz, 32 / 48000 is 1 / 1500: it holds for blocks of 512, while blocks of 2048 get 1 / 2048.
    blockSmoothing = std::min(32.0f * settings.inverseRate, 1.0f / float(blockSize));
    pitchEnvelopeFactor = std::exp(-89.38f * settings.inverseRate);
    formerDrive.setSampleRate(1.0f / settings.inverseRate);
    envelope.prepare(settings.inverseRate);
}

void Voice::glideTo(const H3Event& note, const Settings& settings) {
    const float hz = hzOfKey(float(note.key + note.transpose) + note.fine);
    targetIncrement = std::min(hz, 8000.0f) * settings.inverseRate;
}

void Voice::startPhrase(const H3Event& note, const Settings& settings, const Controllers& controllers) {
    // A voice that still sounds keeps its oscillator phase, filter and clipper states, since
    // clearing them in mid-sound would click.
    if (envelope.isSilent()) {
        oscillator.restart(settings.startPhase);
        boostClipper.clear();
        driveClipper.clear();
        poles = {};
        overdriveInput = highPassState = 0.0f;
        modWheel = controllers.modWheel;
        clips = settings.clips;
        formerDrive.finish();
        clipGain = settings.clipGain;
        clipMakeup = settings.clipMakeup;
        driveGain = settings.driveGain;
        level = levelTarget(settings, controllers);
    }
    glideTo(note, settings);
    // A new phrase starts on pitch; without this the voice would glide from the previous note.
    increment = targetIncrement;
    startEnvelopes(note, settings, false);
}

void Voice::startEnvelopes(const H3Event& note, const Settings& settings, bool isLegato) {
    const float curve = velocityCurve(note.velocity);
    envelope.start(settings, targetIncrement, isLegato);
    ampVelocity = velocityFactor(curve, settings.velocityToAmp);
    pitchEnvelope = settings.pitchEnvelopeStart;

    const float brightness = velocityFactor(float(note.velocity) / 127.0f, settings.velocityToFilter);
    // Velocity moves the cutoff between a fifth of the knob and the whole of it: factors 0, 0.5
    // and 1 give 0.2, 0.6 and 1 times the knob's value.
    cutoff = envelopeBase = settings.cutoffAt((brightness * 0.8f + 0.2f) * settings.cutoff);
    filterEnvelope = envelopeStart = (settings.envelopeDepth + 1.0f) * cutoff;
    knobRatio = 0.0f;

    boostVelocity = velocityFactor(curve, settings.velocityToBoost);
    boostDecibels =
        std::min(48.0f, boostVelocity * (settings.boostEnvelopeDecibels + settings.boostDecibels));
    boostHarmonic = (settings.boostHarmonicDepth + 1.0f) * settings.boostHarmonic;
    const float cyclesPerSample = std::min((pitchEnvelope + 1.0f) * increment, highestIncrement);
    peak.jumpTo(boostFrequency(settings, cyclesPerSample), decibelsToGain(boostDecibels));
}

float Voice::levelTarget(const Settings& settings, const Controllers& controllers) const {
    return controllers.volume * settings.level * ampVelocity;
}

float Voice::boostFrequency(const Settings& settings, float cyclesPerSample) const {
    return std::min(boostHarmonic * cyclesPerSample, 20000.0f * settings.inverseRate);
}

inline float Voice::boost(float x, const Settings& settings, float cyclesPerSample) {
    boostDecibels +=
        (boostVelocity * settings.boostDecibels - boostDecibels) * settings.filterDecayCoefficient;
    boostHarmonic += (settings.boostHarmonic - boostHarmonic) * settings.filterDecayCoefficient;
    if (peak.isDue()) peak.moveTo(boostFrequency(settings, cyclesPerSample), decibelsToGain(boostDecibels));
    return boostClipper.process(peak.process(x));
}

// A state-variable filter and a third pole an octave above it.
inline float Voice::lowPass(float x, const Settings& settings, float modWheelTarget) {
    modWheel += (modWheelTarget - modWheel) * smoothing;
    filterEnvelope += (envelopeBase - filterEnvelope) * settings.filterDecayCoefficient;
    // The knobs scale the running envelope by a ratio to its start. With a depth of 3 and a cutoff
    // of 0.1 the envelope starts at 0.4 and the ratio heads for 1; if the knob then sets a cutoff
    // of 0.2, it heads for 0.8 / 0.4 = 2.
    knobRatio += ((settings.envelopeDepth + 1.0f) * cutoff / envelopeStart - knobRatio) * smoothing;
    const float coefficient =
        std::min(knobRatio * filterEnvelope * (modWheel + 1.0f), 1.95f - 0.8f * settings.damping);
    // Adding the previous input cancels the highest frequency, at half the sample rate, and
    // doubles the lowest.
    const float input = x + std::exchange(poles.input, x);
    poles.band += ((input - poles.band) * settings.damping + input - poles.low) * coefficient;
    poles.low += poles.band * coefficient;
    return poles.third += (poles.low - poles.third) * std::min(2.0f * coefficient, 1.0f);
}

inline float Voice::drive(float x, const Settings& settings) {
    clipGain += (settings.clipGain - clipGain) * smoothing;
    clipMakeup += (settings.clipMakeup - clipMakeup) * smoothing;
    if (!formerDrive.isRunning())
        return clips ? driveClipper.process(x, clipGain) * clipMakeup : overdrive(x, settings);
    const float clipped = driveClipper.process(x, clipGain) * clipMakeup;
    const float overdriven = overdrive(x, settings), former = formerDrive.next();
    // The former kind fades out: with clips on, former is the overdrive's share, so 0.25 mixes a
    // quarter of it with three quarters of the clipper.
    return clipped + (overdriven - clipped) * (clips ? former : 1.0f - former);
}

inline float Voice::overdrive(float x, const Settings& settings) {
    const float midpoint = 0.5f * (x + std::exchange(overdriveInput, x));
    const float limited =
        std::clamp(midpoint * driveGain, -settings.overdriveThreshold, settings.overdriveThreshold);
    // The midpoint stays in the sum, so this part still moves when the limiter is flat: 0.1 with a
    // gain of 10 and a threshold of 0.5 gives 0.67 * (1.0 + 0.1) = 0.737.
    return (driveClipper.clip(x * clipGain) + 0.67f * (2.0f * limited + midpoint)) * 1.2f;
}

void Voice::render(const Settings& settings, const Controllers& controllers, float* __restrict left,
                   float* __restrict right, int32_t frames) {
    envelope.beginBlock(settings);
    if (std::exchange(clips, settings.clips) != settings.clips) formerDrive.reverse();
    const float levelStep = stepTowards(levelTarget(settings, controllers), level, blockSmoothing);
    const float driveStep = stepTowards(settings.driveGain, driveGain, blockSmoothing);
    for (int32_t i = 0; i < frames; ++i) {
        increment += (targetIncrement - increment) * settings.glideCoefficient;
        const float cyclesPerSample =
            std::min((pitchEnvelope + 1.0f) * controllers.bendRatio * increment, highestIncrement);
        pitchEnvelope *= pitchEnvelopeFactor;

        const float boosted = boost(oscillator.next(cyclesPerSample, settings), settings, cyclesPerSample);
        const float filtered = lowPass(boosted, settings, controllers.modWheel);
        // The added 1e-8 lets highPassState settle at that value in silence instead of shrinking
        // into denormals, which are slow on many processors; the high-pass takes it out of the
        // output again.
        lastOutput = level * drive(envelope.next() * filtered, settings) + 1e-8f - highPassState;
        highPassState += lastOutput * settings.highPassCoefficient;
        left[i] += lastOutput;
        right[i] += lastOutput;
        level += levelStep;
        driveGain += driveStep;
    }
}

bool Voice::renderTail(float* left, float* right, int32_t frames) {
    if (lastOutput == 0.0f) return false;
    for (int32_t i = 0; i < frames; ++i) {
        lastOutput *= envelope.getTailFactor();
        left[i] += lastOutput;
        right[i] += lastOutput;
    }
    // The block that reaches 0 still counts as sounding; the next call returns false.
    if (std::abs(lastOutput) < 1e-8f) lastOutput = 0.0f;
    return true;
}

}  // namespace Zel::H3M::Bassline
