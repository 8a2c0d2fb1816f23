#include "engine/effects/chains/QuarlMKII.h"
#include "engine/effects/chains/SynthMulti.h"
#include "engine/effects/chains/SynthMultiV2.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerChainEffects() {
    addDspType("QuarlMKII", create<QuarlMKII>, DspKind::Effect);
    addDspType("SynthMulti", create<SynthMulti>, DspKind::Effect);
    addDspType("SynthMultiV2", create<SynthMultiV2>, DspKind::Effect);
}

}  // namespace Zel::H3M
