// What a voice does at its notes and at the control rate.
#include "engine/instruments/obsynth/OBSynthVoice.h"

#include "engine/instruments/common/Pitch.h"
#include "engine/instruments/obsynth/Calibration.h"

namespace Zel::H3M::OBSynth {

namespace {

// 0, +68, -60, -80, +55, -38, +71 and -75 cents.
constexpr float unisonDetunes[mostUnisonVoices] = {0.0f,        0.01416667f,  -0.0125f,    -0.01666667f,
                                                   0.01145833f, -0.00791667f, 0.01479167f, -0.015625f};
constexpr float osc2FixedHz = 329.62753f;    // without keyboard follow
constexpr int32_t fixedGlideSemitones = 43;  // a glide of fixed time lasts as long as one over this interval

}  // namespace

float VoiceSpread::random() {
    mixed ^= sum;
    sum += mixed;
    return float(sum) * 0x1p-32f;
}

float VoiceSpread::nextSpreadPosition(int32_t mode) {
    if (mode == VoiceSettings::RandomPan) return 2.0f * random() - 1.0f;
    constexpr float sequences[][4] = {{-1, 1}, {-1, 0, 1}, {-1, 0, 1, 0}};
    const auto length = size_t(mode) + 2;
    // The counter may come from a longer sequence: after a change from four steps to two, a 3
    // would lie past the end of the new one.
    if (panCounter >= length) panCounter = 0;
    const float position = sequences[mode][panCounter];
    panCounter = (panCounter + 1) % length;
    return position;
}

float Voice::calibration(int32_t row) const {
    return Calibration::table[size_t(row)][calibrationSlot];
}

// Notes

void Voice::noteOn(const H3NoteOn& newNote) {
    // Comes first, for the steps below read the new key and velocity: pitch by velocity, pan,
    // scaling and envelope times.
    changeKey(newNote, newNote.overlaps);
    unisonDetune = unisonDetunes[newNote.unisonIndex];
    // Nothing at full velocity. An amount of 0.5 at velocity 0.5 gives -0.25, which is 12
    // semitones down in units of 48.
    velocityPitches = Float4{settings.velocityToPitch[0], settings.velocityToPitch[1]} * (velocity - 1.0f);

    const float phase = shared.spread.random() * 0.8f;
    // The tolerance can push the phase of oscillator 2 below 0 or past 1, so floor brings it back
    // into the range that the bank keeps. The sub-oscillator starts in step with oscillator 1.
    const float osc2Phase = phase + calibration(Calibration::phase) * settings.calibration.phase;
    oscillators.start(Float4{phase, osc2Phase - std::floor(osc2Phase), phase});
    lastOutputs = Float4{};
    filterState = {};

    updateKeyPan();
    // The sound moves from where the last voice was heading to its own place. startPan overwrites
    // lastPanTarget, so it has to be read before.
    panRamp.value = shared.spread.lastPanTarget;
    startPan(settings.panSpreadSamples);
    driftX = driftY = driftZ = 1.0f;
    driftStep = (shared.spread.random() * 0.025f + 0.1f) * 2.91f / shared.synth.getContext()->sampleRate;

    updateLevelScaling();
    updateFilterScaling();
    for (int32_t number = 0; number < 3; ++number) {
        // Copied before envelopeSettings, which takes the curve from here. A change of the model
        // therefore waits for the next new note.
        envelopeCurves[number] = settings.envelopes[number].curve;
        envelopes[number].startEnvelope(envelopeSettings(number));
        isEnvelopeStale[number] = false;
    }
    updateLfo();
    lfo.drawRandom();
    lfo.restart(int32_t(settings.voiceLfo.delaySeconds * settings.sampleRate),
                int32_t(settings.voiceLfo.fadeSeconds * settings.sampleRate));
    updateControls();
    // Without the jump the note would slide in from the levels, filter and pitch of the voice's
    // previous one.
    for (LaneSmoother* smoother : {&levels, &filterKnobs, &increments}) smoother->jumpToTarget();
    modWheel = settings.modWheel;
    controlTick.restart();
}

// The envelopes run on.
void Voice::retrigger(const H3NoteOn& newNote) {
    changeKey(newNote, true);
    // At least 1 ms, 48 samples at 48 kHz: the voice may be sounding already, and a jump in pan
    // would click.
    startPan(std::max(settings.panSpreadSamples, int32_t(0.001f * shared.synth.getContext()->sampleRate)));
    updateControls();
    increments.jumpToTarget();
}

void Voice::changeKey(const H3NoteOn& newNote, bool isLegato) {
    key = shared.glideSource.key = newNote.key;
    velocity = float(newNote.velocity) / 127.0f;
    aftertouch = 0.0f;
    hz = hzOfKey(float(key) + whiteNoise() * 0.0005f);
    startGlide(isLegato);
}

void Voice::startGlide(bool isLegato) {
    const int32_t mode = settings.glideMode;
    // GlideAll wants the last note to be further back than the threshold, so notes struck nearly
    // together start on their own pitch.
    const bool glides =
        (mode == settings.GlideLegato && isLegato) ||
        (mode == settings.GlideAll && shared.synth.getSamplesSinceNoteOn() > settings.glideThreshold) ||
        (mode == settings.GlidePoly && shared.synth.hasLastNoteCutAVoice());
    if (!glides) return glide.stop();
    // Without a fixed time the glide grows with the distance in whole semitones: from 60.4 to key
    // 72 it counts 72 - 60 = 12, and to the same key it takes 0 samples.
    const int32_t semitones =
        settings.glideHasFixedTime ? fixedGlideSemitones : std::abs(key - int32_t(shared.glideSource.pitch));
    const float seconds = settings.glideSecondsPerSemitone * float(semitones) *
                          (1.0f + calibration(Calibration::glide) * settings.calibration.glide);
    glide.start(shared.glideSource, key, hz, int32_t(seconds * settings.sampleRate));
}

void Voice::startPan(int32_t samples) {
    panPosition = shared.spread.nextSpreadPosition(settings.panMode);
    aimPan(samples * settings.oversampling);
    shared.spread.lastPanTarget = panRamp.target;
}

void Voice::aimPan(int32_t steps) {
    // Maps -1 to 1 onto 0 to 1: position -1 with a spread of 0.5 lands on 0.25, and without spread
    // each position lands on 0.5.
    panRamp.aim((settings.panSpread * panPosition + 1.0f) * 0.5f, steps);
    panStepsLeft = steps;
}

void Voice::noteOff() {
    for (CurveEnvelope& envelope : envelopes) envelope.keyUp();
}

void Voice::fastRelease() {
    // 50 ms. The amplifier envelope alone decides when render reports the end, so the other two
    // can be left as they are.
    envelopes[0].releaseEnvelope(int32_t(0.05f * settings.sampleRate), envelopeCurves[0]);
}

// Settings

CurveEnvelope::Settings Voice::envelopeSettings(int32_t number) const {
    const EnvelopeSettings& envelope = settings.envelopes[number];
    const auto tolerance = [&](int32_t row) {
        return 1.0f + calibration(row + number) * settings.calibration.envelope;
    };
    // Soft notes add the first amount, high keys take off the second. With 0.5 s, an amount of
    // 1.25 s and velocity 0.6 the time is 0.5 + 0.4 * 1.25 = 1 s before the key counts. Large
    // amounts could push it below 0, hence the floor of 1 ms.
    const auto tracked = [&](float seconds, float byVelocity, float byKey) {
        return std::max(seconds + (1.0f - velocity) * byVelocity - keyFromCentre() * byKey, 0.001f);
    };
    const float delay = envelope.delay * tolerance(Calibration::delay);
    const float attack = tracked(envelope.attack, envelope.velocityToAttack, envelope.keyToAttack) *
                         tolerance(Calibration::attack);
    const float decay = tracked(envelope.decay, envelope.velocityToDecay, envelope.keyToDecay) *
                        tolerance(Calibration::decay);
    const float release = envelope.release * tolerance(Calibration::release);
    float timeScale = 1.0f;
    if (envelope.syncedCyclesPerBeat > 0.0f) {
        const H3ProcessContext& context = *shared.synth.getContext();
        const auto cycleSeconds =
            float(context.samplesPerBeat / context.sampleRate) / envelope.syncedCyclesPerBeat;
        // Makes the four times fill one cycle together: at 0.5 s per beat and 2 cycles per beat
        // the cycle is 0.25 s, so times that add up to 1 s are cut to a quarter.
        timeScale = cycleSeconds / (delay + attack + decay + release);
    }
    const auto stepsOf = [&](float seconds) {
        // The cap keeps the product within int32_t.
        return int32_t(std::min(seconds * timeScale * settings.sampleRate, 1e9f));
    };
    const RisingCurve& curve = envelopeCurves[number];
    return {.mode = envelope.mode,
            .delay = stepsOf(delay),
            .attack = stepsOf(attack),
            .decay = stepsOf(decay),
            .release = stepsOf(release),
            .sustain = envelope.sustain * tolerance(Calibration::sustain),
            .attackCurve = curve,
            .decayCurve = curve,
            .releaseCurve = curve};
}

void Voice::updateLfo() {
    const float tolerance = 1.0f + calibration(Calibration::lfoRate) * settings.calibration.lfo;
    settings.voiceLfo.applyTo(lfo, settings.secondsPerSample * tolerance);
}

void Voice::updateLevelScaling() {
    const Float4 tilt = settings.keyToLevels * keyFromCentre();
    // Cubed, this spans a factor of 8 either way, about 18 dB: a tilt of 1 gives 2, then 8, and a
    // tilt of -1 gives 0.5, then 0.125.
    const Float4 root = (3.0f + tilt) * tilt * 0.25f + 1.0f;  // 0.5 to 2
    levelScale = root * root * root;
    for (int32_t lane = 0; lane < 4; ++lane)
        levelScale[lane] *= scaledByVelocity(settings.velocityToLevels[lane]);
}

void Voice::updateFilterScaling() {
    // Velocity for the band-pass mix and key tracking of the cutoff come in later, in
    // prepareSlice.
    filterScale = Float4{scaledByVelocity(settings.velocityToCutoff),
                         scaledByVelocity(settings.velocityToResonance), 1.0f, 1.0f};
    filterOffset = Float4{0.0f, settings.keyToResonance * keyFromCentre()};
}

void Voice::updateKeyPan() {
    keyPan = settings.keyToPan * float(key - 64) / 127.0f +
             calibration(Calibration::pan) * settings.calibration.pan;
}

void Voice::updateControls() {
    levels.aim(levelScale * settings.levels);
    filterKnobs.adaptSpeed(settings.filterKnobs);
    filterKnobs.aim(atMost(atLeast(settings.filterKnobs * filterScale + filterOffset, 0.0f), 1.0f));

    const float bend1 = settings.bendTarget == settings.BendOsc2 ? 1.0f : shared.bendRatio;
    const float bend2 = settings.bendTarget == settings.BendOsc1 ? 1.0f : shared.bendRatio;
    const float hz1 = hz * settings.osc1Ratio * bend1;
    const float hz2 = (settings.osc2KeyFollow * hz + (1.0f - settings.osc2KeyFollow) * osc2FixedHz) *
                      settings.osc2Ratio * bend2;
    // The sub-oscillator takes the pitch of oscillator 1 here; its octave down comes from
    // pitchRatios.
    increments.aim(Float4{hz1, hz2, hz1, hz2} * settings.secondsPerSample);

    for (int32_t number = 0; number < 3; ++number)
        if (std::exchange(isEnvelopeStale[number], false))
            envelopes[number].updateEnvelope(envelopeSettings(number));
}

}  // namespace Zel::H3M::OBSynth
