/*
 * Makes twelve reverbs known to the registry, each as a name, a function that creates it and the
 * kind Effect. Nothing is registered until registerReverbEffects is called.
 */
#include "engine/effects/reverb/AlgorithmicReverb.h"
#include "engine/effects/reverb/AnimatedReverb.h"
#include "engine/effects/reverb/DJReverb.h"
#include "engine/effects/reverb/DattorroReverb.h"
#include "engine/effects/reverb/EconomyReverb.h"
#include "engine/effects/reverb/ModReverb.h"
#include "engine/effects/reverb/NonLinearReverb.h"
#include "engine/effects/reverb/SpringReverb.h"
#include "engine/effects/reverb/StereoReverb.h"
#include "engine/effects/reverb/SurroundReverb.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

// A new reverb needs its header above, because create is instantiated with the class, and a line
// here. The two simplified variants come with the headers of other reverbs.
void registerReverbEffects() {
    // The name is a plain string that the compiler doesn't compare with the class, so renaming one
    // leaves the other as it was.
    addDspType("DattorroReverb", create<DattorroReverb>, DspKind::Effect);
    addDspType("DattorroReverbSimplified", create<DattorroReverbSimplified>, DspKind::Effect);
    addDspType("EconomyReverb", create<EconomyReverb>, DspKind::Effect);
    addDspType("ModReverb", create<ModReverb>, DspKind::Effect);
    addDspType("NonLinearReverb", create<NonLinearReverb>, DspKind::Effect);
    addDspType("SpringReverb", create<SpringReverb>, DspKind::Effect);
    addDspType("StereoReverb", create<StereoReverb>, DspKind::Effect);
    addDspType("StereoReverbSimplified", create<StereoReverbSimplified>, DspKind::Effect);
    addDspType("SurroundReverb", create<SurroundReverb>, DspKind::Effect);
    addDspType("AnimatedReverb", create<AnimatedReverb>, DspKind::Effect);
    addDspType("DJReverb", create<DJReverb>, DspKind::Effect);
    addDspType("AlgorithmicReverb", create<AlgorithmicReverb>, DspKind::Effect);
}

}  // namespace Zel::H3M
