#include "engine/voices/Instrument.h"

namespace Zel::H3M {

bool Instrument::prepare(H3ProcessContext* newContext) {
    events.clear();
    return kxDSP::prepare(newContext);
}

void Instrument::releaseVoices() {
    events.clear();
}

void Instrument::setOwnParameter(int32_t index, float value) {
    if (owner)
        owner->setChildParameter(this, index, value);
    else
        setParameter(index, value);
}

bool Instrument::playNow(const H3Event& event) {
    refreshSettings();
    const bool isUsed = play(event);
    if (event.kind() == EventKind::NoteOn) framesSinceNoteOn = 0;
    return isUsed;
}

bool Instrument::joinsHeldKeys(int32_t heldKeys) {
    if (framesSinceNoteOn > 0) chordJoins = heldKeys > 1;
    return chordJoins;
}

// What is due plays at once: a part that isn't being rendered gets all events that way.
bool Instrument::handleEvent(const H3Event& received) {
    const bool isEmptyNoteOn = received.kind() == EventKind::NoteOn && !received.startsNote();
    const H3Event event = isEmptyNoteOn ? H3Event::noteOff(received.key, received.offset) : received;
    if (event.offset <= 0 && events.isEmpty()) return playNow(event);
    events.push(event, [this](const H3Event& oldest) { playNow(oldest); });
    return true;
}

void Instrument::process(float** inputs, float** outputs, int32_t frames, int32_t* flags, int32_t offset) {
    if (frames <= 0) return;
    kxDSP::process(inputs, outputs, frames, flags, offset);  // clears outputs that hold nothing yet
    const AudioSlice block{inputs, outputs, flags, offset, frames};
    const double start = context->position;
    const auto renderSlice = [&](int32_t played, int32_t count) {
        refreshSettings();
        render(block.part(played, count));
        framesSinceNoteOn += count;
        context->position = start + (played + count) * context->beatsPerSample;
    };
    events.run(frames, renderSlice, [this](const H3Event& event) { playNow(event); });
    context->position = start;
    finish(block);
    context->position = start + frames * context->beatsPerSample;
}

}  // namespace Zel::H3M
