#include "engine/effects/modulation/Chorus.h"
#include "engine/effects/modulation/Ensemble.h"
#include "engine/effects/modulation/Flanger.h"
#include "engine/effects/modulation/MultiChorus.h"
#include "engine/effects/modulation/Phaser.h"
#include "engine/effects/modulation/VintageFlanger.h"
#include "engine/effects/modulation/VintagePhaser.h"
#include "engine/effects/modulation/VintageTremolo.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerModulationEffects() {
    addDspType("Chorus", create<Chorus>, DspKind::Effect);
    addDspType("MultiChorus", create<MultiChorus>, DspKind::Effect);
    addDspType("Ensemble", create<Ensemble>, DspKind::Effect);
    addDspType("VintageTremolo", create<VintageTremolo>, DspKind::Effect);
    addDspType("Phaser", create<Phaser>, DspKind::Effect);
    addDspType("VintagePhaser", create<VintagePhaser>, DspKind::Effect);
    addDspType("Flanger", create<Flanger>, DspKind::Effect);
    addDspType("VintageFlanger", create<VintageFlanger>, DspKind::Effect);
}

}  // namespace Zel::H3M
