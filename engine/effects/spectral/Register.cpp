#include "engine/effects/spectral/PitchShift.h"
#include "engine/effects/spectral/Spectral.h"
#include "engine/effects/spectral/Vocoder.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"
namespace Zel::H3M {
void registerSpectralEffects() {
    addDspType("PitchShift", create<PitchShift>, DspKind::Effect);
    addDspType("Vocoder", create<Vocoder>, DspKind::Effect);
    addDspType("Spectral", create<Spectral>, DspKind::Effect);
}
}  // namespace Zel::H3M
