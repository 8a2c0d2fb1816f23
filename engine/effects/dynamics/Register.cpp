#include "engine/effects/dynamics/Compressor.h"
#include "engine/effects/dynamics/DeEsser.h"
#include "engine/effects/dynamics/DeEsserPro.h"
#include "engine/effects/dynamics/Dyn3Compressor.h"
#include "engine/effects/dynamics/Expander.h"
#include "engine/effects/dynamics/Gate.h"
#include "engine/effects/dynamics/Maximizer.h"
#include "engine/effects/dynamics/NoiseGate.h"
#include "engine/effects/dynamics/SafetyLimiter.h"
#include "engine/effects/dynamics/SoftClipper.h"
#include "engine/effects/dynamics/Transient.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerDynamicsEffects() {
    addDspType("Compressor", create<Compressor>, DspKind::Effect);
    addDspType("DeEsser", create<DeEsser>, DspKind::Effect);
    addDspType("DeEsserPro", create<DeEsserPro>, DspKind::Effect);
    addDspType("Dyn3Compressor", create<Dyn3Compressor>, DspKind::Effect);
    addDspType("Expander", create<Expander>, DspKind::Effect);
    addDspType("Gate", create<Gate>, DspKind::Effect);
    addDspType("Maximizer", create<Maximizer>, DspKind::Effect);
    addDspType("NoiseGate", create<NoiseGate>, DspKind::Effect);
    addDspType("SafetyLimiter", create<SafetyLimiter>, DspKind::Effect);
    addDspType("SoftClipper", create<SoftClipper>, DspKind::Effect);
    addDspType("Transient", create<Transient>, DspKind::Effect);
}

}  // namespace Zel::H3M
