#include "engine/voices/H3DrexSynthVoiceBase.h"

namespace Zel::H3M {

void H3DrexSynthVoiceBase::start(const H3NoteOn& newNote, int64_t newSerial, bool pedalDown) {
    serial = newSerial;
    sustained = pedalDown;
    cut = false;
    hold(newNote);
    noteOn(newNote);
}

void H3DrexSynthVoiceBase::restart(const H3NoteOn& newNote, int64_t newSerial) {
    serial = newSerial;
    retrigger(newNote);
    hold(newNote);
}

void H3DrexSynthVoiceBase::continueLegato(const H3NoteOn& newNote, int64_t newSerial) {
    serial = newSerial;
    legatoNoteOn(newNote);
    hold(newNote);
}

void H3DrexSynthVoiceBase::returnTo(const H3NoteOn& heldNote) {
    returnToNote(heldNote);
    hold(heldNote);
}

void H3DrexSynthVoiceBase::hold(const H3NoteOn& newNote) {
    note = newNote;
    gate = true;
    finished = released = false;
}

void H3DrexSynthVoiceBase::keyUp() {
    gate = false;
    releaseIfKeyAndPedalUp();
}

void H3DrexSynthVoiceBase::setSustain(bool down) {
    sustained = down;
    releaseIfKeyAndPedalUp();
}

void H3DrexSynthVoiceBase::releaseIfKeyAndPedalUp() {
    if (gate || sustained || cut || released) return;
    released = true;
    noteOff();
}

void H3DrexSynthVoiceBase::fadeOut() {
    if (cut) return;
    cut = true;
    fastRelease();
}

void H3DrexSynthVoiceBase::stop() {
    if (cut) return;
    cut = finished = true;
    onCut();
}

}  // namespace Zel::H3M
