/*
 * Makes the five surround effects known to the registry, each under its name with a create
 * function for its class and the kind Effect; registerSurroundEffects has to run before any of
 * them can be looked up there.
 */
#include "engine/effects/surround/ChannelRouter.h"
#include "engine/effects/surround/StereoSurroundPan.h"
#include "engine/effects/surround/SurroundDownmix.h"
#include "engine/effects/surround/SurroundPan.h"
#include "engine/effects/surround/SurroundTester.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerSurroundEffects() {
    addDspType("StereoSurroundPan", create<StereoSurroundPan>, DspKind::Effect);
    addDspType("SurroundPan", create<SurroundPan>, DspKind::Effect);
    addDspType("SurroundDownmix", create<SurroundDownmix>, DspKind::Effect);
    addDspType("ChannelRouter", create<ChannelRouter>, DspKind::Effect);
    addDspType("SurroundTester", create<SurroundTester>, DspKind::Effect);
}

}  // namespace Zel::H3M
