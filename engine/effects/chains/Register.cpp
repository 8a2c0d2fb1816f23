#include "engine/effects/chains/QuarlMKII.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerChainEffects() {
    addDspType("QuarlMKII", create<QuarlMKII>, DspKind::Effect);
}

}  // namespace Zel::H3M
