/*
 * Plays one note of the bass. A note start sets the pitch target, takes over the settings that
 * stay fixed for the note and starts the oscillator, filters and modulators; a legato note only
 * moves the target and lets the rest run on. render then works sample by sample: modulators set
 * the pitch, the oscillator and the noise are added up, and the ladder, the amplitude envelope and
 * the panning follow before the result is added to the buffers. The voice reads the shared
 * Performance and writes only lastPitch back to it.
 */
#include "engine/instruments/fmbass/FMBassVoice.h"

#include <numbers>

#include "engine/blocks/filters/OnePole.h"

namespace Zel::H3M::FMBass {

namespace {

constexpr float pitchPerOctave = std::numbers::ln2_v<float>;
constexpr float lowestHz = 0.01f;    // only the slopes of the pitch envelope get there
constexpr float ladderInput = 0.3f;  // keeps a full mix out of the ladder's saturation

// By unison slot, at full detune and spread.
constexpr float detuneSemitones[] = {0.0f, 0.5f, -0.5f, -0.37f, 0.37f, 0.24f, -0.24f};
constexpr float panOffsets[] = {0.0f, -0.5f, 0.5f, -0.25f, 0.25f, -0.4f, 0.4f};

}  // namespace

// Notes

void Voice::noteOn(const H3NoteOn& newNote) {
    // Overlapping notes alone don't count as legato when several voices play chords without
    // unison.
    const bool isLegato = newNote.overlaps && (settings.legato || settings.unisonOn);
    const bool glides = settings.glideMode == Settings::AlwaysGlide ||
                        (settings.glideMode == Settings::LegatoGlide && isLegato);
    aimPitch(newNote);
    // glideStart is empty until a first note has been played, and that note begins on its target.
    pitch = glides ? performance.glideStart.value_or(pitchTarget) : pitchTarget;
    performance.lastPitch = pitchTarget;
    // NAN differs from every number, so the next hzOf has to compute and can't return a frequency
    // from before a change of sample rate.
    cachedPitch = NAN;

    // A curve from near 0 to 1: velocity 127 gives 0.618 * 1.618 = 1, and velocity 64 gives about
    // 0.41.
    const float scaledVelocity = 0.0048664f * float(newNote.velocity);
    const float velocityCurve = (scaledVelocity + 1.0f) * scaledVelocity;
    velocityLinear = float(newNote.velocity - 1) / 126.0f;
    ampVelocityFactor = settings.veloToAmp * velocityCurve + (1.0f - settings.veloToAmp);
    // A new note takes the gains at once; smoothing is only for changes while it sounds.
    gains = gainTargets();
    lastLeft = lastRight = 0.0f;

    oscillator.start(hzOf(float(pitch)), velocityCurve);
    noiseLeft.start(settings.noiseColour, settings.sampleRate);
    noiseRight.start(settings.noiseColour, settings.sampleRate);
    isNoiseStereo = settings.noiseStereo;
    startFilters();
    startModulators(!newNote.overlaps);
}

void Voice::legatoNoteOn(const H3NoteOn& newNote) {
    aimPitch(newNote);
    // In the other glide modes the pitch stays where it is, and render moves it to the new target.
    if (settings.glideMode == Settings::NoGlide) pitch = pitchTarget;
}

void Voice::aimPitch(const H3NoteOn& newNote) {
    // Unison voices use slots 1 to 6, and slot 0 has neither detune nor pan.
    unisonSlot = settings.unisonOn ? newNote.unisonIndex + 1u : 0u;
    pitchTarget = float(newNote.key + settings.transpose - 84) * pitchPerSemitone;
}

void Voice::startFilters() {
    ladder.setMode(settings.filterMode);
    cutoff = settings.cutoff;
    resonance = settings.resonance;
    // The argument is a frequency divided by the sample rate, so the resonance is smoothed at 1
    // Hz.
    resonanceCoefficient = onePoleCoefficient(settings.inverseRate);
    // Forces the first tuneFilters of the note to set the ladder.
    tunedLogHz = NAN;
}

void Voice::startModulators(bool isFirstKey) {
    fmEnvelope.start(settings.fmStages);
    ampEnvelope.start(settings.ampStages);
    amShapeEnvelope.startInDecay(settings.amShapeStages);
    distortionEnvelope.start(settings.distortionStages);
    filterEnvelope.start(settings.filterStages);
    noiseEnvelope.start(settings.noiseStages);
    pitchEnvelope.start();
    controlTick.start(settings.controlInterval);

    // "First Note" restarts the LFO at every note, and "Note" only at the first: sounds rely on it.
    const TriggerMode mode = settings.lfo.getTriggerMode();
    ModulatorStart from{settings.sampleRate, performance.tempo, performance.songPosition, isFirstKey};
    // A voice that doesn't restart its LFO joins the shared one at its present state, and from
    // then on advances its own copy.
    if (mode == TriggerMode::FirstNote || (mode != TriggerMode::Free && isFirstKey))
        lfo.start(settings.lfo, from);
    else
        lfo.copyFrom(performance.sharedLfo);
    // The random modulator is ticked once per control interval and needs that lower rate: with an
    // interval of 16, 48 kHz becomes 3 kHz. The LFO runs at every sample, so it has to be started
    // before this.
    from.controlRate /= float(settings.controlInterval);
    randomValue = random.start(settings.random, from);
}

void Voice::noteOff() {
    for (EnvelopeState* envelope :
         {&fmEnvelope, &ampEnvelope, &amShapeEnvelope, &distortionEnvelope, &filterEnvelope, &noiseEnvelope})
        envelope->release();
    pitchEnvelope.release();
}

// Rendering

std::array<float, Voice::gainCount> Voice::gainTargets() const {
    return {settings.subLevel, settings.fundLevel, settings.octaveLevel,
            settings.masterGain * performance.expression};
}

// Per sample, for one slice. A gain that is close to its target jumps there.
std::array<float, Voice::gainCount> Voice::gainIncrements() {
    const std::array<float, gainCount> targets = gainTargets();
    std::array<float, gainCount> increments{};
    for (size_t i = 0; i < gainCount; ++i) {
        // The distance is measured anew for each slice, so the steps shrink as the gain gets
        // closer. The jump below ends that approach.
        const float increment = (targets[i] - gains[i]) * settings.gainStep;
        if (std::abs(increment) < 1e-6f)
            gains[i] = targets[i];
        else
            increments[i] = increment;
    }
    return increments;
}

Voice::StereoSample Voice::panGains() const {
    // Doubled so that 0.5 in the table reaches a side. At full spread slot 1 has an offset of -1,
    // which gives 1 on the left and 0 on the right; slot 3 with -0.5 keeps half on the right.
    const float offset = 2.0f * panOffsets[unisonSlot] * settings.unisonSpread;
    const float gain = unisonSlot > 0 ? settings.unisonGain : 1.0f;
    return {gain * std::min(1.0f - offset, 1.0f), gain * std::min(1.0f + offset, 1.0f)};
}

float Voice::hzOf(float totalPitch) {
    // Saves the exponential while the pitch stands still.
    if (totalPitch != cachedPitch) {
        cachedPitch = totalPitch;
        cachedHz = std::clamp(std::exp(totalPitch + settings.basePitch) * settings.sampleRate, lowestHz,
                              0.5f * settings.sampleRate);
    }
    return cachedHz;
}

void Voice::tuneFilters(float cutoffShare, float lfoValue) {
    cutoff += (settings.cutoff - cutoff) * cutoffShare;
    resonance += (settings.resonance - resonance) * resonanceCoefficient;
    // Full velocity leaves the cutoff alone and softer notes lower it, but not below the bottom of
    // the knob's range.
    const float position = std::max(cutoff + (velocityLinear - 1.0f) * settings.veloToFilter, 0.0f);
    // The position becomes a logarithm of Hz, so modulation adds up as intervals: 0.5 gives about
    // 894 Hz. The envelope advances in this sum, so it must be reached for every sample, before
    // the early return.
    const float logHz = 7.6009f * position + 2.9957323f +  // 20 Hz to 40 kHz
                        settings.filterEnvDepth * filterEnvelope.next() + settings.lfoFilterDepth * lfoValue +
                        settings.randomFilterDepth * randomValue + settings.filterKeytrack * float(pitch);
    if (logHz == tunedLogHz && resonance == tunedResonance) return;
    tunedLogHz = logHz;
    tunedResonance = resonance;
    ladder.setCutoff(std::exp(logHz) * settings.inverseRate, resonance);
}

Voice::StereoSample Voice::nextNoise() {
    // The envelope has to advance even when the noise is turned down, so it comes before the
    // return.
    const float level = settings.noiseLevel * noiseEnvelope.next();
    if (level == 0.0f) return {};
    const float left = level * noiseLeft.next();
    return {left, isNoiseStereo ? level * noiseRight.next() : left};
}

bool Voice::render(float* left, float* right, int32_t frames) {
    const std::array<float, gainCount> increments = gainIncrements();
    const StereoSample pan = panGains();
    // Detune is part of the goal, not of the pitch, so a change to it is followed at glide speed.
    const float glideGoal =
        pitchTarget + settings.unisonDetune * detuneSemitones[unisonSlot] * pitchPerSemitone;
    const float bend = performance.bendSemitones * pitchPerSemitone;
    const float lfoGain = settings.lfoByModWheel ? performance.modWheel : 1.0f;
    // The cutoff follows a jump of its knob faster than a turn.
    const float jumpSquared = (cutoff - settings.cutoff) * (cutoff - settings.cutoff);
    // The fourth power separates jumps from turns. At 48 kHz a jump across the whole range starts
    // with a share of 0.021 per sample, and a tiny change gets 0.0002, a hundred times less.
    const float cutoffShare =
        (jumpSquared * jumpSquared + 0.01f) * 0.990099f * 1000.0f * settings.inverseRate;

    for (int32_t i = 0; i < frames; ++i) {
        for (size_t gain = 0; gain < gainCount; ++gain) gains[gain] += increments[gain];
        if (controlTick.next()) {
            randomValue =
                random.tick(performance.songPosition + i * performance.beatsPerSample, performance.tempo);
            pitchEnvelope.tick(settings.pitchEnvelope);
        }
        const float lfoValue = lfo.tick(performance.tempo) * lfoGain;
        pitch += (glideGoal - pitch) * settings.glideCoefficient;
        // An envelope value of 1 raises the pitch by four octaves.
        const float octaves = 4.0f * pitchEnvelope.getValue() + settings.vibratoDepth * lfoValue;
        const float tone =
            oscillator.next({hzOf(float(pitch) + bend + octaves * pitchPerOctave), fmEnvelope.next(),
                             amShapeEnvelope.next(), distortionEnvelope.next(), lfoValue, randomValue,
                             gains[Sub], gains[Fundamental], gains[Octave]});
        const StereoSample noise = nextNoise();
        tuneFilters(cutoffShare, lfoValue);
        const float level = ampVelocityFactor * gains[Master] * ampEnvelope.next();
        const Float4 filtered = ladder.process(ladderInput * Float4{tone + noise.left, tone + noise.right});
        left[i] += lastLeft = filtered[0] * (level * pan.left);
        right[i] += lastRight = filtered[1] * (level * pan.right);
    }
    // False tells the caller that the amplitude envelope has faded out.
    return ampEnvelope.getLevel() > EnvelopeState::silence;
}

}  // namespace Zel::H3M::FMBass
