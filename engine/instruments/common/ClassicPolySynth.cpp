#include "engine/instruments/common/ClassicPolySynth.h"

namespace Zel::H3M {

namespace {
constexpr uint8_t allKeys = 0;  // for pressure
}

void ClassicPolySynth::releaseVoices() {
    ClassicInstrument::releaseVoices();
    heldNotes.clear();
    pedalDown = false;
}

bool ClassicPolySynth::play(const H3Event& event) {
    switch (event.kind()) {
        case EventKind::NoteOn:
            noteOn(event);
            return true;
        case EventKind::NoteOff:
            noteOff(event);
            return true;
        case EventKind::PitchBend:
            bend(event);
            return true;
        case EventKind::Controller:
            controlKeyboard(event.key, event.velocity);
            control(event.key, event.velocity);
            return true;
        case EventKind::ChannelPressure:
            setPressure(allKeys, event.key);
            return true;
        case EventKind::PolyPressure:
            setPressure(event.key, event.velocity);
            return true;
        default:
            return false;
    }
}

void ClassicPolySynth::noteOff(const H3Event& event) {
    heldNotes.removeAndGetCurrent(event.key);
    forEachVoice<H3Voice>([&](H3Voice& voice) {
        if (voice.state <= VoiceState::releasing || !addresses(event, voice)) return;
        if (event.key & 0x80) heldNotes.removeAndGetCurrent(uint8_t(voice.key));
        if (pedalDown)
            voice.state = VoiceState::sustained;
        else
            endNote(voice);
    });
}

void ClassicPolySynth::endNote(H3Voice& voice) {
    if (const H3Event* stillHeld = isMonophonic() ? heldNotes.getCurrent() : nullptr)
        returnToNote(voice, *stillHeld);
    else
        releaseVoice(voice);
}

void ClassicPolySynth::setPedal(bool down) {
    pedalDown = down;
    if (down) return;
    forEachVoice<H3Voice>([this](H3Voice& voice) {
        if (voice.state == VoiceState::sustained) endNote(voice);
    });
}

void ClassicPolySynth::setPressure(uint8_t key, uint8_t pressure) {
    forEachVoice<ClassicPolyVoice>([=](ClassicPolyVoice& voice) {
        if (key == allKeys || key == voice.key)
            voice.pressure = float(pressure * pressure) * 6.200012e-5f + 1e-8f;
    });
}

void ClassicPolySynth::controlKeyboard(uint8_t controller, uint8_t value) {
    switch (controller) {
        case Controller::sustain:
            return setPedal(value >= 64);
        case Controller::allSoundOff:
        case Controller::allNotesOff:
            heldNotes.clear();
            return forEachVoice<H3Voice>([this](H3Voice& voice) { fadeOutVoice(voice); });
        case Controller::resetAllControllers:
            setPressure(allKeys, 0);
            return setPedal(false);
        default:
            return;
    }
}

}  // namespace Zel::H3M
