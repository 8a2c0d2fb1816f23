/*
 * Plays one note by adding its samples to the output. The note callbacks set pitch, glide,
 * envelope and gate, and render then takes each sample through oscillators, filter and amplifier.
 * Settings, LFO values and noise come from the shared state, whose two buffers must be filled for
 * the slice before render reads them. The voice writes back the glide source and restarts the
 * LFO's phase.
 */
#include "engine/instruments/sh101/Sh101Voice.h"

#include "engine/blocks/filters/RcLowpass.h"
#include "engine/instruments/common/Pitch.h"
#include "engine/instruments/common/PolyBlep.h"
#include "engine/parameters/CurveTypes.h"

namespace Zel::H3M::SH101 {

namespace {

constexpr LfoPitchTable lfoPitchTable{3.0};
const kxParameterInterpolated<kxParameterTypeExp> cutoffHz{10.0f, 20000.0f};
// With semitonesOfCutoff this turns a key into a position of the cutoff knob: 69 + 12 * log2(10 /
// 440) is 3.487, and 12 * log2(20000 / 10) is 131.589.
constexpr float keyOfLowestCutoff = 3.4868164f;  // 10 Hz
constexpr float semitonesOfCutoff = 131.58942f;  // from 10 Hz to 20 kHz
constexpr float filterDrive = 2.65f;
constexpr int32_t filterSteps = 4;  // per sample

}  // namespace

// Notes

void Voice::noteOn(const H3NoteOn& newNote) {
    const VoiceSettings& settings = shared.settings;
    if (settings.trigger == settings.TriggerLfo) shared.lfo.cycle.phase = -1.0f;
    changeKey(newNote, newNote.overlaps);
    phase = whiteNoiseUnipolar() * 0.8f;
    subPhase = PolyBlep<float>::wrapped(phase + 0.25f);
    lastLeft = lastRight = 0.0f;
    envelope.start(getSampleRate(), settings.envelope);
    gateAmplifier.open(0.0f, settings.gateAttackFactor);
    updateControls();
    // Must follow updateControls, which sets the target. Otherwise the note would begin with the
    // cutoff sliding from where the last one left it.
    filterKnobs.jumpToTarget();
    controlTick.restart();
    stages[0] = stages[1] = {};
    feedback = 0.0f;
    // No clamped cutoff equals -1, so the first sample tunes the filter afresh.
    tunedCutoff = -1.0f;
}

void Voice::retrigger(const H3NoteOn& newNote) {
    changeKey(newNote, true);
    envelope.start(getSampleRate(), shared.settings.envelope, true);
    // Opens from the present level, where noteOn opens from 0, so a sounding note doesn't drop to
    // silence first.
    gateAmplifier.open(gateAmplifier.getLevel(), shared.settings.gateAttackFactor);
}

void Voice::legatoNoteOn(const H3NoteOn& newNote) {
    // With TriggerGate this is all that happens: the pitch changes and the envelope runs on.
    returnToNote(newNote);
    if (shared.settings.trigger == VoiceSettings::TriggerEveryKey)
        envelope.start(getSampleRate(), shared.settings.envelope, true);
}

void Voice::returnToNote(const H3NoteOn& heldNote) {
    changeKey(heldNote, true);
    if (shared.settings.trigger != VoiceSettings::TriggerLfo) return;
    shared.lfo.cycle.phase = -1.0f;
    lfoGateOn();
}

void Voice::changeKey(const H3NoteOn& newNote, bool isLegato) {
    const VoiceSettings& settings = shared.settings;
    hz = hzOfKey(float(newNote.key + newNote.transpose));
    shared.glideSource.key = newNote.key;
    if (settings.glideMode == settings.GlideAll || (settings.glideMode == settings.GlideLegato && isLegato))
        glide.start(shared.glideSource, newNote.key, hz, int32_t(settings.glideSeconds * getSampleRate()));
    else
        glide.stop();
}

void Voice::noteOff() {
    // Both shapes are let go, because render picks one of them by the settings of the moment.
    envelope.release();
    gateAmplifier.close(shared.settings.gateReleaseFactor);
}

void Voice::fastRelease() {
    envelope.releaseIn(int32_t(0.05f * getSampleRate()));
    gateAmplifier.close(shared.settings.gateReleaseFactor);
}

void Voice::lfoGateOn() {
    // A released note ignores the LFO, which would otherwise bring it back.
    if (!envelope.hasGate()) return;
    envelope.restartFromCurrent();
    gateAmplifier.open(gateAmplifier.getLevel(), shared.settings.gateAttackFactor);
}

void Voice::lfoGateOff() {
    if (!envelope.hasGate()) return;
    // The gate stays, so that the next lfoGateOn can open the envelope again.
    envelope.releaseKeepingGate();
    gateAmplifier.close(shared.settings.gateReleaseFactor);
}

// Rendering

void Voice::updateControls() {
    filterKnobs.adaptSpeed(shared.settings.filterKnobs);
    filterKnobs.aim(shared.settings.filterKnobs);
}

inline float Voice::nextOscillatorSample(float cyclesPerSample, float pulseWidth) {
    const VoiceSettings& settings = shared.settings;
    // Half a cycle per sample is the highest pitch that the sample rate can carry.
    const float increment = std::min(cyclesPerSample, 0.5f);
    const PolyBlep main(increment), sub(increment * settings.subRatio);
    float mix = settings.sawLevel * main.risingSaw(phase);
    if (settings.pulseLevel != 0.0f) mix += settings.pulseLevel * main.pulse(phase, 1.0f - pulseWidth);
    if (settings.subLevel != 0.0f) mix += settings.subLevel * sub.pulse(subPhase, 1.0f - settings.subWidth);
    phase = main.advance(phase);
    subPhase = sub.advance(subPhase);
    return mix;
}

// cutoff: as its knob, 0 to 1.
inline void Voice::tuneFilter(float cutoff, float resonance) {
    // Spares the tuning while neither knob, envelope nor LFO moves the filter.
    if (cutoff == tunedCutoff && resonance == tunedResonance) return;
    tunedCutoff = cutoff;
    tunedResonance = resonance;
    const float cyclesPerSample =
        std::min(cutoffHz.toPlain(cutoff) * shared.synth.getContext()->inverseSampleRate,
                 SvfTuning::highestCyclesPerSample);
    // The filter runs filterSteps times per sample, so each step covers a quarter of the angle:
    // 1000 Hz at 48 kHz is 0.0208 cycles per sample and 0.0052 per step. The second argument falls
    // from 2 at resonance 0 to 0 at 1.
    tuning = SvfTuning::fromCutoff(cyclesPerSample / filterSteps, 2.0f - 2.0f * resonance);
}

// Two stages with saturating feedback. The output is mostly the second one's, with some of the first's.
inline float Voice::filter(float x) {
    SvfStage::Output first{}, second{};
    for (int32_t step = 0; step < filterSteps; ++step) {
        // The feedback comes from the step before and survives from sample to sample, while x
        // stays the same for all four steps.
        first = stages[0].step(x + softKnee(feedback, 0.5545f, 1.8034264f), tuning);
        second = stages[1].step(first.low, tuning);
        feedback = std::clamp(second.band, -1.0f, 1.0f);
    }
    return first.low + 0.74f * (second.low - first.low);
}

bool Voice::render(float* __restrict left, float* __restrict right, int32_t frames) {
    const VoiceSettings& settings = shared.settings;
    // Holds one slice, so frames must not exceed longestSlice.
    float envelopeValues[H3DrexSynth::longestSlice];
    envelope.render(envelopeValues, frames);

    const float inverseRate = shared.synth.getContext()->inverseSampleRate;
    const float increment = hz * settings.pitchRatio * settings.bendRatio * inverseRate;
    // Semitones above the key where tracking adds nothing, about 15.5. Key 60 without
    // transposition or bend gives 44.5, which at a filterKeyTrack of 1 moves the knob by 44.5 /
    // 131.6 = 0.34.
    const float trackedKey =
        float(note.key) + settings.transposeSemitones - keyOfLowestCutoff - 12.0f + settings.bendSemitones;
    const float tracking = settings.filterKeyTrack / semitonesOfCutoff;
    float amplitude = 0.0f, output = 0.0f;
    for (int32_t i = 0; i < frames; ++i) {
        if (controlTick.next()) updateControls();
        // After the release the pitch stays where the glide had got to.
        if (gate || sustained) glide.step();
        const float env = envelopeValues[i], lfo = shared.lfoValues[i];

        // The LFO is shifted from -1..1 to 0..1, so it only widens. A sum of 0 gives a width of
        // 0.5 below, and 1 gives 0.96.
        const float pwm = (lfo + 1.0f) * 0.5f * settings.pwmLfo + settings.pwmManual + env * settings.pwmEnv;
        const float vibrato = lfoPitchTable.ratioAt(lfo * settings.lfoToPitch);
        const float oscillators =
            nextOscillatorSample(vibrato * glide.getRatio() * increment, pwm * 0.4603f + 0.5f);
        const float mix = flushTiny(oscillators + settings.noiseLevel * shared.noise[i]);

        const Float4 knobs = filterKnobs.next(1000.0f * inverseRate);
        const float cutoff = knobs[0] + lfo * settings.lfoToCutoff +
                             (trackedKey + glide.getSemitones()) * tracking + env * settings.envToCutoff;
        tuneFilter(std::clamp(cutoff, 0.0f, 1.0f), knobs[1]);

        amplitude = settings.vcaFollowsEnvelope ? env : gateAmplifier.getLevel();
        // The drive is taken out again after the filter, so it decides how hard the feedback
        // saturates and not how loud the voice is.
        output = filter(mix * filterDrive) * (1.0f / filterDrive) * amplitude;
        left[i] += output;
        right[i] += output;
        gateAmplifier.step();
    }
    lastLeft = lastRight = output;
    // The added 1 ranks held notes above released ones: held at 0.2 gives 1.2, released at 0.9
    // stays 0.9.
    level = amplitude + (gate ? 1.0f : 0.0f);
    glide.updateSource(shared.glideSource, note.key, hz);
    // Between two LFO cycles the envelope may have run out though the key is still down, so
    // silence doesn't end the voice here.
    if (settings.trigger == settings.TriggerLfo && envelope.hasGate())
        return true;  // the next cycle opens it
    return !(settings.vcaFollowsEnvelope ? envelope.isFinished() : gateAmplifier.isClosed());
}

}  // namespace Zel::H3M::SH101
