// How the frame plays events and gives notes their voices.
#include <algorithm>
#include <cmath>

#include "engine/voices/H3DrexSynth.h"

namespace Zel::H3M {

const kxParameterTypeString H3DrexSynth::polyphonyChoices{"Legato|Retrigger|2|3|4|5|6|7|Poly"};

namespace {

H3NoteOn noteOf(const H3Event& event, bool overlaps) {
    return {.key = event.key, .velocity = event.velocity, .overlaps = overlaps, .transpose = event.transpose};
}

}  // namespace

// Events

bool H3DrexSynth::handleEvent(const H3Event& event) {
    const Suspension::AudioCall call(suspension);
    // Events aren't deferred as parameter values are: during a suspension they are refused.
    if (call.isSuspended()) return false;
    applyDeferredValues();
    return Instrument::handleEvent(event);
}

bool H3DrexSynth::play(const H3Event& event) {
    switch (event.kind()) {
        case EventKind::NoteOn:
            return pressKey(event);
        case EventKind::NoteOff:
            releaseKey(event.key);
            return true;
        case EventKind::PitchBend:
            onPitchBend(event);
            return true;
        case EventKind::Controller:
            // For controller events, key holds the controller's number and velocity its value.
            control(event.key, event.velocity);
            return true;
        case EventKind::ChannelPressure:
            onChannelPressure(event.key);
            return true;
        case EventKind::PolyPressure:
            onPolyPressure(event.key, event.velocity);
            return true;
        default:
            return false;
    }
}

void H3DrexSynth::control(uint8_t controller, uint8_t value) {
    switch (controller) {
        case Controller::sustain:
            // 64 and above press the pedal, 63 and below lift it.
            return setSustain(value >= 64);
        case Controller::allSoundOff:
            stopVoices();
            return onAllSoundOff();
        case Controller::allNotesOff:
            stopVoices();
            return onAllNotesOff();
        case Controller::resetAllControllers:
            return onResetAllControllers();
        default:
            return onController(controller, value);
    }
}

// Notes

// A refused note stays on the stack until its note-off.
bool H3DrexSynth::pressKey(const H3Event& event) {
    // The size is read after the push, so it includes the new key. A note that push doesn't make
    // the current one starts no voice.
    const bool isCurrent = noteStack.push(event), overlaps = joinsHeldKeys(noteStack.size());
    return isCurrent && startNote(noteOf(event, overlaps));
}

// The start is reported before a voice is found, so onNoteOn has to account for it: either a voice
// counts it in openStarts, or voiceEnded is reported at once. samplesSinceNoteOn is reset only
// afterwards, because voices that start read the distance to the previous note.
bool H3DrexSynth::startNote(const H3NoteOn& note) {
    if (!mayStartVoice(voiceTag)) return false;
    report(ObserverCode::voiceStarted);
    collectFinishedVoices();  // or the note would depend on where the blocks begin
    onNoteOn(note);
    samplesSinceNoteOn = 0;
    return true;
}

// Tries the ways to play a note in order: a mono voice takes it over, a voice of the same key is
// restarted, or room is made and a new voice is allocated. The first two return early, so they
// fade out nothing for the sake of the limit.
void H3DrexSynth::onNoteOn(const H3NoteOn& note) {
    voiceCutForNote = false;
    const bool isFull = notes().active().size() >= polyphony;
    if (isFull && polyphony == 1 && continueMonoVoice(note)) return;
    if (repeatedNotes == RepeatedNotes::Retrigger && restartKey(note)) return;
    // A repeated key makes room for itself, and ends no other note.
    bool needsRoom = isFull && polyphony > 1;
    voiceCutForNote |= needsRoom;
    // With Steal, every voice of the key that isn't yet cut fades out. Otherwise only the oldest
    // does, and only if room is needed. The loop ends because findOldest passes over voices that
    // are cut, so fadeOut has to mark them.
    while (H3DrexSynthVoiceBase* own = findOldest(note.key)) {
        if (!needsRoom && repeatedNotes != RepeatedNotes::Steal) break;
        own->fadeOut();
        needsRoom = false;
    }
    if (needsRoom) fadeOutOneVoice();

    H3DrexSynthVoiceBase* voice = notes().allocate();
    // Balances the start that startNote has already reported.
    if (!voice) return report(ObserverCode::voiceEnded);
    voice->openStarts = 1;
    voice->start(note, nextVoiceSerial++, getSustain());
    hasFreshVoice = true;
}

// Returns whether a sounding voice has taken the note. All others fade out.
bool H3DrexSynth::continueMonoVoice(const H3NoteOn& note) {
    // The first voice that qualifies takes the note. Without legato, or once its key is up, a
    // voice can take it only by Retrigger on the same key.
    bool isTaken = false;
    for (H3DrexSynthVoiceBase* voice : notes().active()) {
        if (voice->cut) continue;
        if (!isTaken && legato && voice->gate) {
            // startNote has reported one more start, which this voice now owes an end for.
            ++voice->openStarts;
            if (hasFreshVoice)  // of a chord, the last key sounds as if it were struck alone
                voice->start(note, nextVoiceSerial++, getSustain());
            else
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

// Returns whether a voice of the same key has taken the note. Others of that key fade out.
bool H3DrexSynth::restartKey(const H3NoteOn& note) {
    bool isTaken = false;
    for (H3DrexSynthVoiceBase* voice : notes().active()) {
        // Cut voices are already on their way out and can't take the note.
        if (voice->cut || voice->note.key != note.key) continue;
        isTaken ? voice->fadeOut() : restartVoice(*voice, note);
        isTaken = true;
    }
    return isTaken;
}

// The lowest serial is the oldest. Restarts and legato continuations hand out new serials too, so
// age counts from the latest note and not from the voice's first.
H3DrexSynthVoiceBase* H3DrexSynth::findOldest(uint8_t key) {
    H3DrexSynthVoiceBase* oldest = nullptr;
    for (H3DrexSynthVoiceBase* voice : notes().active())
        if (!voice->cut && voice->note.key == key && (!oldest || voice->serial < oldest->serial))
            oldest = voice;
    return oldest;
}

void H3DrexSynth::fadeOutOneVoice() {
    // Released voices go first; a held one is taken only when there is none.
    H3DrexSynthVoiceBase* victim = notes().findStealCandidate(true);
    if (!victim) victim = notes().findStealCandidate(false);
    if (victim) victim->fadeOut();
}

void H3DrexSynth::restartVoice(H3DrexSynthVoiceBase& voice, const H3NoteOn& note) {
    ++voice.openStarts;
    voice.restart(note, nextVoiceSerial++);
}

// A mono voice returns to a key that is still held, unless another voice plays that: after a switch to mono,
// a chord ends key by key.
void H3DrexSynth::releaseKey(uint8_t key) {
    // The key leaves the stack in poly mode too. In mono, with 60 held and 64 sounding, releasing
    // 64 makes the voice return to 60. Releasing 60 instead finds 64 current and sounding, and
    // endNote(60) then matches no voice.
    const H3Event* const held = noteStack.removeAndGetCurrent(key);
    if (polyphony > 1 || !held || findOldest(held->key)) return endNote(key);
    for (H3DrexSynthVoiceBase* voice : notes().active())
        if (voice->gate && !voice->cut && voice->note.key == key) voice->returnTo(noteOf(*held, true));
}

void H3DrexSynth::endNote(uint8_t key) {
    // All voices of the key get the key-up, so notes that have piled up end together.
    for (H3DrexSynthVoiceBase* voice : notes().active())
        if (voice->gate && voice->note.key == key) voice->keyUp();
}

void H3DrexSynth::setSustain(bool down) {
    sustain = down;
    // Voices get getSustain() and not `down`, since an instrument may override it.
    for (H3DrexSynthVoiceBase* voice : notes().active()) voice->setSustain(getSustain());
}

// Limits and ends

void H3DrexSynth::setPolyphony(int32_t count) {
    polyphony = size_t(std::max(count, 1));
    // Fading voices stay in the active list, so the loop counts the excess down from the first
    // size: with 6 active and a limit of 4, it makes two attempts.
    for (size_t excess = notes().active().size(); excess > polyphony; --excess)
        if (H3DrexSynthVoiceBase* voice = notes().findStealCandidate(true)) voice->fadeOut();
}

void H3DrexSynth::applyPolyphonyChoice(int32_t step) {
    const int32_t voices = step == 8 ? 32 : step;
    // Each unison voice counts, so step 7 with 4 per note gives 1 note. Step 2 with 4 gives 0,
    // which setPolyphony raises to 1.
    setPolyphony(voices / (unison ? unison->getUnisonCount() : 1));
    legato = step == 0;
}

void H3DrexSynth::stopVoices() {
    // Without held keys on the stack, a later note-off can't bring a stopped mono note back.
    noteStack.clear();
    for (H3DrexSynthVoiceBase* voice : notes().active()) stopVoice(*voice);
}

// What it put out last fades instead of jumping to nothing.
void H3DrexSynth::stopVoice(H3DrexSynthVoiceBase& voice) {
    // A voice that is already cut keeps its own fade, and a finished one has nothing left to fade.
    if (voice.cut || voice.finished) return;
    voice.stop();
    declick.left += voice.lastLeft;
    declick.right += voice.lastRight;
}

// A soft steal fades out a released voice whatever its level, and never a held one. A hard steal
// may take a held voice from urgency 3 on, but stops a voice only if its last output is quiet
// enough: at urgency 1, 0.08 left and 0.05 right make 0.13, which is above 0.1, so it plays on.
void H3DrexSynth::stealVoice(int32_t urgency, bool hard) {
    constexpr float thresholds[] = {0.01f, 0.1f, 0.5f, 1000.0f, 1000.0f};
    const Suspension::AudioCall call(suspension);
    if (call.isSuspended()) return;
    H3DrexSynthVoiceBase* voice = notes().findStealCandidate(true);
    if (!voice && hard && urgency >= 3) voice = notes().findStealCandidate(false);
    if (voice && !hard) voice->fadeOut();
    if (voice && hard &&
        std::abs(voice->lastLeft) + std::abs(voice->lastRight) <= thresholds[std::clamp(urgency, 0, 4)])
        stopVoice(*voice);
    collectFinishedVoices();
}

// A voice that sounds keeps one start open, however many notes it has played.
void H3DrexSynth::collectFinishedVoices() {
    // The index stays put after a release, because the list has then lost that entry.
    for (size_t i = 0; i < notes().active().size();) {
        H3DrexSynthVoiceBase* voice = notes().active()[i];
        const int32_t stillOpen = voice->finished ? 0 : 1;
        // A sounding voice with 3 open starts reports 2 ends and keeps 1. If it has finished, it
        // reports all 3.
        report(ObserverCode::voiceEnded, std::exchange(voice->openStarts, stillOpen) - stillOpen);
        if (voice->finished)
            notes().releaseVoice(voice);
        else
            ++i;
    }
}

void H3DrexSynth::report(int32_t observerCode, int32_t times) {
    // The observer gets a pointer to a copy, so a write through it can't reach voiceTag. With
    // times at 0, nothing is sent.
    int32_t tag = voiceTag;
    for (int32_t i = 0; i < times; ++i) notifyObserver(observerCode, 0, 0.0f, &tag, sizeof(tag));
}

}  // namespace Zel::H3M
