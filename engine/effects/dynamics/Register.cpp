#include "engine/effects/dynamics/Compressor.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerDynamicsEffects() {
    addDspType("Compressor", create<Compressor>, DspKind::Effect);
}

}  // namespace Zel::H3M
