#include "engine/effects/rhythm/BeatCutter.h"
#include "engine/effects/rhythm/Pumper.h"
#include "engine/effects/rhythm/TranceGate.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerRhythmEffects() {
    addDspType("Pumper", create<Pumper>, DspKind::Effect);
    addDspType("TranceGate", create<TranceGate>, DspKind::Effect);
    addDspType("BeatCutter", create<BeatCutter>, DspKind::Effect);
}

}  // namespace Zel::H3M
