#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerCharacterEffects() {}

}  // namespace Zel::H3M
