#include "engine/effects/delay/Delay.h"
#include "engine/effects/delay/MultiTapDelay.h"
#include "engine/effects/delay/TapeDelay.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

namespace {
template <class Effect>
kxDSP* createWithStrongFeedback(kxDSP_Parent* owner, H3ProcessContext* context) {
    return new Effect(owner, context, true);
}
}  // namespace

void registerDelayEffects() {
    addDspType("Delay", create<Delay>, DspKind::Effect);
    addDspType("MultiTapDelay", createWithStrongFeedback<MultiTapDelay>, DspKind::Effect);
    addDspType("TapeDelay", createWithStrongFeedback<TapeDelay>, DspKind::Effect);
}

}  // namespace Zel::H3M
