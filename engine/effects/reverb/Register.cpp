#include "engine/effects/reverb/DattorroReverb.h"
#include "engine/effects/reverb/SpringReverb.h"
#include "engine/effects/reverb/StereoReverb.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerReverbEffects() {
    addDspType("StereoReverb", create<StereoReverb>, DspKind::Effect);
    addDspType("StereoReverbSimplified", create<StereoReverbSimplified>, DspKind::Effect);
    addDspType("DattorroReverb", create<DattorroReverb>, DspKind::Effect);
    addDspType("DattorroReverbSimplified", create<DattorroReverbSimplified>, DspKind::Effect);
    addDspType("SpringReverb", create<SpringReverb>, DspKind::Effect);
}

}  // namespace Zel::H3M
