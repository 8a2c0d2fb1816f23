#include "engine/effects/rhythm/BeatCutter.h"
#include "engine/effects/rhythm/DJPlatter.h"
#include "engine/effects/rhythm/GrainCloud.h"
#include "engine/effects/rhythm/HalfSpeed.h"
#include "engine/effects/rhythm/Pumper.h"
#include "engine/effects/rhythm/Stutter.h"
#include "engine/effects/rhythm/TranceGate.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerRhythmEffects() {
    addDspType("Pumper", create<Pumper>, DspKind::Effect);
    addDspType("TranceGate", create<TranceGate>, DspKind::Effect);
    addDspType("BeatCutter", create<BeatCutter>, DspKind::Effect);
    addDspType("Stutter", create<Stutter>, DspKind::Effect);
    addDspType("HalfSpeed", create<HalfSpeed>, DspKind::Effect);
    addDspType("DJPlatter", create<DJPlatter>, DspKind::Effect);
    addDspType("GrainCloud", create<GrainCloud>, DspKind::Effect);
}

}  // namespace Zel::H3M
