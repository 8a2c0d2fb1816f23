#include "engine/effects/eq/Enhancer.h"
#include "engine/effects/eq/GraphicEQ.h"
#include "engine/effects/eq/HighpassFilter.h"
#include "engine/effects/eq/KillEQ.h"
#include "engine/effects/eq/ParametricEQ.h"
#include "engine/effects/eq/Quillo.h"
#include "engine/effects/eq/SurroundParametricEQ.h"
#include "engine/effects/eq/ThreeBandEQ.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerEqEffects() {
    addDspType("Enhancer", create<Enhancer>, DspKind::Effect);
    addDspType("GraphicEQ", create<GraphicEQ>, DspKind::Effect);
    addDspType("HighpassFilter", create<HighpassFilter>, DspKind::Effect);
    addDspType("KillEQ", create<KillEQ>, DspKind::Effect);
    addDspType("ParametricEQ", create<ParametricEQ>, DspKind::Effect);
    addDspType("Quillo", create<Quillo>, DspKind::Effect);
    addDspType("SurroundParametricEQ", create<SurroundParametricEQ>, DspKind::Effect);
    addDspType("ThreeBandEQ", create<ThreeBandEQ>, DspKind::Effect);
}

}  // namespace Zel::H3M
