/*
 * Turns blocks of samples into note events by alternating between two phases, both timed from the
 * start of the step. startStep sends the notes and opens the gate; endGate closes it, moves on to
 * the next step and decides which notes end, are tied or end later. The elapsed time carries over
 * from block to block. A pending resync makes the next playing block release everything and find
 * its place first.
 */
#include "engine/midi/StepSequencer.h"

#include <algorithm>
#include <utility>

#include "engine/midi/BeatGrid.h"

namespace Zel::H3M::Midi {

namespace {

// The note that a step starts, or -1.
int32_t noteOf(const StepSequencerLane& lane, int32_t index) {
    const StepSequencerStep& step = lane.steps[size_t(index)];
    const int32_t note = step.note + lane.transpose;
    // The stored note is tested before transposing, or a tie, 128, moved down by 12 would pass as
    // note 116.
    return step.active && step.note <= 127 && note >= 0 && note <= 127 ? note : -1;
}

}  // namespace

StepSequencer::StepSequencer(MidiProcessorHandler& handler, int32_t stepCount, int32_t laneCount)
    : lanes(size_t(laneCount), {std::vector<StepSequencerStep>(size_t(stepCount))}),
      gates(size_t(stepCount), 0.5f),
      numSteps(stepCount),
      handler(handler) {}

void StepSequencer::reset() {
    for (StepSequencerLane& lane : lanes) lane.soundingNote = lane.deferredNoteOff = -1;
    oddStep = gateOpen = false;
    lastEventOffset = 0;
    resync();
}

// Position

void StepSequencer::setFollowsHostTransport(bool follows) {
    followsHostTransport = follows;
    if (!follows) waitSamples = 0;
}

void StepSequencer::setCurrentStep(int32_t step) {
    currentStep = step;
    if (step % 2 == 1) oddStep = !oddStep;
}

void StepSequencer::rewind() {
    currentStep = 0;
    oddStep = false;
}

void StepSequencer::advanceStep() {
    currentStep = nextStep();
    // Toggled, not taken from the step number, so long and short steps still alternate when a
    // pattern of odd length wraps.
    oddStep = !oddStep;
}

int32_t StepSequencer::nextStep() const {
    return currentStep + 1 < (recording ? int32_t(gates.size()) : numSteps) ? currentStep + 1 : 0;
}

int32_t StepSequencer::stepInPattern(int64_t songStep) const {
    // The remainder of a negative number is negative in C++, so the length is added: step -1 of 16
    // becomes 15.
    return int32_t((songStep % numSteps + numSteps) % numSteps);
}

int64_t StepSequencer::moveToSongPosition() {
    const H3ProcessContext& context = handler.getProcessContext();
    const int64_t songStep = wholePart(context.position * context.samplesPerBeat) / samplesPerStep +
                             (samplesIntoBeat(context) != 0 ? 1 : 0);
    setCurrentStep(stepInPattern(songStep));
    return songStep;
}

void StepSequencer::findPosition() {
    releaseAll(0);
    resyncPending = gateOpen = false;
    // Counts as a full step gone by, so an even step starts at once and an odd one after its
    // swing: 500 samples at 2000 per step and swing 0.25.
    elapsed = samplesPerStep;
    waitSamples = 0;
    if (!followsHostTransport) return;
    const H3ProcessContext& context = handler.getProcessContext();
    waitSamples = samplesToBeat(context);
    // The step is worked out for the beat that is waited for, not for the present position.
    const double beat = std::floor(context.position) + (samplesIntoBeat(context) != 0 ? 1.0 : 0.0);
    const int64_t songStep = wholePart(beat * context.samplesPerBeat / samplesPerStep);
    currentStep = stepInPattern(songStep);
    oddStep = songStep % 2 != 0;
}

// Playing

void StepSequencer::process(int32_t frames) {
    if (followsHostTransport && !handler.getProcessContext().playing) {
        releaseAll(lastEventOffset);
        lastEventOffset = 0;
        return resync();
    }
    if (resyncPending) findPosition();
    // The wait may span several blocks, and what is left of it is kept.
    auto offset = int32_t(std::min<int64_t>(waitSamples, frames));
    waitSamples -= offset;
    while (offset < frames) {
        // The lower limit of 0 matters when a gate or step was shortened after its new end had
        // passed: the event then comes at once.
        const auto advance = int32_t(std::clamp<int64_t>(phaseLength() - elapsed, 0, frames - offset));
        offset += advance;
        elapsed += advance;
        // A phase that ends exactly with the block is handled at offset 0 of the next one, so
        // offsets stay below frames.
        if (offset == frames) return;
        if (gateOpen)
            endGate(offset);
        else
            startStep(offset);
    }
}

// From the start of the step to the end of its gate or, after that, to its own end.
int64_t StepSequencer::phaseLength() const {
    // After the gate has ended, oddStep already describes the next step, so its meaning is
    // reversed for the step that is still running.
    const bool isLong = gateOpen != oddStep;
    const float length = float(samplesPerStep) * (isLong ? 1.0f + swing : 1.0f - swing);
    // At least one sample, or a gate of 0 with a tiny step would keep the loop in process at one
    // offset forever.
    if (!gateOpen) return std::max<int64_t>(int64_t(length), 1);
    // With 2000 samples, swing 0.25 and gate 0.5, an even step lasts 2500 samples and its gate
    // 1250.
    return int64_t((fixedGateEnabled ? fixedGate : gates[size_t(currentStep)]) * length);
}

void StepSequencer::startStep(int32_t offset) {
    // Runs over all lanes before any note begins, so that this note-off can't cut a new note on
    // the same key in another lane.
    for (StepSequencerLane& lane : lanes)
        if (endsRepeatedNotes && lane.soundingNote == noteOf(lane, currentStep))
            endNote(lane.soundingNote, offset);
    for (StepSequencerLane& lane : lanes) {
        const int32_t note = noteOf(lane, currentStep);
        if (note >= 0 || lane.steps[size_t(currentStep)].note == StepSequencerStep::tie)
            lastEventOffset = offset;
        if (note < 0) continue;
        // A note was kept for a tie that has been edited away since.
        if (lane.soundingNote >= 0 && lane.soundingNote != note) lane.deferredNoteOff = lane.soundingNote;
        lane.soundingNote = note;
        handler.noteOn(note, lane.steps[size_t(currentStep)].velocity, offset);
    }
    // Comes after all the note-ons, so that legato notes overlap.
    for (StepSequencerLane& lane : lanes) endNote(lane.deferredNoteOff, offset);
    gateOpen = true;
    elapsed = 0;
}

void StepSequencer::endGate(int32_t offset) {
    // Read before advanceStep, as it is the ending step's gate that counts.
    const bool isLegato = !fixedGateEnabled && gates[size_t(currentStep)] == legato;
    gateOpen = false;
    advanceStep();
    for (StepSequencerLane& lane : lanes) {
        const StepSequencerStep& next = lane.steps[size_t(currentStep)];
        if (next.active && next.note == StepSequencerStep::tie) continue;
        // After a legato step, a note that the next step repeats is kept, and a different one
        // moves to deferredNoteOff until startStep has sent the new notes.
        if (!isLegato)
            endNote(lane.soundingNote, offset);
        else if (noteOf(lane, currentStep) != lane.soundingNote)
            lane.deferredNoteOff = std::exchange(lane.soundingNote, -1);
    }
}

void StepSequencer::releaseAll(int32_t offset) {
    for (StepSequencerLane& lane : lanes) {
        endNote(lane.deferredNoteOff, offset);
        endNote(lane.soundingNote, offset);
    }
}

// Clears the caller's variable as it sends, so a second call for the same note does nothing.
void StepSequencer::endNote(int32_t& note, int32_t offset) {
    if (note < 0) return;
    lastEventOffset = offset;
    handler.noteOff(std::exchange(note, -1), offset);
}

}  // namespace Zel::H3M::Midi
