#include "engine/midiparts/StepSequencerV2.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/core/Noise.h"
#include "engine/patch/H3PartSlot.h"

namespace Zel::H3M {

namespace {

// Position inside a cycle, also before the start of the song.
double wrap(double position, double length) {
    return position - std::floor(position / length) * length;
}

int32_t randomise(int32_t offset, int32_t mode) {
    if (mode == SequencerSettings::RandomOffset)
        return int32_t(std::round(float(offset) * whiteNoiseUnipolar()));
    if (mode == SequencerSettings::RandomOnOff && whiteNoiseUnipolar() > 0.5f) return 0;
    return offset;
}

}  // namespace

StepSequencerV2::StepSequencerV2(kxDSP_Parent* owner, H3ProcessContext* context)
    : H3MidiPart(owner, context) {
    registerParameters(SequencerSettings::getTable(), SequencerSettings::parameterCount,
                       SequencerSettings::parameterCount);
    for (int32_t i = 0; i < SequencerSettings::parameterCount; ++i) settings.set(i, getParameter(i));
}

bool StepSequencerV2::prepare(H3ProcessContext* newContext) {
    H3MidiPart::prepare(newContext);
    for (int32_t i = 0; i < SequencerSettings::parameterCount; ++i) settings.set(i, getParameter(i));
    clearRun();
    pedalDown = false;
    return true;
}

// While it is muted, keys and pedals bypass it.
void StepSequencerV2::setMute(bool muted) {
    if (!muted) return;
    finish();
    pedalDown = false;
}

// Playing

void StepSequencerV2::process(float** inputs, float** outputs, int32_t frames, int32_t* flags,
                              int32_t offset) {
    linkTarget();
    takeRequests();
    // The parts below play slice by slice, so that steps start and end on their samples.
    const double songStart = context->position;
    for (int32_t done = 0; done < frames;) {
        const bool runs = settings.on && state != State::Idle;
        if (runs && countdown <= 0) {
            tick();
            countdown = samplesToNextEvent(false);
            continue;
        }
        const int32_t slice = runs ? std::min(countdown, frames - done) : frames - done;
        H3MidiPart::process(inputs, outputs, slice, flags, offset + done);
        done += slice;
        if (runs) countdown -= slice;
        position += slice * context->beatsPerSample;
        context->position += slice * context->beatsPerSample;
    }
    context->position = songStart;
}

double StepSequencerV2::songPosition() const {
    return settings.followsSong() ? context->position - context->positionOrigin : position;
}

// Steps come in pairs, of which swing makes the first longer and the second shorter. At least 1.
int32_t StepSequencerV2::samplesToNextEvent(bool starts) {
    if (starts) swing = settings.swing;
    const double length = settings.stepLength;
    const double shift = 0.33333 * swing * length;
    const double inPair = wrap(songPosition(), 2.0 * length);
    double beats = length + shift - inPair;  // to the next step
    if (inPair > length + shift)
        beats = 2.0 * length - inPair;
    else if (starts && inPair < 0.001)
        beats = 0.0;

    double samples = std::floor(beats * context->samplesPerBeat + 0.5) + 1.0;
    if (stepSounds) {
        const double gate = std::clamp(getStep().gate + settings.gate, 0.01f, 1.0f);
        const double stepLength = stepIndex % 2 == 0 ? length + shift : length - shift;
        if (gate == 1.0)
            samples = std::floor(beats * context->samplesPerBeat) - 1.0;
        else
            samples = std::floor((beats - (1.0 - gate) * stepLength) * context->samplesPerBeat + 0.5) + 1.0;
    }
    return int32_t(std::clamp(samples, 1.0, 1e9));
}

void StepSequencerV2::tick() {
    if (state == State::Finishing) {
        finish();
        return;
    }
    if (!stepSounds) {
        playStep();
        stepSounds = true;
        return;
    }
    stepSounds = false;
    if (!getStep().join) releaseStepNotes();
    if (!settings.loop && stepIndex >= settings.stepCount - 1) {
        reset();
        return;
    }
    stepIndex = std::exchange(restartPending, false) ? 0 : (stepIndex + 1) % settings.stepCount;
}

// Steps

void StepSequencerV2::playStep() {
    const SequencerStep& step = getStep();
    shownStep.store(stepIndex, std::memory_order_relaxed);
    if (stepIndex % 2 == 0) swing = settings.swing;
    if (step.on) {
        const int32_t velocities[] = {100, step.velocity, base.velocity, (step.velocity + base.velocity) / 2};
        const bool started = playNotes(step, velocities[settings.velocityMode]);
        report(code("SqGt"), 1.0f);
        report(code("SqNt"), float(lastTranspose + 24) / 48.0f);
        report(code("SqVl"), started ? float(step.velocity) / 127.0f : 0.0f);
    } else {
        releaseStepNotes();
    }
    transposeDelta = 0;
    if (settings.controlOn[0]) report(code("SqC1"), step.controls[0]);
    if (settings.controlOn[1]) report(code("SqC2"), step.controls[1]);
}

// Returns whether the note that the transposition is measured from has started.
bool StepSequencerV2::playNotes(const SequencerStep& step, int32_t velocity) {
    if (settings.polyMode == SequencerSettings::Mono) return playMono(step, velocity);
    const int32_t previous = (stepIndex + settings.stepCount - 1) % settings.stepCount;
    if (settings.steps[previous].join && soundingNotes.getCount() > 0) return false;

    const int32_t transpose = randomise(step.notes[0], step.noteMode);
    bool started = false;
    if (settings.polyMode == SequencerSettings::PolySequence) {
        started = startNote(settings.scaleCorrect(base.key + transpose), velocity);
        for (const int32_t offset : {step.notes[1], step.notes[2], step.notes[3]}) {
            if (offset == SequencerStep::noNote) continue;
            startNote(settings.scaleCorrect(base.key + randomise(offset, step.noteMode)), velocity);
        }
    } else {
        for (const uint8_t key : heldKeys.getKeys()) {
            const bool sounds = startNote(settings.scaleCorrect(uint8_t(key + transpose)), velocity);
            if (key == heldKeys.getKeys()[0]) started = sounds;
        }
    }
    if (started) lastTranspose = transpose;
    return started;
}

// A new note starts before the last one ends, so that a monophonic instrument can slide.
bool StepSequencerV2::playMono(const SequencerStep& step, int32_t velocity) {
    const int32_t transpose = randomise(step.notes[0], step.noteMode);
    const int32_t note = settings.scaleCorrect(base.key + transpose);
    const int32_t last = soundingNotes.getCount() > 0 ? soundingNotes.getKeys()[0] : -1;
    if (last >= 0 && last + transposeDelta == note) return false;  // tied
    lastTranspose = transpose;
    const bool started = startNote(note, velocity);
    if (last >= 0 && last != note) endNote(last);
    return started;
}

// Notes

bool StepSequencerV2::startNote(int32_t note, int32_t velocity) {
    if (note < 0 || note > 127) return false;
    if (soundingNotes.isHeld(note)) endNote(note);
    soundingNotes.noteOn(note);
    if (!settings.notesOn) return true;
    notesSent = true;
    H3Event event = H3Event::noteOn(note, velocity);
    event.transpose = base.transpose;
    H3MidiPart::handleEvent(event);
    return true;
}

void StepSequencerV2::endNote(int32_t note) {
    soundingNotes.noteOff(note);
    if (settings.notesOn) H3MidiPart::handleEvent(H3Event::noteOff(note));
}

void StepSequencerV2::releaseStepNotes() {
    while (soundingNotes.getCount() > 0) endNote(soundingNotes.getKeys()[0]);
    report(code("SqGt"), 0.0f);
}

void StepSequencerV2::sendAllNotesOff() {
    soundingNotes.allNotesOff();
    H3MidiPart::handleEvent(H3Event::controller(Controller::allNotesOff));
}

void StepSequencerV2::clearRun() {
    state = State::Idle;
    stepSounds = restartPending = notesSent = false;
    transposeDelta = 0;
    swing = settings.swing;
    noteStack.clear();
    heldKeys.allNotesOff();
    soundingNotes.allNotesOff();
    shownStep.store(-1, std::memory_order_relaxed);
}

// Stops, but leaves the control tracks where they are: the last notes may still be dying away.
void StepSequencerV2::finish() {
    releaseStepNotes();
    if (notesSent) sendAllNotesOff();
    clearRun();
}

void StepSequencerV2::reset() {
    finish();
    sendLegato(false);
    for (const uint32_t track : {code("SqC1"), code("SqC2"), code("SqGt"), code("SqVl"), code("SqNt")})
        report(track, 0.0f);
}

void StepSequencerV2::releaseVoices() {
    finish();
    leaveTarget();
}

}  // namespace Zel::H3M
