#pragma once

#include <cstdint>
#include <vector>

#include "engine/core/kxParameterInfo.h"
#include "engine/parameters/SteppedTypes.h"
#include "engine/registry/DspRegistry.h"

namespace Zel::H3M {

// The effects that an instrument's slots offer. Saved sounds name them; hosts automate them by their share of
// the list, so its order stays, and one more entry would move the others.
namespace SlotEffects {

struct Type {
    const char* name;       // in saved sounds
    const char* shownName;  // to musicians
    DspFactory create;      // null for the empty slot, and for what can't be chosen yet
};
inline constexpr int32_t typeCount = 28;
extern const Type types[typeCount];

class Choices final : public kxParameterTypeString {
public:
    using kxParameterTypeString::kxParameterTypeString;
    ShortText formatText(float x) const override { return types[toStep(x)].shownName; }
    float parseText(std::string_view text, float current) const override;  // takes both names
};
extern const Choices choices;

// The public parameters of each type. Built by the first call, which is the message
// thread's: it makes one of each effect.
struct Parameter : kxParameterInfo {
    bool isDynamic = false;  // other values decide on its type
};
using Parameters = std::vector<Parameter>;
const std::vector<Parameters>& describe();

}  // namespace SlotEffects
}  // namespace Zel::H3M
