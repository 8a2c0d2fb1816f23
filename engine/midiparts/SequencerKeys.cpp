#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/midiparts/StepSequencerV2.h"

// What the step sequencer makes of the keys and pedals that are played.
namespace Zel::H3M {

bool StepSequencerV2::handleEvent(const H3Event& event) {
    bool stopsHere = false;
    switch (event.kind()) {
        case EventKind::NoteOn:
        case EventKind::NoteOff:
            if (settings.on) stopsHere = event.startsNote() ? pressKey(event) : releaseKey(event);
            break;
        case EventKind::Controller:
            if (event.key == Controller::sustain) stopsHere = movePedal(event.velocity > 63);
            if (event.key == Controller::resetAllControllers) movePedal(false);
            if (event.key == Controller::allSoundOff || event.key == Controller::allNotesOff) {
                pedalDown = false;  // its own message may never come
                reset();
            }
            break;
        default:
            break;
    }
    if (!stopsHere) H3MidiPart::handleEvent(event);
    return true;
}

bool StepSequencerV2::pressKey(const H3Event& event) {
    const bool isRunning = settings.stepsByKey || state == State::Playing;
    if (event.key == settings.restartKey) {
        sendLegato(false);
        if (isRunning && stepSounds)
            restartPending = true;
        else if (isRunning)
            stepIndex = 0;
        return true;
    }
    heldKeys.noteOn(event.key);
    noteStack.push(event);
    const bool startsOver = settings.syncMode == SequencerSettings::Retrigger;
    sendLegato(!settings.stepsByKey && state == State::Playing && !startsOver);
    if (!settings.stepsByKey && state == State::Playing) transposeDelta = event.key - base.key;
    base = event;

    if (settings.stepsByKey) {
        if (getStep().on) playStep();
        stepSounds = true;
    } else if (state == State::Idle) {
        start();
    } else if (state == State::Playing && startsOver) {
        startOver();
    }
    if (!settings.stepsByKey) state = State::Playing;
    return settings.notesOn;
}

bool StepSequencerV2::releaseKey(const H3Event& event) {
    // Notes that reached the instruments without passing through the sequencer, as while it was muted, also
    // end there.
    if (!heldKeys.isHeld(event.key)) return settings.notesOn && soundingNotes.isHeld(event.key);
    if (pedalDown)
        heldKeys.setSustained(event.key, true);
    else
        heldKeys.noteOff(event.key);
    const H3Event* current = noteStack.removeAndGetCurrent(event.key);
    if (settings.stepsByKey) {
        leaveStep();
    } else if (state == State::Playing && current) {
        base = *current;
        if (settings.syncMode == SequencerSettings::Retrigger) startOver();
    } else if (state == State::Playing && !pedalDown) {
        state = State::Finishing;
    }
    // The key may also have been pressed past the sequencer, while it was muted.
    return settings.notesOn && soundingNotes.isHeld(event.key);
}

// Also while the sequencer is off, so that it knows the pedal when it is switched on.
bool StepSequencerV2::movePedal(bool down) {
    pedalDown = down;
    if (!down) {
        heldKeys.releaseSustained();
        if (state == State::Playing && heldKeys.getCount() == 0) reset();
    }
    // It may have gone down while the sequencer was bypassed, so the instruments always get its release.
    return down && settings.on && settings.notesOn;
}

void StepSequencerV2::start() {
    restartPending = false;
    if (!settings.followsSong()) {
        startOver();
        return;
    }
    if (!context->playing) context->position = context->positionOrigin;
    // The sequence starts over with each sync length of the song. Between two steps it waits for the next.
    const double cycle = std::min(float(settings.stepCount) * settings.stepLength, settings.syncLength);
    const double place = songPosition() - std::floor(songPosition() / cycle) * cycle;
    const double steps = place / settings.stepLength;
    const bool isOnStep = steps - std::floor(steps) < 0.001;
    stepIndex = (int32_t(steps) + (isOnStep ? 0 : 1)) % settings.stepCount;
    countdown = samplesToNextEvent(true);
}

void StepSequencerV2::startOver() {
    stepIndex = 0;
    countdown = 0;
    position = 0.0;
    if (stepSounds) releaseStepNotes();
    stepSounds = false;
}

// With the "Note-On" grid: the next key plays the next step. Joined steps count as one.
void StepSequencerV2::leaveStep() {
    if (stepSounds) releaseStepNotes();
    stepSounds = false;
    if (std::exchange(restartPending, false)) {
        stepIndex = 0;
        return;
    }
    const int32_t last = settings.stepCount - 1;
    while (stepIndex < last && getStep().join) ++stepIndex;
    stepIndex = stepIndex < last ? stepIndex + 1 : 0;
}

}  // namespace Zel::H3M
