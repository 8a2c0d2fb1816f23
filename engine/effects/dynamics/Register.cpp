#include "engine/effects/dynamics/Compressor.h"
#include "engine/effects/dynamics/Expander.h"
#include "engine/effects/dynamics/Maximizer.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerDynamicsEffects() {
    addDspType("Compressor", create<Compressor>, DspKind::Effect);
    addDspType("Expander", create<Expander>, DspKind::Effect);
    addDspType("Maximizer", create<Maximizer>, DspKind::Effect);
}

}  // namespace Zel::H3M
