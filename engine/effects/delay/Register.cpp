/*
 * Makes the delay effects known to the registry, each under a name and with a function that
 * creates it. Two of them go through a factory of their own that turns on strong feedback.
 */
#include "engine/effects/delay/DJDelay.h"
#include "engine/effects/delay/Delay.h"
#include "engine/effects/delay/DiffuserDelay.h"
#include "engine/effects/delay/DiffusorDelayMKII.h"
#include "engine/effects/delay/DynamicDelay.h"
#include "engine/effects/delay/FilterTapDelay.h"
#include "engine/effects/delay/FinalDelay.h"
#include "engine/effects/delay/MultiTapDelay.h"
#include "engine/effects/delay/MultiTapSurround.h"
#include "engine/effects/delay/ProDelay.h"
#include "engine/effects/delay/TapeDelay.h"
#include "engine/effects/delay/TorvelDelay.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

namespace {
// For effects whose constructor takes a third argument without a default: MultiTapDelay and
// TapeDelay. The object comes from a plain new, so whoever asked for it has to see to its
// lifetime.
template <class Effect>
kxDSP* createWithStrongFeedback(kxDSP_Parent* owner, H3ProcessContext* context) {
    return new Effect(owner, context, true);
}
}  // namespace

// The names exist once this has run; nothing here registers itself at start-up.
void registerDelayEffects() {
    addDspType("Delay", create<Delay>, DspKind::Effect);
    addDspType("DynamicDelay", create<DynamicDelay>, DspKind::Effect);
    addDspType("FilterTapDelay", create<FilterTapDelay>, DspKind::Effect);
    addDspType("MultiTapDelay", createWithStrongFeedback<MultiTapDelay>, DspKind::Effect);
    // Its constructor has no such switch and leaves strong feedback off.
    addDspType("MultiTapSurround", create<MultiTapSurround>, DspKind::Effect);
    addDspType("TapeDelay", createWithStrongFeedback<TapeDelay>, DspKind::Effect);
    addDspType("TorvelDelay", create<TorvelDelay>, DspKind::Effect);
    addDspType("FinalDelay", create<FinalDelay>, DspKind::Effect);
    addDspType("DiffuserDelay", create<DiffuserDelay>, DspKind::Effect);
    addDspType("DiffusorDelayMKII", create<DiffusorDelayMKII>, DspKind::Effect);
    addDspType("DJDelay", create<DJDelay>, DspKind::Effect);
    addDspType("ProDelay", create<ProDelay>, DspKind::Effect);
}

}  // namespace Zel::H3M
