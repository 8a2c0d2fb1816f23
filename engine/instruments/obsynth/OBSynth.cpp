/*
 * Connects parameters, MIDI events and rendering of the instrument. Most parameter changes are
 * just noted in a bit set; updateSettings later reads them into the shared settings in one go and
 * tells the sounding voices what they must reload. Volume, polyphony, bend range and the
 * arpeggiator or sequencer take effect at once. To render, the voices are summed into oversampled
 * buffers, halved in rate as often as needed, passed through a DC blocker and added to the output.
 * While the pattern records, notes are also gathered into chords, timed by generateNotes.
 */
#include "engine/instruments/obsynth/OBSynth.h"

#include <algorithm>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/instruments/common/HighPassLaw.h"
#include "engine/instruments/common/Pitch.h"
#include "engine/instruments/obsynth/Calibration.h"

namespace Zel::H3M::OBSynth {

namespace {

constexpr int32_t voiceWeight = 208;
constexpr size_t voiceCount = 64;

// Tells the base class where the pattern lies among this instrument's parameters and how large it
// is.
constexpr PatternParameters patternParameters{.stepCount = stepCount,
                                              .laneCount = laneCount,
                                              .currentStep = StepSequencerCurrentStep,
                                              .playbackSteps = StepSequencerNumPlaybackSteps,
                                              .firstNote = FirstNote,
                                              .firstGate = FirstGate,
                                              .firstVelocity = FirstVelocity};

// Both ends belong to the range.
constexpr bool isWithin(int32_t index, int32_t first, int32_t last) {
    return index >= first && index <= last;
}

// Passes a changed parameter on to a voice that sounds, where the voice doesn't read it by itself.
void updateVoice(Voice& voice, int32_t index) {
    // These ranges depend on the order of the enum: a parameter inserted between the two ends
    // reloads the envelope as well. The model stands just before its envelope's mode, outside the
    // range, so changing it reloads nothing here.
    if (isWithin(index, Env1Mode, Env1Release)) voice.reloadEnvelope(0);
    if (isWithin(index, FltEnvMode, FltRelease)) voice.reloadEnvelope(1);
    if (isWithin(index, Env3Mode, Env3Release)) voice.reloadEnvelope(2);
    if (isWithin(index, VelocityOsc1LevelAmount, VelocityNoiseLevelAmount) ||
        isWithin(index, KeyTrackOsc1LevelAmount, KeyTrackNoiseLevelAmount))
        voice.updateLevelScaling();
    if (index == VelocityCutoffAmount || index == VelocityResonanceAmount || index == KeyTrackResonanceAmount)
        voice.updateFilterScaling();
    if (index == KeyTrackVoicePanAmount) voice.updateKeyPan();
    if (index == PanSpread) voice.updatePanSpread();
}

}  // namespace

OBSynth::OBSynth(kxDSP_Parent* owner, H3ProcessContext* context)
    : SequencedSynth(owner, context, voiceWeight, ArpeggiatorHold, patternParameters) {
    // Room for all voices is taken at once, so adding them never moves those already built.
    voices.reserve(voiceCount);
    // Voices beyond the number of calibration slots start again at slot 0 and share its
    // calibration number.
    for (size_t number = 0; number < voiceCount; ++number)
        voices.emplace_back(shared, number % Calibration::slotCount);
    useVoices(voices, mostUnisonVoices);
    useParameters(parameters, {StepSequencerClear, StepSequencerTimeShiftLeft, StepSequencerTimeShiftRight});
}

// Brings the instrument to a silent, neutral state for a possibly new sample rate. The parameters
// are applied before updateSettings, so their change bits are set when it runs.
bool OBSynth::prepare(H3ProcessContext* newContext) {
    SequencedSynth::prepare(newContext);
    shared.spread = {};
    shared.glideSource = {};
    onPitchBend({});
    globalLfo.restart();
    chordTimer.reset();
    applyAllParameters();
    updateSettings();
    for (OutputChannel& channel : channels) {
        channel.latest = 0.0f;
        channel.dcBlocker.clear();
    }
    // Needed even though updateSettings may have called it: that happens only when the
    // oversampling changed, and before the latest values were zeroed.
    fitOutput();
    return true;
}

// Parameters

const kxParameterInfo* OBSynth::getParameterInfo(int32_t index) const {
    // The loop must bind by reference. The returned pointer then leads into the constant table;
    // with a copy it would point to something that ends with the loop.
    for (const auto& [switchIndex, row] : parameterVariants)
        if (index == row.index && getParameter(switchIndex) >= 0.5f) return &row;
    // The index is not checked, and the table has to be in the order of the enum.
    return parameters.data() + index;
}

bool OBSynth::hasDynamicParameterInfo(int32_t index) const {
    constexpr int32_t others[] = {Polyphony,
                                  UnisonVoices,
                                  ArpeggiatorOn,
                                  ArpeggiatorHold,
                                  StepSequencerOn,
                                  StepSequencerClear,
                                  StepSequencerCurrentStep,
                                  GlideTime,
                                  GlobalLfoSpeed,
                                  VoiceLfoSpeed,
                                  ArpeggiatorSpeed};
    // The range covers the notes, velocities and gates of the pattern, 128 + 128 + 32 parameters.
    return isWithin(index, FirstNote, FirstLaneTranspose - 1) || std::ranges::count(others, index) > 0;
}

void OBSynth::applyParameter(int32_t index, float value) {
    // The switch changes which row getParameterInfo returns, so the observer is told about the
    // parameter described there, not about the switch.
    for (const auto& [switchIndex, row] : parameterVariants)
        if (index == switchIndex) notifyObserver(ObserverCode::infoChanged, row.index);
    if (isWithin(index, ArpeggiatorStepSeqSyncToDaw, FirstLaneTranspose + laneCount - 1))
        return applyPlayParameter(index, value);
    switch (index) {
        case UnisonVoices:
            // The unison count is set before falling through, so that the polyphony choice is
            // applied again on top of the new count. The code below therefore reads Polyphony from
            // the store: value may belong to UnisonVoices.
            setUnisonCount(stepOf(index));
            updateVolume();
            [[fallthrough]];
        case Polyphony:
            sequencer.endsRepeatedNotes = stepOf(Polyphony) >= 2;  // the mono modes continue them
            return applyPolyphonyChoice(stepOf(Polyphony));
        case OutputVolume:
            return updateVolume();
        case NotePriority:
            return setNotePriority(stepOf(index));
        case PitchBendUpRange:
            return passBendRange(BendDirection::Up, stepOf(index));
        case PitchBendDownRange:
            return passBendRange(BendDirection::Down, stepOf(index));
        default:
            // Several changes before the next updateSettings cost one update, and a repeated
            // change of the same parameter sets the same bit.
            changedSettings.set(size_t(index));
            markSettingsStale();
    }
}

// The square gives finer control at low volumes, and the divisor lowers the level as the unison
// parameter rises. A volume of 0.5 gives 1.5 with that parameter at 0 and 0.75 with it at 1.
void OBSynth::updateVolume() {
    const float volume = getParameter(OutputVolume);
    setVolume(6.0f * volume * volume / (getParameter(UnisonVoices) + 1.0f));
}

void OBSynth::updateSettings() {
    VoiceSettings& settings = shared.settings;
    const int32_t oldOversampling = settings.oversampling;
    settings.update(*this);
    // The decimators hold samples taken at the old rate and have to be refilled when the factor
    // changes.
    if (settings.oversampling != oldOversampling) fitOutput();
    settings.globalLfo.applyTo(globalLfo, settings.secondsPerSample);
    forEachVoice<Voice>([](Voice& voice) { voice.updateLfo(); });
    // Stops where the arpeggiator's parameters begin. The few settings numbered behind the lane
    // transposes also set bits, but updateVoice has no case for them; they are simply cleared
    // below.
    for (int32_t index = 0; index < ArpeggiatorStepSeqSyncToDaw; ++index)
        if (changedSettings[size_t(index)])
            forEachVoice<Voice>([index](Voice& voice) { updateVoice(voice, index); });
    changedSettings.reset();
}

// The arpeggiator and the sequencer, of which one at most is on.
void OBSynth::applyPlayParameter(int32_t index, float value) {
    const bool on = isOn(index);
    // Turning one on turns the other off. The one turned off has on as false, so the two can't go
    // on switching each other.
    if (index == ArpeggiatorOn && on) setAndApply(StepSequencerOn, 0.0f);
    if (index == StepSequencerOn && on) setAndApply(ArpeggiatorOn, 0.0f);

    // One switch serves both: the assignment sets the arpeggiator's flag and hands the same value
    // to the sequencer.
    if (index == ArpeggiatorStepSeqSyncToDaw)
        sequencer.setFollowsHostTransport(arp.alignToBeat = value >= 0.5f);
    if (index == ArpeggiatorSync || index == ArpeggiatorSpeed) updateStepRate();
    if (index == ArpeggiatorSwing) applySwing(value);

    if (index == ArpeggiatorOn) applyArpeggiatorOn(on);
    if (index == ArpeggiatorRange) arp.octaves = stepOf(index);
    if (index == ArpeggiatorHold) applyHold(on);
    if (index == ArpeggiatorGate) arp.gate = gateOf(value);
    if (index == ArpeggiatorPlayMode) arp.mode = stepOf(index);
    if (index == ArpeggiatorPattern) arp.rhythmPattern = stepOf(index);
    // The first choice, step 0, is an interleave of 1.
    if (index == ArpeggiatorStride) arp.interleave = stepOf(index) + 1;
    if (index == ArpeggiatorStrideReset) arp.resetInterleaveAtCycleEnd = on;

    if (index == StepSequencerOn) sequencerOn = on;
    if (index == StepSequencerPlaybackMode) sequencer.recording = on;
    // The upper end is kept by the range check in applyParameter, which lets through no more than
    // laneCount transposes.
    if (index >= FirstLaneTranspose)
        sequencer.lanes[size_t(index - FirstLaneTranspose)].transpose = stepOf(index);
    applyPatternParameter(index, value);
}

// Must run again when the tempo changes, as the synced rate is worked out from it.
void OBSynth::updateStepRate() {
    const float speed = getParameter(ArpeggiatorSpeed);
    const bool isSynced = getParameter(ArpeggiatorSync) >= 0.5f;
    setStepRate(isSynced ? synthDivisions.hzAt(speed, *context) : lfoRateType.toPlain(speed));
}

void OBSynth::onSwitch(int32_t index, bool on) {
    if (index == StepSequencerOn) sequencer.resync();
    if (index == StepSequencerPlaybackMode && !on) {
        // The order matters: a chord still open gets its step finished while the recording is on,
        // and the pattern is rewound last.
        closeChord();
        endRecording();
        rewindPattern();
    }
    if (!on) return;
    if (index == StepSequencerClear) {
        // The open chord is dropped, not closed. Otherwise its timer would run out later and
        // finish a step in the pattern just cleared.
        chordTimer.reset();
        clearPattern();
    }
    if (index == StepSequencerTimeShiftLeft) shiftPatternLeft();
    if (index == StepSequencerTimeShiftRight) shiftPatternRight();
}

// Events

bool OBSynth::play(const H3Event& event) {
    if (event.kind() == EventKind::NoteOn) {
        // Asked before the base class handles the note, while the voices still show whether it
        // starts from silence.
        if (!hasActiveVoices()) globalLfo.restart();
        if (isRecording()) recordChordNote(event);
    }
    return SequencedSynth::play(event);
}

// Notes that follow a chord's first one closely go into the next lanes of the same step.
void OBSynth::recordChordNote(const H3Event& event) {
    // A fifth note within the window goes to lane 0 again. The timer is not restarted by later
    // notes, so the window counts from the first.
    recordLane = chordTimer ? (recordLane + 1) % laneCount : 0;
    if (!chordTimer) chordTimer = 0;
    recordNote(recordLane, event.key, event.velocity);
}

void OBSynth::closeChord() {
    // The exchange empties the timer and reports whether it was running, so a second call does
    // nothing. A timer at 0 counts as running, since the optional holds a value.
    if (std::exchange(chordTimer, std::nullopt)) finishRecordedStep();
}

void OBSynth::generateNotes(int32_t frames) {
    if (chordTimer) {
        *chordTimer += frames;
        // Checked once per call, so a chord may stay open a little longer than the window. At
        // 48000 Hz the window is 2400 samples; in steps of 512 it closes at 2560.
        if (*chordTimer > getChordWindow()) closeChord();
    }
    SequencedSynth::generateNotes(frames);
}

void OBSynth::onController(uint8_t controller, uint8_t value) {
    if (controller == Controller::modWheel) setAndApply(ModWheelParameter, float(value) / 127.0f);
}

void OBSynth::onPitchBend(const H3Event& event) {
    shared.pitchBendSemitones = event.bendSemitones();
    shared.bendRatio = ratioOfSemitones(shared.pitchBendSemitones);
}

void OBSynth::onPolyPressure(uint8_t key, uint8_t pressure) {
    // Does not stop at the first match, as several voices can hold the same key.
    forEachVoice<Voice>([&](Voice& voice) {
        if (voice.note.key == key) voice.setAftertouch(pressure);
    });
}

void OBSynth::onChannelPressure(uint8_t pressure) {
    forEachVoice<Voice>([&](Voice& voice) { voice.setAftertouch(pressure); });
}

// The mod wheel parameter and the voices' aftertouch keep their values.
void OBSynth::onResetAllControllers() {
    onPitchBend({});
    setSustain(false);
}

void OBSynth::onTempoChanged() {
    updateSettings();
    updateStepRate();
    // A new tempo sets no change bit, so updateSettings alone would leave the synced envelopes
    // running at their old times.
    for (int32_t number = 0; number < 3; ++number)
        if (shared.settings.envelopes[number].syncedCyclesPerBeat > 0.0f)
            forEachVoice<Voice>([number](Voice& voice) { voice.reloadEnvelope(number); });
}

// Rendering

// To the oversampling.
void OBSynth::fitOutput() {
    for (OutputChannel& channel : channels) {
        // The filter's weights add up to 1, so decimators filled with the last value carry on at
        // that level instead of jumping from 0.
        channel.decimators[0] = channel.decimators[1] = HalfbandDecimator(channel.latest);
        channel.dcBlocker.setCoefficient(outputHighPassCoefficient(5.0f * shared.settings.secondsPerSample));
    }
}

bool OBSynth::renderVoices(float* left, float* right, int32_t frames) {
    const int32_t samples = frames * shared.settings.oversampling;
    if (hasActiveVoices()) {
        globalLfo.render(shared.globalLfo, samples);
    } else {
        // The LFO keeps its place in time while nothing sounds. Rendering goes on until both DC
        // blockers have settled, so their tails are not cut off.
        globalLfo.skip(samples);
        if (channels[0].dcBlocker.isAtRest() && channels[1].dcBlocker.isAtRest()) return false;
    }
    for (OutputChannel& channel : channels) std::fill_n(channel.oversampled, samples, 0.0f);
    renderTogether(channels[0].oversampled, channels[1].oversampled, samples);
    // Named with its class because a plain call would enter this same method again.
    H3DrexSynth::renderVoices(channels[0].oversampled, channels[1].oversampled, samples);
    addOutput(channels[0], left, frames);
    addOutput(channels[1], right, frames);
    return true;
}

void OBSynth::renderTogether(float* left, float* right, int32_t samples) {
    Voice* group[Voice::mostTogether];
    size_t count = 0;
    forEachVoice<Voice>([&](Voice& voice) {
        if (voice.finished) return;
        // A full group is rendered when one more voice turns up, and the exchange empties it for
        // that voice. With room for four, six sounding voices go as four and then two.
        if (count == Voice::mostTogether)
            Voice::renderTogether({group, std::exchange(count, 0)}, left, right, samples);
        group[count++] = &voice;
    });
    if (count > 0) Voice::renderTogether({group, count}, left, right, samples);
}

void OBSynth::addOutput(OutputChannel& channel, float* __restrict out, int32_t frames) {
    // At a factor of 4, 64 frames shrink from 256 samples to 128 and then to 64. A factor of 2
    // uses the second decimator alone, and a factor of 1 neither.
    if (shared.settings.oversampling == 4) channel.decimators[0].process(channel.oversampled, 2 * frames);
    if (shared.settings.oversampling >= 2) channel.decimators[1].process(channel.oversampled, frames);
    for (int32_t i = 0; i < frames; ++i) out[i] += channel.dcBlocker.process(channel.oversampled[i]);
    // Taken in front of the DC blocker, since it refills the decimators. There must be at least
    // one frame.
    channel.latest = channel.oversampled[frames - 1];
}

bool OBSynth::postProcess(float* left, float* right, int32_t frames, bool hasSound) {
    applyVolume(left, right, frames, hasSound);
    return hasSound;
}

}  // namespace Zel::H3M::OBSynth
