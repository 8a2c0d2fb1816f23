#include "engine/effects/mixing/AudioInput.h"
#include "engine/effects/mixing/Gain.h"
#include "engine/effects/mixing/StereoPanTrim.h"
#include "engine/effects/mixing/StereoWidth.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerMixingEffects() {
    addDspType("AudioInput", create<AudioInput>, DspKind::Effect);
    addDspType("Gain", create<Gain>, DspKind::Effect);
    addDspType("StereoPanTrim", create<StereoPanTrim>, DspKind::Effect);
    addDspType("StereoWidth", create<StereoWidth>, DspKind::Effect);
}

}  // namespace Zel::H3M
