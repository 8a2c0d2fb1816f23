#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerRhythmEffects() {}

}  // namespace Zel::H3M
