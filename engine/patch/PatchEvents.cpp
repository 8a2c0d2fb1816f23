// How MIDI reaches the parts of a patch.
#include <algorithm>

#include "engine/patch/PatchPlayer.h"

namespace Zel::H3M {

bool PatchPlayer::handleEventForBus(const MidiRecord& record, int32_t bus) {
    AudioCall call(*this);  // which may change the bus
    return bus == midiBus && handleEvent(record);
}

bool PatchPlayer::handleEvent(const MidiRecord& record) {
    AudioCall call(*this);
    const bool timed = record.bytes[0] == 0x70;
    const uint8_t* message = record.bytes + (timed ? 1 : 0);
    const int32_t offset = timed ? record.bytes[4] * 128 + record.bytes[5] : 0;
    const uint8_t status = message[0], data1 = message[1], data2 = message[2];

    const bool isSystem = (status & 0xF0) == 0xF0;
    if (midiChannel != 0 && (status & 0x0F) + 1 != midiChannel && !isSystem) return false;
    eventCount.fetch_add(1, std::memory_order_relaxed);
    if (isSystem) return true;
    syncNewParts();
    latestOffset = std::max(latestOffset, offset);

    switch (status & 0xF0) {
        case 0x90:
            if (data2 != 0) {
                setKeyHeld(data1, true);
                sendNoteOn(data1, data2, offset);
                break;
            }
            [[fallthrough]];
        case 0x80:
            setKeyHeld(data1, false);
            sendToParts(H3Event::noteOff(data1, offset));
            break;
        case 0xA0:
            sendToParts(H3Event::polyPressure(data1, data2, offset));
            break;
        case 0xB0:
            if (data1 == Controller::allSoundOff || data1 == Controller::allNotesOff) releaseKeys();
            sendToParts(H3Event::controller(data1, data2, offset));
            if (data1 == Controller::resetAllControllers) {  // among them the wheel
                bend = 0.0f;
                sendBend(offset);  // last, since some parts have just forgotten the patch's fine pitch too
            }
            break;
        case 0xD0:
            sendToParts(H3Event::channelPressure(data1, offset));
            break;
        case 0xE0: {
            const auto wheel = float((data2 - 64) * 128 + data1);  // -8192..8191
            bend = wheel > 8064.0f ? 1.0f : wheel / (wheel > 0.0f ? 8064.0f : 8192.0f);
            sendBend(offset);
            break;
        }
    }
    return true;
}

void PatchPlayer::setKeyHeld(int32_t key, bool on) {
    if (on)
        heldNotes.noteOn(key);
    else
        heldNotes.noteOff(key);
    const uint64_t bit = uint64_t(1) << (key & 63);
    std::atomic<uint64_t>& half = heldKeys[key >> 6 & 1];
    const uint64_t others = half.load(std::memory_order_relaxed) & ~bit;
    half.store(others | (on ? bit : 0), std::memory_order_relaxed);
}

void PatchPlayer::copyHeldNotes(HeldNotes& copy) const {
    for (int32_t key = 0; key < 128; ++key) {
        if (heldKeys[key >> 6].load(std::memory_order_relaxed) >> (key & 63) & 1)
            copy.noteOn(key);
        else
            copy.noteOff(key);
    }
}

void PatchPlayer::releaseKeys() {
    heldNotes.allNotesOff();
    for (std::atomic<uint64_t>& half : heldKeys) half.store(0, std::memory_order_relaxed);
}

void PatchPlayer::sendToParts(const H3Event& event) {
    const H3PartTree& parts = playing();
    for (auto* entry = parts.data(); entry != parts.data() + parts.size(); entry = entry->nextSibling())
        entry->sendEvent(event, anySoloed);
}

void PatchPlayer::sendNoteOn(uint8_t key, uint8_t velocity, int32_t offset) {
    const float gain = keyZone.gainAt(key) * velocityZone.gainAt(velocity);
    if (gain < 0.001f) return;
    H3Event event = H3Event::noteOn(key, velocity, offset);
    event.transpose = transpose;
    event.gain = gain;
    sendToParts(event);
}

// Reaches muted parts too, so that they are in tune when they come back.
void PatchPlayer::sendBend(int32_t offset) {
    const int32_t* range = bendOverride ? overrideRange : bendRange;
    H3Event event = H3Event::pitchBend(bend, range[0], range[1], offset);
    event.fine = finePitch;
    const H3PartTree& parts = playing();
    for (auto* entry = parts.data(); entry != parts.data() + parts.size(); entry = entry->nextSibling()) {
        if (entry->part->isHere())
            entry->part->sendEvent(event);
        else if (entry->part->kind == DspKind::MidiPart)
            entry->sendEventToChildren(event, anySoloed);
    }
    bendDue = false;
}

void PatchPlayer::setBendOverride(int32_t up, int32_t down, bool on) {
    overrideRange[0] = up;
    overrideRange[1] = down;
    bendOverride = on;
}

void PatchPlayer::notify(uint32_t flags, double value) {
    AudioCall call(*this);
    transportKnown = true;
    for (const H3PartTreeEntry& entry : playing()) {
        if (!entry.part->isHere()) continue;
        entry.part->dsp->notify(flags, value);
    }
    for (ModulatorParams& modulator : modulators) modulator.notify(flags);
}

// Sends the parts the events that they have missed.
void PatchPlayer::syncNewParts() {
    if (partsJoin) {
        partsJoin = false;
        const uint32_t flags = Transport::tempoChanged | Transport::meterChanged | Transport::jumped |
                               (context->playing ? Transport::started : 0);
        for (const H3PartTreeEntry& entry : playing())
            if (std::exchange(entry.part->joins, false)) entry.part->dsp->notify(flags, 0.0);
    }
    if (std::exchange(notesEndDue, false)) {
        releaseKeys();
        sendToParts(H3Event::controller(Controller::allNotesOff, 0, latestOffset));
    }
    if (bendDue) sendBend(0);
}

}  // namespace Zel::H3M
