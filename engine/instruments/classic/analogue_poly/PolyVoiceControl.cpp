// The notes and the control tick of an AnaloguePoly voice.
#include <algorithm>
#include <cmath>

#include "engine/instruments/classic/analogue_poly/AnaloguePolyVoice.h"
#include "engine/instruments/common/VelocityCurve.h"

namespace Zel::H3M {

using namespace Poly;

namespace {

// Above 0 the envelope adds to a level, below it turns the level down.
float levelWith(float level, float envelope) {
    // Both branches give the plain level at an envelope of 0, so there is no jump between them. A
    // level of 0.5 becomes 0.75 at an envelope of 0.5 and 0.125 at -0.5. From -1 downwards rest is
    // 0.
    const float rest = std::max(envelope + 1.0f, 0.0f);
    return (envelope > 0.0f ? envelope * envelope + level : level * rest * rest) + 1e-8f;
}

}  // namespace

// glideTo comes first, as it sets the target pitch and the velocity that the lines after it read.
// Without glideFrom the pitch starts on its target and nothing glides. The share of 1 puts the
// smoothed values on their targets at once, where a tick only moves them part of the way.
void AnaloguePolyVoice::start(const H3Event& note, const Shared& shared, std::optional<float> glideFrom,
                              std::span<float> ring) {
    const Settings& settings = shared.settings;
    glideTo(note, shared);
    pitch = glideFrom.value_or(targetPitch);
    smooth(shared, 1.0f);
    startModulators(shared);
    osc1Copies = settings.isQuad ? copyCount : 1;
    eq.start(settings);
    drive.start(settings);
    filter.start(settings);
    amplifier.start(settings);
    doubler.start(ring, settings.doublingSpeed);
}

// Gives the voice a new note but leaves pitch and the envelopes alone: tick then slides pitch
// towards targetPitch. start and retrigger add what a fresh attack needs.
void AnaloguePolyVoice::glideTo(const H3Event& note, const Shared& shared) {
    const Settings& settings = shared.settings;
    // Counted from key 60, so key 72 without transpose or fine tuning is 12 semitones.
    const float semitones = float(note.key + note.transpose - 60) + note.fine;
    key = note.key;
    state = VoiceState::playing;
    ticks.start(settings.tickSamples);
    // tune runs at every second tick; this makes sure that the first tick of the new note is one
    // of them.
    tunesAtNextTick = true;
    targetPitch = semitones * logOfSemitone;
    bend = shared.bend;
    velocity = velocityCurve(note.velocity);
    // From -5 up to 0 at full velocity; velocity 64 gives about -2.48. tick scales it and adds it
    // to the cutoff, so a full velocity leaves the cutoff where the knobs put it.
    cutoffVelocity = float(note.velocity) * 5.0f / 127.0f - 5.0f;
    zoneGain = note.gain;
    // Set directly and not smoothed, so the new note has its own loudness from its first tick.
    smoothed.level = levelTarget(shared);
    doubler.setNote(semitones, settings.sampleRate);
}

// Unlike start, this leaves the oscillators, filter and smoothed values running. Unless glidesAll
// is set, the pitch jumps to the new note.
void AnaloguePolyVoice::retrigger(const H3Event& note, const Shared& shared) {
    glideTo(note, shared);
    if (!shared.settings.glidesAll) pitch = targetPitch;
    startModulators(shared);
}

void AnaloguePolyVoice::startModulators(const Shared& shared) {
    filterEnvelope.restart();
    ampEnvelope.restart();
    envelope3.start(shared.settings.envelope3);
    for (size_t i = 0; i < 2; ++i) lfos[i].start(shared.settings.lfos[i], shared.clocks[i], *shared.context);
}

// tick glides only in states beyond releasing, so a glide that is still under way stops at the
// pitch it has reached.
void AnaloguePolyVoice::release() {
    state = VoiceState::releasing;
    filterEnvelope.release();
    ampEnvelope.release();
    envelope3.release();
}

void AnaloguePolyVoice::fadeOut(const Shared& shared) {
    state = VoiceState::ended;
    // At 48 kHz the coefficient is e^(-1/12), about 0.92; a higher rate brings it closer to 1.
    ampEnvelope.fadeOut(std::exp(-4000.0f / shared.settings.sampleRate));
}

void AnaloguePolyVoice::followSong(const Shared& shared) {
    for (size_t i = 0; i < 2; ++i) lfos[i].followSong(shared.settings.lfos[i], *shared.context);
}

// A product, so a 0 in one factor silences the voice whatever the others are.
float AnaloguePolyVoice::levelTarget(const Shared& shared) const {
    const Settings& settings = shared.settings;
    return settings.ampLevel * shared.volume * velocityFactor(velocity, settings.velocity[0].main) *
           velocityFactor(velocity, settings.velocity[1].main);
}

void AnaloguePolyVoice::smooth(const Shared& shared, float share) {
    const Settings& settings = shared.settings;
    for (size_t i = 0; i < 2; ++i) {
        const OscillatorSettings& oscillator = settings.oscillators[i];
        // Wheel, pressure and velocity shift the shape before the clamp, so the smoothed shape
        // heads for a value within range.
        const float played = shared.modWheel * settings.wheel.shapes[i] +
                             pressure * settings.pressure.shapes[i] +
                             velocity * (settings.velocity[0].shapes[i] + settings.velocity[1].shapes[i]);
        follow(smoothed.oscillators[i].pitch, oscillator.pitch, share);
        follow(smoothed.oscillators[i].shape, clampShape(oscillator.shape + played), share);
        follow(smoothed.oscillators[i].envelopeToShape, oscillator.envelopeToShape, share);
        follow(smoothed.lfoDepths[i], settings.lfos[i].depth, share);
    }
    // Velocity is missing here because tick adds its part of the cutoff unsmoothed, from
    // cutoffVelocity.
    const float playedCutoff = shared.modWheel * settings.wheel.cutoff + pressure * settings.pressure.cutoff;
    follow(smoothed.subShape, settings.subShape, share);
    follow(smoothed.cutoff, settings.cutoff + playedCutoff, share);
    follow(smoothed.envelopeToCutoff, settings.envelopeToCutoff, share);
    follow(smoothed.keytrack, settings.keytrack, share);
    follow(smoothed.modDepth, settings.modDepth, share);
    follow(smoothed.level, levelTarget(shared), share);
    follow(smoothed.width, settings.width, share);
}

// modulate has to run before tune, shapeWaves and aimLevels, because it advances the envelopes
// that they read. smooth comes before it, since modulate uses the smoothed depths.
void AnaloguePolyVoice::tick(const Shared& shared) {
    const Settings& settings = shared.settings;
    const float share = 1.0f / float(settings.tickSamples);
    smooth(shared, share);
    follow(bend, shared.bend, 2.0f * share);
    if (state > VoiceState::releasing) follow(pitch, targetPitch, settings.glideCoefficient);
    const Modulation modulation = modulate(shared);

    // Tuning costs an exponential for each sounding copy, so it is done at every second tick only.
    if (tunesAtNextTick) tune(settings, modulation);
    tunesAtNextTick = !tunesAtNextTick;
    shapeWaves(modulation);
    if (isFirstTick) osc2.setPhase(settings.osc2Phase);
    aimLevels(settings, modulation, 0.2f * share);

    // A sum of natural logarithms, which std::exp turns into a frequency below: adding 0.693
    // doubles the cutoff. Keytrack uses the gliding pitch, so the cutoff glides along with the
    // note.
    const float cutoff = smoothed.cutoff + smoothed.keytrack * pitch + modulation[Target::Cutoff] +
                         smoothed.envelopeToCutoff * filterEnvelope.get() +
                         cutoffVelocity * (settings.velocity[0].cutoff + settings.velocity[1].cutoff);
    eq.tick(settings, modulation[Target::EqFrequency], modulation[Target::EqGain]);
    drive.tick(settings, share);
    filter.tick(settings, std::exp(cutoff), share);
    // A level that modulation has pushed below 0 is held at 0, as it would otherwise turn the wave
    // upside down.
    amplifier.tick(settings, smoothed.level * std::max(modulation[Target::Level], 0.0f) * ampEnvelope.get(),
                   share);
    isFirstTick = false;
}

// Advances the envelopes and LFOs, and adds up what they send to each target. Also sets the pan.
AnaloguePolyVoice::Modulation AnaloguePolyVoice::modulate(const Shared& shared) {
    const Settings& settings = shared.settings;
    filterEnvelope.tick(settings.filterEnvelope);
    ampEnvelope.tick(settings.ampEnvelope);
    envelope3.tick(settings.envelope3);
    // Envelope 3 can change the rates of the LFOs, so it has to tick before them.
    lfos[0].tick(settings.lfos[0], *shared.context, envelope3.sentTo(Envelope3Target::Lfo1Rate));
    lfos[1].tick(settings.lfos[1], *shared.context, envelope3.sentTo(Envelope3Target::Lfo2Rate));

    const int32_t lfo1Target = settings.lfos[0].target;
    const float depth = smoothed.lfoDepths[0];
    const float playedDepth =
        depth + shared.modWheel * settings.wheel.main + pressure * settings.pressure.main;
    // At full depth the LFO's swing of 0.7 reaches past the range, so the pan rests at the edges
    // for a part of the cycle. Wheel and pressure don't widen it.
    pan = lfo1Target == Target::Pan ? std::clamp(lfos[0].get() * depth * 0.7f + 0.5f, 0.0f, 1.0f) : 0.5f;

    Modulation modulation = {};
    // Level is a factor, so it starts from the zone's gain and not from 0. When LFO 1 drives it,
    // the fixed part makes room: a depth of 0.6 leaves 0.4 of the gain, and the LFO adds its swing
    // to that.
    modulation[Target::Level] = lfo1Target == Target::Level ? (1.0f - depth) * zoneGain : zoneGain;
    modulation[size_t(lfo1Target)] += settings.lfo1Scale * lfos[0].getFaded() * std::min(playedDepth, 1.0f);
    modulation[size_t(settings.lfos[1].target)] += lfos[1].getFaded() * smoothed.lfoDepths[1];
    // Oscillators as sources are left to modulateAtAudioRate, which works for every sample.
    if (settings.modSource < ModSource::Osc1) {
        const Envelope& source =
            settings.modSource == ModSource::FilterEnvelope ? filterEnvelope : ampEnvelope;
        modulation[size_t(settings.modTarget)] += source.get() * smoothed.modDepth;
    }
    return modulation;
}

void AnaloguePolyVoice::tune(const Settings& settings, const Modulation& modulation) {
    constexpr float spread[copyCount] = {0.0f, 0.00504f, 0.00752f, -0.00192f, -0.01088f};
    const float common = bend + modulation[Target::Pitch] + 4.0f * envelope3.sentTo(Envelope3Target::Pitch);
    const float pitch1 = smoothed.oscillators[0].pitch + common + modulation[Target::Osc1Pitch] + pitch;
    // As an LFO, oscillator 2 leaves out the note's pitch, so its rate is the same on all keys,
    // but bend and modulation still move it.
    const float pitch2 = smoothed.oscillators[1].pitch + common + modulation[Target::Osc2Pitch] +
                         4.0f * envelope3.sentTo(Envelope3Target::Osc2Pitch) +
                         (settings.osc2IsLfo ? 0.0f : pitch);
    const float knob = settings.quadDetune + modulation[Target::QuadDetune] +
                       2.0f * envelope3.sentTo(Envelope3Target::QuadDetune);
    // Squared, so a knob value below 0 widens the copies too. 0 gives 0.5, 0.5 gives 2.5, and from
    // 1 on it stays at 8.5. The first copy has a spread of 0 and keeps the exact pitch.
    const float detune = std::min(8.0f * knob * knob + 0.5f, 8.5f);

    for (int32_t i = 0; i < osc1Copies; ++i)
        tuning.osc1[i] = clampIncrement(std::exp(pitch1 + spread[i] * detune));
    osc2.setHoldRate(settings.osc2IsLfo ? 4.0f * tuning.osc2 : 20000.0f / settings.sampleRate);
    tuning.osc2 = clampIncrement(std::exp(pitch2));
}

void AnaloguePolyVoice::shapeWaves(const Modulation& modulation) {
    const auto shapeOf = [&](size_t i, float modulated, Envelope3Target target) {
        return clampShape(smoothed.oscillators[i].shape + modulated + 2.0f * envelope3.sentTo(target) +
                          smoothed.oscillators[i].envelopeToShape * filterEnvelope.get());
    };
    // Kept in a member because modulateAtAudioRate adds its own amount to it between ticks.
    osc1Shape = shapeOf(0, modulation[Target::Osc1Shape], Envelope3Target::Osc1Shape);
    osc1.setShape(osc1Shape, osc1Copies);
    osc2.setShape(shapeOf(1, modulation[Target::Osc2Shape], Envelope3Target::Osc2Shape));
    sub.setShape(smoothed.subShape);
}

void AnaloguePolyVoice::aimLevels(const Settings& settings, const Modulation& modulation, float share) {
    const Float4 wanted = {
        levelWith(settings.oscillators[0].level, envelope3.sentTo(Envelope3Target::Osc1Level)),
        levelWith(settings.oscillators[1].level, envelope3.sentTo(Envelope3Target::Osc2Level)),
        levelWith(settings.ringLevel, envelope3.sentTo(Envelope3Target::RingLevel)) +
            2.0f * modulation[Target::RingLevel],
        settings.subLevel};
    const Float4 targets = atMost(atLeast(wanted, 0.0f), 2.0f), distance = targets - levels;
    const auto isFar = (distance > 1e-4f) | (distance < -1e-4f);
    // A lane within 0.0001 of its target snaps to it, and its step becomes 0. A sub turned down to
    // 0 thus really gets there, and renderRun can stop rendering it. The first tick snaps all
    // lanes, so a new voice doesn't fade in from old levels.
    levels = isFirstTick ? targets : isFar ? levels : targets;
    // The share is a fifth of the way, spread over a tick's samples. From 0 towards 1 the level is
    // 0.2 after one tick and 0.36 after two, as each tick aims afresh.
    levelSteps = (targets - levels) * share;
}

}  // namespace Zel::H3M
