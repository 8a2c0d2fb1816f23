#include "engine/instruments/common/ClassicInstrument.h"

#include <algorithm>

#include "engine/patch/H3Patch.h"

namespace Zel::H3M {

ClassicInstrument::ClassicInstrument(kxDSP_Parent* owner, H3ProcessContext* context)
    : DREXVoiceManagedDSP(owner, context) {
    if (H3Patch* patch = H3Patch::fromOwner(owner)) setPatch(&patch->getVoices());
}

H3Event ClassicInstrument::withMidiNoteOn(H3Event event) {
    if ((event.status & 0xF0) == 0x90) event.status = H3Event::noteOn(0, 0).status;
    return event;
}

bool ClassicInstrument::postpone(const H3Event& event) {
    if (isHandlingQueued()) return false;
    int32_t due = std::max(event.offset, 0);
    // What follows a note-on at the same offset must wait for it, or a note-off would miss its note.
    if (event.kind() == EventKind::NoteOn || hasQueuedEventAt(due + 1)) ++due;
    if (due == 0 && !hasQueuedEventAt(0)) return false;
    queueEventSorted(due, event);
    return true;
}

void ClassicInstrument::limitVoices(int32_t newLimit) {
    if (newLimit == voiceLimit) return;
    voiceLimit = newLimit;
    setMaxVoices(newLimit);
    if (!voices) return;
    while (voices) stealReleasingVoice(voices, nullptr);
    notifyObserver(ObserverCode::voicesCleared, -1);
}

void ClassicInstrument::setOwnParameter(int32_t index, float value) {
    if (H3Patch* patch = H3Patch::fromOwner(owner))
        patch->setChildParameter(this, index, value);
    else
        setParameter(index, value);
}

void ClassicInstrument::setBendRanges(int32_t semitonesUp, int32_t semitonesDown) {
    if (!owner) return;
    owner->setBendRange(BendDirection::Up, semitonesUp);
    owner->setBendRange(BendDirection::Down, semitonesDown);
}

}  // namespace Zel::H3M
