#include "engine/instruments/common/ClassicInstrument.h"

#include "engine/patch/H3Patch.h"

namespace Zel::H3M {

ClassicInstrument::ClassicInstrument(kxDSP_Parent* owner, H3ProcessContext* context)
    : DREXVoiceManagedDSP(owner, context) {
    if (H3Patch* patch = H3Patch::fromOwner(owner)) setPatch(&patch->getVoices());
}

void ClassicInstrument::limitVoices(int32_t newLimit) {
    if (newLimit == voiceLimit) return;
    voiceLimit = newLimit;
    setMaxVoices(newLimit);
    if (!voices) return;
    while (voices) stealReleasingVoice(voices, nullptr);
    notifyObserver(ObserverCode::voicesCleared, -1);
}

void ClassicInstrument::setBendRanges(int32_t semitonesUp, int32_t semitonesDown) {
    if (!owner) return;
    owner->setBendRange(BendDirection::Up, semitonesUp);
    owner->setBendRange(BendDirection::Down, semitonesDown);
}

}  // namespace Zel::H3M
