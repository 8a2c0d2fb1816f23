#include "engine/instruments/common/ArpeggiatedSynth.h"

namespace Zel::H3M {

ArpeggiatedSynth::ArpeggiatedSynth(kxDSP_Parent* owner, H3ProcessContext* context, int32_t voiceTag,
                                   int32_t holdParameter)
    : H3DrexSynth(owner, context, voiceTag), holdParameter(holdParameter) {}

bool ArpeggiatedSynth::prepare(H3ProcessContext* newContext) {
    arp.reset();
    generatedNotes.clear();
    return H3DrexSynth::prepare(newContext);
}

bool ArpeggiatedSynth::play(const H3Event& event) {
    const EventKind kind = event.kind();
    if (kind == EventKind::NoteOn) arp.addNote(event.key, event.velocity, 0);
    if (kind == EventKind::NoteOff) arp.removeNote(event.key);
    if (arp.isEnabled() && (kind == EventKind::NoteOn || kind == EventKind::NoteOff)) return true;
    if (kind == EventKind::Controller &&
        (event.key == Controller::allSoundOff || event.key == Controller::allNotesOff)) {
        arp.reset();
        generatedNotes.clear();
    }
    return H3DrexSynth::play(event);
}

void ArpeggiatedSynth::render(const AudioSlice& slice) {
    generateNotes(slice.frames);
    generatedNotes.run(
        slice.frames, [&](int32_t start, int32_t frames) { H3DrexSynth::render(slice.part(start, frames)); },
        [this](const H3Event& event) { playGenerated(event); });
}

void ArpeggiatedSynth::generateNotes(int32_t frames) {
    arp.process(frames);
}

void ArpeggiatedSynth::playGenerated(const H3Event& event) {
    if (event.kind() == EventKind::NoteOn)
        startNote({.key = event.key, .velocity = event.velocity});
    else
        endNote(event.key);
}

void ArpeggiatedSynth::applyArpeggiatorOn(bool on) {
    if (on) stopVoices();
    arp.setEnabled(on);
}

void ArpeggiatedSynth::applyHold(bool on) {
    arp.setHold(on);
    H3DrexSynth::setSustain(on);
}

void ArpeggiatedSynth::generate(const H3Event& event) {
    generatedNotes.push(event, [this](const H3Event& oldest) { playGenerated(oldest); });
}

void ArpeggiatedSynth::noteOn(int32_t note, int32_t velocity, int32_t offset) {
    generate(H3Event::noteOn(note, velocity, offset));
}

void ArpeggiatedSynth::noteOff(int32_t note, int32_t offset) {
    generate(H3Event::noteOff(note, offset));
}

}  // namespace Zel::H3M
