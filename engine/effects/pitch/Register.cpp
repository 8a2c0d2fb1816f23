#include "engine/effects/pitch/PitchShifter.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerPitchEffects() {
    addDspType("PitchShifter", create<PitchShifter>, DspKind::Effect);
}

}  // namespace Zel::H3M
