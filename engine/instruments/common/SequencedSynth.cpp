/*
 * Plays and records a step pattern whose lasting form is the instrument's parameters. Edits,
 * rotations and recorded notes write parameters, and applyPatternParameter carries the values into
 * the sequencer that generateNotes runs block by block. The sequencer gives way to recording and
 * to the arpeggiator. Clearing or rotating only sets stopRequested, and the next block releases
 * the notes. The position travels the other way, from the sequencer to its parameter, through
 * showCurrentStep.
 */
#include "engine/instruments/common/SequencedSynth.h"

#include <string>
#include <utility>

#include "engine/midi/BeatGrid.h"

namespace Zel::H3M {

namespace {

constexpr int32_t mostSteps = 128;

// Entry n names note n, with n / 12 as the octave, so 61 reads "C#5"; Tie and None follow as
// entries 128 and 129. The string must stay defined above stepNoteType, whose constructor reads it
// during static initialization.
const std::string stepNoteNames = [] {
    constexpr const char* pitchClasses[] = {"C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"};
    std::string names;
    for (int32_t note = 0; note < 128; ++note)
        names += pitchClasses[note % 12] + std::to_string(note / 12) + "|";
    return names + "Tie|None";
}();

}  // namespace

ParameterTypeStringStepSeqNote::ParameterTypeStringStepSeqNote() : kxParameterTypeString(stepNoteNames) {}

const ParameterTypeStringStepSeqNote SequencedSynth::stepNoteType;
const SpecialParameterDisplay<kxParameterTypePercent, 1> SequencedSynth::stepGateType{{{1.0f, "Legato"}}};

SequencedSynth::SequencedSynth(kxDSP_Parent* owner, H3ProcessContext* context, int32_t voiceTag,
                               int32_t holdParameter, const PatternParameters& pattern)
    : ArpeggiatedSynth(owner, context, voiceTag, holdParameter),
      sequencer(getHandler(), pattern.stepCount, pattern.laneCount),
      pattern(pattern) {
    sequencer.fixedGateEnabled = false;
}

bool SequencedSynth::prepare(H3ProcessContext* newContext) {
    sequencer.reset();
    stopRequested = hasRecorded = false;
    setLengthOnRecordStop = true;
    return ArpeggiatedSynth::prepare(newContext);
}

// Playing

void SequencedSynth::generateNotes(int32_t frames) {
    const bool plays = sequencerOn && !sequencer.recording && !arp.isEnabled();
    if (!plays) sequencer.resync();
    // The exchange stands first so that a pending request is used up even in a block where the
    // sequencer doesn't play. Behind !plays it would be skipped, and would cut notes off later.
    if (std::exchange(stopRequested, false) || !plays) sequencer.releaseAll(1);
    ArpeggiatedSynth::generateNotes(frames);
    if (plays) sequencer.process(frames);
    if (sequencerOn) showCurrentStep();
}

void SequencedSynth::onTransportStarted() {
    if (!sequencer.isFollowingHostTransport()) return;
    onPatternAligned(sequencer.moveToSongPosition());
    showCurrentStep();
}

void SequencedSynth::showCurrentStep() {
    // The sequencer counts steps from 0, the parameter from 1.
    const float value = getParameterInfo(pattern.currentStep)->type->fromStep(sequencer.getCurrentStep() + 1);
    if (value != getParameter(pattern.currentStep)) kxDSP::setParameter(pattern.currentStep, value);
}

void SequencedSynth::setStepRate(float stepsPerSecond) {
    sequencer.samplesPerStep = arp.stepLength = Midi::samplesPerStepAt(stepsPerSecond, context->sampleRate);
}

// Editing

void SequencedSynth::applyPatternParameter(int32_t index, float value) {
    const int32_t allSteps = pattern.stepCount * pattern.laneCount;
    const auto isAmong = [index](int32_t first, int32_t count) {
        return first != PatternParameters::absent && index >= first && index < first + count;
    };
    const auto stepFrom = [&](int32_t first) -> Midi::StepSequencerStep& {
        // With 16 steps to a lane, place 35 is lane 2, step 3, both counted from 0.
        const int32_t place = index - first;
        return sequencer.lanes[size_t(place / pattern.stepCount)].steps[size_t(place % pattern.stepCount)];
    };
    if (index == pattern.currentStep) sequencer.setCurrentStep(stepOf(index) - 1);
    if (index == pattern.playbackSteps) sequencer.numSteps = stepOf(index);
    if (isAmong(pattern.firstNote, allSteps)) stepFrom(pattern.firstNote).note = stepOf(index);
    if (isAmong(pattern.firstVelocity, allSteps))
        stepFrom(pattern.firstVelocity).velocity = uint8_t(stepOf(index));
    if (isAmong(pattern.firstActive, pattern.stepCount)) stepFrom(pattern.firstActive).active = isOn(index);
    // Only a value of exactly 1 means legato, so defaultGate, just below it, goes through gateOf.
    if (isAmong(pattern.firstGate, pattern.stepCount))
        sequencer.gates[size_t(index - pattern.firstGate)] = value == 1.0f ? sequencer.legato : gateOf(value);
}

// Velocities stay.
void SequencedSynth::clearPattern() {
    for (int32_t place = 0; place < pattern.stepCount * pattern.laneCount; ++place)
        setAndApplyStep(pattern.firstNote + place, Midi::StepSequencerStep::none);
    for (int32_t step = 0; step < pattern.stepCount; ++step) {
        setAndApply(pattern.firstGate + step, defaultGate);
        if (pattern.firstActive != PatternParameters::absent) setAndApply(pattern.firstActive + step, 1.0f);
    }
    setAndApply(pattern.currentStep, 0.0f);
    setAndApply(pattern.playbackSteps, 0.0f);
    // The next block releases what the old pattern left sounding, and the next recording that
    // holds a note sets the length.
    stopRequested = setLengthOnRecordStop = true;
    hasRecorded = false;
}

void SequencedSynth::rotatePattern(int32_t stepsLeft) {
    const int32_t length = sequencer.numSteps;
    const auto rotateRows = [&](int32_t first, int32_t rows) {
        if (first == PatternParameters::absent) return;
        for (int32_t row = first; row < first + rows * pattern.stepCount; row += pattern.stepCount) {
            // The values are copied out first, because writing in place would overwrite some that
            // are still to be moved. With a length of 4 and one step left, step 0 takes the value
            // of step 1 and step 3 that of step 0. Steps beyond the length stay put. stepsLeft
            // must not be negative, and the length must not exceed mostSteps.
            float values[mostSteps];
            for (int32_t step = 0; step < length; ++step) values[step] = getParameter(row + step);
            for (int32_t step = 0; step < length; ++step)
                setAndApply(row + step, values[(step + stepsLeft) % length]);
        }
    };
    rotateRows(pattern.firstNote, pattern.laneCount);
    rotateRows(pattern.firstVelocity, pattern.laneCount);
    rotateRows(pattern.firstGate, 1);
    rotateRows(pattern.firstActive, 1);
    stopRequested = true;
}

void SequencedSynth::rewindPattern() {
    sequencer.rewind();
    sequencer.resync();
    showCurrentStep();
}

// Recording

void SequencedSynth::recordNote(int32_t lane, int32_t note, int32_t velocity) {
    const int32_t place = lane * pattern.stepCount + sequencer.getCurrentStep();
    setAndApplyStep(pattern.firstNote + place, note);
    if (pattern.firstVelocity != PatternParameters::absent)
        setAndApplyStep(pattern.firstVelocity + place, velocity);
    if (pattern.firstActive != PatternParameters::absent) setAndApply(pattern.firstActive + place, 1.0f);
    hasRecorded = true;
}

// Separate from recordNote, so that several lanes can be filled at one step before the position
// moves on.
void SequencedSynth::finishRecordedStep() {
    sequencer.advanceStep();
    showCurrentStep();
}

void SequencedSynth::endRecording() {
    // A recording without notes fails the first test and leaves setLengthOnRecordStop alone, so a
    // later one can still set the length. With the tests swapped, it would use that flag up.
    if (!std::exchange(hasRecorded, false) || !std::exchange(setLengthOnRecordStop, false)) return;
    // A recording that has filled the pattern stands at its start again.
    const int32_t recorded = sequencer.getCurrentStep();
    setAndApplyStep(pattern.playbackSteps, recorded > 0 ? recorded : pattern.stepCount);
}

}  // namespace Zel::H3M
