#include "engine/instruments/common/ArpeggiatedSynth.h"

namespace Zel::H3M {

ArpeggiatedSynth::ArpeggiatedSynth(kxDSP_Parent* owner, H3ProcessContext* context, int32_t voiceTag,
                                   int32_t holdParameter)
    : H3DrexSynth(owner, context, voiceTag),
      holdParameter(holdParameter),
      arpNoteQueue([this](const H3NoteOn& note) { dispatchNote(note); }) {
    useQueue(arpNoteQueue);
}

bool ArpeggiatedSynth::prepare(H3ProcessContext* newContext) {
    arp.reset();
    return H3DrexSynth::prepare(newContext);
}

void ArpeggiatedSynth::processVoiceMessages(int32_t frames) {
    arp.process(frames);
    H3DrexSynth::processVoiceMessages(frames);
}

bool ArpeggiatedSynth::takeEvent(const H3Event& event) {
    const EventKind kind = event.kind();
    if (kind == EventKind::NoteOn) arp.addNote(event.key, event.velocity, event.offset);
    if (kind == EventKind::NoteOff) arp.removeNote(event.key);
    if (arp.isEnabled() && (kind == EventKind::NoteOn || kind == EventKind::NoteOff)) return true;

    // Keys reach the arpeggiator as they arrive, so what ends them must too. The voices stop at its sample.
    if (kind == EventKind::Controller &&
        (event.key == Controller::allSoundOff || event.key == Controller::allNotesOff)) {
        arp.reset();
        dropNoteOns(arpNoteQueue);
    }
    return H3DrexSynth::takeEvent(event);
}

void ArpeggiatedSynth::applyArpeggiatorOn(bool on) {
    if (on) stopAllNotes();
    arp.setEnabled(on);
}

void ArpeggiatedSynth::applyHold(bool on) {
    arp.setHold(on);
    H3DrexSynth::setSustain(on);
}

void ArpeggiatedSynth::noteOn(int32_t note, int32_t velocity, int32_t offset) {
    queueNoteOn(arpNoteQueue, offset, {.key = uint8_t(note), .velocity = uint8_t(velocity)});
}

void ArpeggiatedSynth::noteOff(int32_t note, int32_t offset) {
    queueNoteOff(arpNoteQueue, offset, {.key = uint8_t(note)});
}

}  // namespace Zel::H3M
