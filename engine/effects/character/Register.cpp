/*
 * Adds the six character effects to the DSP registry, each with a text name, a create function for
 * its class and the kind Effect.
 */
#include "engine/effects/character/DigitalDistortion.h"
#include "engine/effects/character/DoubleVibrato.h"
#include "engine/effects/character/ProfiledEQ.h"
#include "engine/effects/character/Vinyl.h"
#include "engine/effects/character/VinylNoise.h"
#include "engine/effects/character/VolumeMods.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerCharacterEffects() {
    // The compiler does not compare the name with the class, so renaming a class leaves its
    // registered name as it is.
    addDspType("DigitalDistortion", create<DigitalDistortion>, DspKind::Effect);
    addDspType("DoubleVibrato", create<DoubleVibrato>, DspKind::Effect);
    addDspType("ProfiledEQ", create<ProfiledEQ>, DspKind::Effect);
    addDspType("Vinyl", create<Vinyl>, DspKind::Effect);
    addDspType("VinylNoise", create<VinylNoise>, DspKind::Effect);
    addDspType("VolumeMods", create<VolumeMods>, DspKind::Effect);
}

}  // namespace Zel::H3M
