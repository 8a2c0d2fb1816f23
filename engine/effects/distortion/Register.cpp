#include "engine/effects/distortion/AmpSimulator.h"
#include "engine/effects/distortion/Decimator.h"
#include "engine/effects/distortion/DiodeClip.h"
#include "engine/effects/distortion/Distortion.h"
#include "engine/effects/distortion/FuzzWah.h"
#include "engine/effects/distortion/ProfiledDistortion.h"
#include "engine/effects/distortion/SaturationFilter.h"
#include "engine/effects/distortion/TubeDrive.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerDistortionEffects() {
    addDspType("AmpSimulator", create<AmpSimulator>, DspKind::EventEffect);
    addDspType("Distortion", create<Distortion>, DspKind::Effect);
    addDspType("FuzzWah", create<FuzzWah>, DspKind::Effect);
    addDspType("TubeDrive", create<TubeDrive>, DspKind::Effect);
    addDspType("ProfiledDistortion", create<ProfiledDistortion>, DspKind::Effect);
    addDspType("SaturationFilter", create<SaturationFilter>, DspKind::Effect);
    addDspType("DiodeClip", create<DiodeClip>, DspKind::Effect);
    addDspType("Decimator", create<Decimator>, DspKind::Effect);
}

}  // namespace Zel::H3M
