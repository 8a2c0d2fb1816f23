/*
 * Enters the four pitch effects in the DSP registry, each as a type name with a function that
 * creates it. They can be found by name only after registerPitchEffects() has run.
 */
#include "engine/effects/pitch/AutoTune.h"
#include "engine/effects/pitch/PitchShifter.h"
#include "engine/effects/pitch/VocalDoubler.h"
#include "engine/effects/pitch/VocalHarmonizer.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerPitchEffects() {
    addDspType("PitchShifter", create<PitchShifter>, DspKind::Effect);
    addDspType("VocalDoubler", create<VocalDoubler>, DspKind::Effect);
    addDspType("AutoTune", create<AutoTune>, DspKind::Effect);
    addDspType("VocalHarmonizer", create<VocalHarmonizer>, DspKind::Effect);
}

}  // namespace Zel::H3M
