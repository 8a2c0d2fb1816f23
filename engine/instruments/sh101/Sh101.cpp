/*
 * Turns stored parameters, events and the song's tempo into the state that the voices share, and
 * renders the mono sound from it. Plain formulas are gathered in updateSettings, while rates,
 * envelope stages, play modes and the lo-fi stage are updated as their parameter is applied. For a
 * block, renderVoices fills the shared noise and LFO buffers before the base class renders the
 * voices that read them; with the LFO as trigger it does so in chunks. postProcess then filters
 * the left channel and copies it to the right.
 */
#include "engine/instruments/sh101/Sh101.h"

#include <algorithm>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/instruments/common/Pitch.h"
#include "engine/instruments/sh101/Sh101Parameters.h"
#include "engine/parameters/CurveTypes.h"

namespace Zel::H3M::SH101 {

namespace {

constexpr int32_t voiceWeight = 25;
constexpr int32_t noiseShape = 8;  // of the LFO
enum PwmSource : int32_t { PwmEnv, PwmManual, PwmLfo };
enum SubMode : int32_t { TwoOctavesNarrow, TwoOctaves, OneOctave };

constexpr PatternParameters patternParameters{.stepCount = stepCount,
                                              .laneCount = 1,
                                              .currentStep = StepSequencerCurrentStep,
                                              .playbackSteps = StepSequencerNumPlaybackSteps,
                                              .firstNote = FirstNote,
                                              .firstGate = FirstGate,
                                              .firstActive = FirstActive};

// The tapers of the mixer's sliders.
using Point = kxParameterTypeCustomMeasurements::Point;
constexpr Point sawPoints[] = {{0, 0}, {0.25f, 0.095934f}, {0.5f, 0.188125f}, {0.75f, 0.510272f}, {1, 1}};
constexpr Point pulsePoints[] = {{0, 0}, {0.25f, 0.102438f}, {0.5f, 0.193375f}, {0.75f, 0.513086f}, {1, 1}};
constexpr Point noisePoints[] = {{0, 0}, {0.25f, 0.13f}, {0.5f, 0.2245f}, {0.75f, 0.65f}, {1, 1}};
// Falls as the slider rises. It multiplies the exponential subLevelCurve, so that low settings are
// lifted: by 5 near 0, by 2.16 at half and by 1 at full.
constexpr Point subScalePoints[] = {{0, 5}, {0.25f, 3.6f}, {0.5f, 2.16f}, {0.75f, 1.625f}, {1, 1}};
const kxParameterTypeCustomMeasurements sawCurve{sawPoints}, pulseCurve{pulsePoints}, noiseCurve{noisePoints},
    subScaleCurve{subScalePoints};
const kxParameterInterpolated<kxParameterTypeVariableExp> subLevelCurve{0.0f, 1.0f, 4.0f};

}  // namespace

// The voices are built from shared, which therefore has to stay declared before them in the class.
Sh101::Sh101(kxDSP_Parent* owner, H3ProcessContext* context)
    : SequencedSynth(owner, context, voiceWeight, ArpeggiatorHold, patternParameters),
      voices(64, Voice(shared)) {
    useVoices(voices);
    useParameters(parameters, {StepSequencerTie, StepSequencerRest, StepSequencerClear,
                               StepSequencerTimeShiftLeft, StepSequencerTimeShiftRight});
    repeatedNotes = RepeatedNotes::Retrigger;
    arp.alignToBeat = false;
}

bool Sh101::prepare(H3ProcessContext* newContext) {
    SequencedSynth::prepare(newContext);
    const float sampleRate = context->sampleRate;
    // The exponents make the factors independent of the sample rate: over 32 samples at 44100 Hz,
    // about 0.73 ms, the attack factor multiplies up to 0.5, and over 64 samples the release
    // factor to 0.75.
    shared.settings.gateAttackFactor = std::pow(0.5f, 44100.0f / (32.0f * sampleRate));
    shared.settings.gateReleaseFactor = std::pow(0.75f, 44100.0f / (64.0f * sampleRate));
    shared.glideSource = {};
    // The start of a cycle; the phase runs from -1 to 1.
    shared.lfo.cycle.phase = -1.0f;
    onPitchBend({});
    noiseFilters[0].prepare(1000.0f / sampleRate);
    noiseFilters[1].prepare(2800.0f / sampleRate);
    dcBlocker.setCoefficient(rcCoefficient(4.0f / sampleRate));
    dcBlocker.clear();
    loFi.clear();
    // The LFO's rate and the envelope's stages are worked out from the sample rate, so the
    // parameters are applied again once the context is in place.
    applyAllParameters();
    return true;
}

// Parameters

const kxParameterInfo* Sh101::getParameterInfo(int32_t index) const {
    // The stored LFO speed stays the same number, but with sync on it is read as a note division
    // instead of Hz. The index must lie within the table, as it isn't checked here.
    return index == LfoSpeed && isOn(LfoSync) ? &syncedLfoSpeed : parameters.data() + index;
}

bool Sh101::hasDynamicParameterInfo(int32_t index) const {
    // The speed's description changes with the sync switch, and the play switches can be turned
    // off by applyPlayMode.
    return index == LfoSpeed || (index >= ArpeggiatorUp && index <= ArpeggiatorUpDown) ||
           index == ArpeggiatorHold ||
           (index >= StepSequencerRecord && index <= StepSequencerNumPlaybackSteps) ||
           (index >= FirstNote && index < StepSequencerLocked);
}

// Relies on the order of the parameter indices. Those without a case of their own go to
// updateSettings if they lie before EnvAttack and to the pattern if they lie after EnvRelease, so
// a new parameter needs either a fitting place or a case.
void Sh101::applyParameter(int32_t index, float value) {
    if (index >= EnvAttack && index <= EnvRelease) return applyEnvelopeParameter(index);
    switch (index) {
        case OutputVolume:
            return setVolume(0.25f * value);
        case LfoShape:
            return shared.lfo.setShape(stepOf(index));
        case LfoSync:
            // The speed now has another description, and its rate has to be worked out anew as
            // well, hence the fall through.
            notifyObserver(ObserverCode::infoChanged, LfoSpeed);
            [[fallthrough]];
        case LfoSpeed:
        case StepSequencerClockSource:
        case StepSequencerStepSpeed:
            return updateRates();
        case ArpeggiatorUp:
        case ArpeggiatorDown:
        case ArpeggiatorUpDown:
        case StepSequencerRecord:
        case StepSequencerPlayback:
            return applyPlayMode(index);
        case ArpeggiatorGate:
            arp.gate = gateOf(value);
            return;
        case ArpeggiatorHold:
            return applyHold(isOn(index));
        case ArpeggiatorOctaves:
            arp.octaves = stepOf(index);
            return;
        case StepSequencerTranspose:
            sequencer.lanes[0].transpose = stepOf(index);
            return;
        case StepSequencerSwing:
            return applySwing(value);
        case DecimatorAmount:
        case BitCrushAmount:
        case LofiDryWet:
            return loFi.set(getParameter(DecimatorAmount), getParameter(BitCrushAmount),
                            getParameter(LofiDryWet));
        default:
            return index < EnvAttack ? markSettingsStale() : applyPatternParameter(index, value);
    }
}

// All that is only a formula of stored values.
void Sh101::updateSettings() {
    const auto value = [this](int32_t index) { return getParameter(index); };
    VoiceSettings& settings = shared.settings;
    settings.transposeSemitones = plainOf(GlobalTranspose);
    // The four ranges give 0.25, 0.5, 1 and 2. With 12 semitones of transposition the second one
    // comes to 2 * 0.5 = 1.
    settings.pitchRatio =
        ratioOfSemitones(settings.transposeSemitones) * 0.25f * float(1 << stepOf(VcoRange));
    settings.glideMode = stepOf(PortamentoMode);
    settings.glideSeconds = plainOf(PortamentoTime);

    // The second factor lowers the middle of the taper further: at half, 0.188125 * 0.875 is about
    // 0.165, while full stays at 1.
    settings.sawLevel = sawCurve.toPlain(value(OscSaw)) * (0.25f * value(OscSaw) + 0.75f);
    settings.pulseLevel = pulseCurve.toPlain(value(OscPulse)) * 0.75f;
    settings.subLevel =
        subScaleCurve.toPlain(value(SubLevel)) * 0.47f * subLevelCurve.toPlain(value(SubLevel));
    // Resonance adds up to 0.001 of noise even with the noise slider at 0.
    settings.noiseLevel = noiseCurve.toPlain(value(NoiseLevel)) * 3.8f + value(VcfReso) * 0.001f;
    settings.subRatio = stepOf(SubType) == OneOctave ? 0.5f : 0.25f;
    settings.subWidth = stepOf(SubType) == TwoOctavesNarrow ? 0.75f : 0.5f;
    const float vibrato = value(LfoPitchModulationAmount);
    // The cube gives fine control of small depths: half the slider yields 0.76 * 0.125 = 0.095.
    settings.lfoToPitch = 0.76f * vibrato * vibrato * vibrato;
    // One slider serves three sources. The chosen source gets its value and the other two get 0,
    // so the voices can add them up without knowing the choice.
    const auto pwmFrom = [&](PwmSource source) {
        return stepOf(PulseWidthModulationSource) == source ? value(PulseWidth) : 0.0f;
    };
    settings.pwmEnv = pwmFrom(PwmEnv);
    settings.pwmManual = pwmFrom(PwmManual);
    settings.pwmLfo = pwmFrom(PwmLfo);

    settings.filterKnobs = Float4{0.94332474f * value(VcfCutoff), 0.828f * value(VcfReso)};
    // Squared, so half the slider gives about 0.166 rather than half of 0.663.
    settings.envToCutoff = 0.663f * value(VcfEnvAmount) * value(VcfEnvAmount);
    settings.lfoToCutoff = 0.3f * value(VcfModAmount);
    settings.filterKeyTrack = value(VcfKeyboardAmount);
    settings.vcaFollowsEnvelope = stepOf(VcaMode) == 1;
    // Stored as the bare step, so the names in envTriggerType have to keep the order of the
    // trigger constants.
    settings.trigger = stepOf(VcaEnvTrig);
}

// Fills in all four values, then has each voice update just the stage that changed. The stage is
// found by subtraction, so the envelope parameters must be in the order of LinearEnvelope's
// stages.
void Sh101::applyEnvelopeParameter(int32_t index) {
    LinearEnvelopeSettings& settings = shared.settings.envelope;
    settings = {.attackSeconds = plainOf(EnvAttack),
                .sustain = getParameter(EnvSustain),
                .decaySeconds = plainOf(EnvDecay),
                .releaseSeconds = plainOf(EnvRelease)};
    const auto stage = LinearEnvelope::Stage(index - EnvAttack);
    forEachVoice<Voice>(
        [&](Voice& voice) { voice.getEnvelope().updateStage(stage, context->sampleRate, settings); });
}

// Has to run again when the tempo changes, since synced rates depend on it. The steps follow the
// LFO's rate, synced or not, unless the clock source is the DAW.
void Sh101::updateRates() {
    const float lfoHz =
        isOn(LfoSync) ? synthDivisions.hzAt(getParameter(LfoSpeed), *context) : plainOf(LfoSpeed);
    shared.lfo.cycle.setRate(lfoHz / context->sampleRate);
    const bool followsDaw = isOn(StepSequencerClockSource);
    setStepRate(followsDaw ? synthDivisions.hzAt(getParameter(StepSequencerStepSpeed), *context) : lfoHz);
}

// Of the three arpeggiator modes, recording and playback, at most one is on.
void Sh101::applyPlayMode(int32_t index) {
    for (const int32_t other :
         {StepSequencerRecord, StepSequencerPlayback, ArpeggiatorUp, ArpeggiatorDown, ArpeggiatorUpDown})
        if (other != index && isOn(index) && isOn(other)) setAndApply(other, 0.0f);

    sequencer.recording = isOn(StepSequencerRecord);
    sequencerOn = sequencer.recording || isOn(StepSequencerPlayback);
    const bool arpeggiates = isOn(ArpeggiatorUp) || isOn(ArpeggiatorDown) || isOn(ArpeggiatorUpDown);
    if (arpeggiates) arp.mode = isOn(ArpeggiatorUp) ? arp.Up : isOn(ArpeggiatorDown) ? arp.Down : arp.UpDown;
    // Compared with the present state, so that going from Up to Down changes the mode without
    // stopping the arpeggiator: Down is already on while Up is cleared.
    if (arpeggiates != arp.isEnabled()) applyArpeggiatorOn(arpeggiates);
}

void Sh101::onSwitch(int32_t index, bool on) {
    if (index == StepSequencerRecord && !on) endRecording();
    // Also reached when recording ends, so playback begins from the start of the pattern. A
    // running recording keeps its place.
    if ((index == StepSequencerRecord || index == StepSequencerPlayback) && !isRecording()) rewindPattern();
    if (index == StepSequencerLegato) setGateOfCurrentStep();
    // The switches below work as push buttons and act on being turned on only. Tie and rest write
    // a step, so they need a recording.
    if (!on) return;
    if (index == StepSequencerClear) clearPattern();
    if (index == StepSequencerTimeShiftLeft) shiftPatternLeft();
    if (index == StepSequencerTimeShiftRight) shiftPatternRight();
    if (index == StepSequencerTie && isRecording()) record(Midi::StepSequencerStep::tie);
    if (index == StepSequencerRest && isRecording()) record(Midi::StepSequencerStep::none);
}

void Sh101::setGateOfCurrentStep() {
    setAndApply(FirstGate + sequencer.getCurrentStep(), isOn(StepSequencerLegato) ? 1.0f : defaultGate);
}

// Takes a key or one of the special step values for tie and rest. Lane 0 is the only lane, and 127
// is passed whatever the velocity of the played note.
void Sh101::record(int32_t note) {
    recordNote(0, note, 127);
    finishRecordedStep();
}

// A locked pattern survives what is loaded during a suspension.
void Sh101::onRestoreParameters(std::span<float> saved) {
    // Writes the present pattern over the values about to be restored. The lock is read as it is
    // now, and the loop stops before it, so the lock switch itself still comes from the saved
    // values. The parameters from tie to rest do too.
    if (!isOn(StepSequencerLocked)) return;
    for (int32_t index = StepSequencerCurrentStep; index < StepSequencerLocked; ++index)
        if (index < StepSequencerTie || index > StepSequencerRest) saved[size_t(index)] = getParameter(index);
}

// Events

bool Sh101::play(const H3Event& event) {
    if (event.kind() == EventKind::NoteOn && isRecording()) {
        // Before record, which finishes the step: the gate belongs to the step that this note goes
        // into.
        setGateOfCurrentStep();
        record(event.key);
    }
    return SequencedSynth::play(event);
}

void Sh101::onController(uint8_t controller, uint8_t value) {
    if (controller == Controller::modWheel) modWheel = float(value) / 127.0f;
}

void Sh101::onPitchBend(const H3Event& event) {
    shared.settings.bendSemitones = event.bendSemitones();
    shared.settings.bendRatio = ratioOfSemitones(shared.settings.bendSemitones);
}

void Sh101::onResetAllControllers() {
    onPitchBend({});
    modWheel = 0.0f;
    setSustain(false);
}

// Sets the LFO to the phase it would have had if it had run since the song's start. With an
// increment of 1/512 a cycle lasts 1024, so a position of 1280 wraps to 256, a quarter of a cycle,
// and the phase becomes -0.5. A stopped LFO has no period to divide by and keeps its phase.
void Sh101::onPatternAligned(int64_t songStep) {
    const double cyclesPerSample = 0.5 * shared.lfo.cycle.increment;
    if (cyclesPerSample <= 0.0) return;
    const double period = std::trunc(1.0 / cyclesPerSample);
    shared.lfo.cycle.phase = float(wrap(double(songStep), period) * cyclesPerSample * 2.0 - 1.0);
}

// Rendering

void Sh101::renderLfoAndNoise(int32_t frames) {
    fillWhiteNoise(shared.noise, frames);
    for (int32_t i = 0; i < frames; ++i) {
        // The gain of 8 drives most samples into the limits, which makes the noise nearly
        // two-valued before the two lowpasses round it off.
        const float clipped = std::clamp(8.0f * shared.noise[i], -1.0f, 1.0f);
        shared.noise[i] = std::clamp(noiseFilters[1].process(noiseFilters[0].process(clipped)), -0.9f, 0.9f);
    }
    // Rendered even if the noise shape replaces the result, so that the phase moves on.
    shared.lfo.render(shared.lfoValues, frames);
    const float* source = shared.lfo.getShape() == noiseShape ? shared.noise : shared.lfoValues;
    // The amount sets how much of the depth is left to the wheel: at 0 the depth is 1, at 1 it
    // equals the wheel, and at 0.5 with the wheel down it is 0.5.
    const float depth = 1.0f + getParameter(ModWheelLfoAmount) * (modWheel - 1.0f);
    for (int32_t i = 0; i < frames; ++i) shared.lfoValues[i] = source[i] * depth;
}

bool Sh101::renderVoices(float* left, float* right, int32_t frames) {
    if (!hasActiveVoices()) {
        // The LFO runs on through silence, so a new note meets it where it would have been.
        LfoCycle& cycle = shared.lfo.cycle;
        cycle.phase += float(frames) * cycle.increment;
        if (cycle.isAtEnd()) cycle.phase -= std::trunc(cycle.phase) + 1.0f;
        return false;
    }
    if (shared.settings.trigger == VoiceSettings::TriggerLfo)
        return renderTriggeredByLfo(left, right, frames);
    renderLfoAndNoise(frames);
    return H3DrexSynth::renderVoices(left, right, frames);
}

// In chunks that end where the LFO's phase passes 0 or the end of its cycle.
bool Sh101::renderTriggeredByLfo(float* left, float* right, int32_t frames) {
    const LfoCycle& cycle = shared.lfo.cycle;
    // Counts the samples until the phase has gone past a point: a distance of 0.9 at an increment
    // of 0.25 is 3.6 steps, so 4 samples. The clamp covers a stopped LFO and keeps the conversion
    // in range; the added 1 makes each chunk at least one sample long, so the loop ends.
    const auto samplesToPass = [&](float distance) {
        const float whole = cycle.increment > 0.0f ? distance / cycle.increment : float(longestSlice);
        return int32_t(std::clamp(whole, 0.0f, float(longestSlice))) + 1;
    };
    bool hasSound = false;
    for (int32_t done = 0; done < frames;) {
        const int32_t toWrap = samplesToPass(1.0f - cycle.phase);
        // From the second half of a cycle the next 0 lies beyond the wrap: at 0.5 it is 1.5 away.
        const int32_t toZero = samplesToPass(cycle.phase < 0.0f ? -cycle.phase : 2.0f - cycle.phase);
        const int32_t chunk = std::min({frames - done, toWrap, toZero});
        renderLfoAndNoise(chunk);
        hasSound |= H3DrexSynth::renderVoices(left + done, right + done, chunk);
        forEachVoice<Voice>([&](Voice& voice) {
            // After rendering, so the gate takes effect from the next chunk. If a fast LFO passes
            // both points in one chunk, the gate ends up on.
            if (chunk == toZero) voice.lfoGateOff();
            if (chunk == toWrap) voice.lfoGateOn();
        });
        done += chunk;
    }
    return hasSound;
}

bool Sh101::postProcess(float* left, float* right, int32_t frames, bool hasSound) {
    // The DC blocker may still ring after the last voice, so the output counts as silent only once
    // it rests too.
    if (!hasSound && dcBlocker.isAtRest()) {
        loFi.clear();
        applyVolume(left, right, frames, false);
        return false;
    }
    // Only the left channel is processed; the copy below replaces the right one.
    for (int32_t i = 0; i < frames; ++i) left[i] = dcBlocker.process(left[i]);
    if (isOn(LofiOnOff)) loFi.process(left, frames);
    std::copy_n(left, frames, right);
    applyVolume(left, right, frames, true);
    return true;
}

}  // namespace Zel::H3M::SH101
