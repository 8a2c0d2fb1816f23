// How the frame queues events and gives notes their voices.
#include <algorithm>
#include <cmath>

#include "engine/voices/H3DrexSynth.h"

namespace Zel::H3M {

const kxParameterTypeString H3DrexSynth::polyphonyChoices{"Legato|Retrigger|2|3|4|5|6|7|Poly"};

namespace {

// The note of an event whose offset holds its serial.
H3NoteOn noteOf(const H3Event& event) {
    return {.key = event.key,
            .velocity = event.velocity,
            .transpose = event.transpose,
            .eventSerial = event.offset};
}

}  // namespace

// Intake

// A full queue makes room by dispatching what is oldest: too early is better than a stuck note or wheel.
template <class Record>
void H3DrexSynth::queueWithoutLoss(TimeStampedQueue<Record>& queue, int32_t offset, const Record& record) {
    while (queue.isFull()) findEarliestQueue()->dispatchNext();
    queue.push(offset, record);
}

QueueInterface* H3DrexSynth::findEarliestQueue() const {
    QueueInterface* earliest = nullptr;
    for (QueueInterface* queue : queues)
        if (queue->hasEvents() && (!earliest || queue->nextTime() < earliest->nextTime())) earliest = queue;
    return earliest;
}

bool H3DrexSynth::handleEvent(const H3Event& event) {
    const Suspension::AudioCall call(suspension);
    if (call.isSuspended()) return false;
    const bool endsNote = event.kind() == EventKind::NoteOn && event.velocity == 0;
    return takeEvent(endsNote ? H3Event::noteOff(event.key, event.offset) : event);
}

bool H3DrexSynth::takeEvent(const H3Event& event) {
    switch (event.kind()) {
        case EventKind::NoteOn:
            return takeNoteOn(event);
        case EventKind::NoteOff:
            queueNoteOff(noteQueue, event.offset, {.key = event.key, .eventSerial = nextEventSerial()});
            return true;
        case EventKind::PitchBend: {
            const float range = event.bend > 0.0f ? event.key : event.velocity;
            queueWithoutLoss(pitchQueue, event.offset, {event.bend, event.bend * range, event.fine});
            return true;
        }
        case EventKind::Controller:
            takeController(event);
            return true;
        case EventKind::ChannelPressure:
            queueWithoutLoss(aftertouchQueue, event.offset, {event.key});
            return true;
        case EventKind::PolyPressure:
            queueWithoutLoss(keyPressureQueue, event.offset, {event.key, event.velocity});
            return true;
        default:
            return false;
    }
}

// A refused note stays on the stack until its note-off.
bool H3DrexSynth::takeNoteOn(const H3Event& event) {
    H3Event numbered = event;
    numbered.offset = nextEventSerial();
    return noteStack.push(numbered) && queueNoteOn(noteQueue, event.offset, noteOf(numbered));
}

int32_t H3DrexSynth::nextEventSerial() {
    return std::exchange(eventSerial, eventSerial < INT32_MAX ? eventSerial + 1 : 0);
}

void H3DrexSynth::takeController(const H3Event& event) {
    const H3MIDICC record{event.key, event.velocity};
    // What ends notes or resets controllers is never a mere repeat: other events may lie in between.
    if (record == lastController && record.controller < Controller::allSoundOff) return;
    lastController = record;
    queueWithoutLoss(controllerQueue, event.offset, record);
}

bool H3DrexSynth::queueNoteOn(NoteQueue& queue, int32_t offset, const H3NoteOn& note) {
    if (!mayStartVoice(voiceTag)) return false;
    if (queue.isFull()) return true;
    report(ObserverCode::voiceStarted);
    queue.push(offset, note);
    return true;
}

void H3DrexSynth::queueNoteOff(NoteQueue& queue, int32_t offset, const H3NoteOn& note) {
    queueWithoutLoss(queue, offset, note);
}

void H3DrexSynth::dropNoteOns(NoteQueue& queue) {
    report(ObserverCode::voiceEnded, queue.removeIf([](const H3NoteOn& note) { return note.velocity > 0; }));
}

// Dispatch

void H3DrexSynth::dispatchNote(const H3NoteOn& note) {
    if (note.velocity == 0) return onNoteOff(note);
    collectFinishedVoices();  // or the note would depend on where the blocks begin
    onNoteOn(note);
    samplesSinceNoteOn = 0;
}

void H3DrexSynth::dispatchController(const H3MIDICC& record) {
    switch (record.controller) {
        case Controller::sustain:
            return setSustain(record.value >= 64);
        case Controller::allSoundOff:
            stopVoices();
            return onAllSoundOff();
        case Controller::allNotesOff:
            stopVoices();
            return onAllNotesOff();
        case Controller::resetAllControllers:
            return onResetAllControllers();
        default:
            return onController(record);
    }
}

void H3DrexSynth::onNoteOn(const H3NoteOn& note) {
    voiceCutForNote = false;
    if (notes().active().size() >= polyphony) {
        if (polyphony > 1)
            fadeOutOneVoice();
        else if (continueMonoVoice(note))
            return;
    }
    if (settleRepeatedNotes(note)) return;
    H3DrexSynthVoiceBase* voice = notes().allocate();
    if (!voice) return report(ObserverCode::voiceEnded);
    voice->openStarts = 1;
    voice->start(note, nextVoiceSerial++, getSustain());
}

void H3DrexSynth::fadeOutOneVoice() {
    H3DrexSynthVoiceBase* victim = notes().findStealCandidate(true);
    if (!victim) victim = notes().findStealCandidate(false);
    if (victim) victim->fadeOut();
    voiceCutForNote = victim != nullptr;
}

// Returns whether a sounding voice has taken the note. All others fade out.
bool H3DrexSynth::continueMonoVoice(const H3NoteOn& note) {
    bool isTaken = false;
    for (H3DrexSynthVoiceBase* voice : notes().active()) {
        if (voice->cut) continue;
        if (!isTaken && legato && voice->gate) {
            ++voice->openStarts;
            voice->continueLegato(note, nextVoiceSerial++);
            isTaken = true;
        } else if (!isTaken && voice->note.key == note.key && repeatedNotes == RepeatedNotes::Retrigger) {
            restartVoice(*voice, note);
            isTaken = true;
        } else {
            voice->fadeOut();
            voiceCutForNote = true;
        }
    }
    return isTaken;
}

// Returns whether a voice of the same key has taken the note.
bool H3DrexSynth::settleRepeatedNotes(const H3NoteOn& note) {
    if (repeatedNotes == RepeatedNotes::PileUp) return false;
    bool isTaken = false;
    for (H3DrexSynthVoiceBase* voice : notes().active()) {
        if (voice->cut || voice->note.key != note.key) continue;
        if (!isTaken && repeatedNotes == RepeatedNotes::Retrigger) {
            restartVoice(*voice, note);
            isTaken = true;
        } else {
            voice->fadeOut();
        }
    }
    return isTaken;
}

void H3DrexSynth::restartVoice(H3DrexSynthVoiceBase& voice, const H3NoteOn& note) {
    ++voice.openStarts;
    voice.restart(note, nextVoiceSerial++);
}

void H3DrexSynth::onNoteOff(const H3NoteOn& note) {
    const H3Event* held = noteStack.removeAndGetCurrent(note.key);
    // A key that arrived after this note-off has its own note-on to come.
    const bool returns = polyphony == 1 && held && held->offset <= note.eventSerial;
    for (H3DrexSynthVoiceBase* voice : notes().active()) {
        if (!voice->gate) continue;
        if (!returns && voice->note.key == note.key) voice->keyUp();
        if (returns && !voice->cut && voice->note.key != held->key) voice->returnTo(noteOf(*held));
    }
}

void H3DrexSynth::setSustain(bool down) {
    sustain = down;
    for (H3DrexSynthVoiceBase* voice : notes().active()) voice->setSustain(getSustain());
}

// Limits and ends

void H3DrexSynth::setPolyphony(int32_t count) {
    polyphony = size_t(std::max(count, 1));
    for (size_t excess = notes().active().size(); excess > polyphony; --excess)
        if (H3DrexSynthVoiceBase* voice = notes().findStealCandidate(true)) voice->fadeOut();
}

void H3DrexSynth::applyPolyphonyChoice(int32_t step) {
    const int32_t voices = step == 8 ? 32 : step;
    setPolyphony(voices / (unison ? unison->getUnisonCount() : 1));
    legato = step == 0;
}

void H3DrexSynth::stopVoices() {
    noteStack.clear();
    for (H3DrexSynthVoiceBase* voice : notes().active()) voice->stop();
}

void H3DrexSynth::stopAllNotes() {
    dropNoteOns(noteQueue);
    stopVoices();
}

void H3DrexSynth::stealVoice(int32_t urgency, bool hard) {
    constexpr float thresholds[] = {0.01f, 0.1f, 0.5f, 1000.0f, 1000.0f};
    const Suspension::AudioCall call(suspension);
    if (call.isSuspended()) return;
    H3DrexSynthVoiceBase* voice = notes().findStealCandidate(true);
    if (!voice && hard && urgency >= 3) voice = notes().findStealCandidate(false);
    if (voice && !hard) voice->fadeOut();
    if (voice && hard &&
        std::abs(voice->lastLeft) + std::abs(voice->lastRight) <= thresholds[std::clamp(urgency, 0, 4)]) {
        voice->stop();
        declick.left += voice->lastLeft;
        declick.right += voice->lastRight;
    }
    collectFinishedVoices();
}

// A voice that sounds keeps one start open, however many notes it has played.
void H3DrexSynth::collectFinishedVoices() {
    for (size_t i = 0; i < notes().active().size();) {
        H3DrexSynthVoiceBase* voice = notes().active()[i];
        const int32_t stillOpen = voice->finished ? 0 : 1;
        report(ObserverCode::voiceEnded, std::exchange(voice->openStarts, stillOpen) - stillOpen);
        if (voice->finished)
            notes().releaseVoice(voice);
        else
            ++i;
    }
}

void H3DrexSynth::report(int32_t observerCode, int32_t times) {
    int32_t tag = voiceTag;
    for (int32_t i = 0; i < times; ++i) notifyObserver(observerCode, 0, 0.0f, &tag, sizeof(tag));
}

}  // namespace Zel::H3M
