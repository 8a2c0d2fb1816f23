#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/patch/H3Assignment.h"
#include "engine/patch/H3PartSlot.h"

namespace Zel::H3M {

// A value that the message thread wants to be set on the audio side.
struct PostedValue {
    std::shared_ptr<H3PartSlot> slot;
    int32_t index = 0;  // parameter, PartSwitch or H3PartSlot::loading
    float value = 0.0f;
};

// What the message thread hands to the audio side of a patch after each edit.
struct PatchEdition {
    std::shared_ptr<const H3PartTree> parts;
    std::shared_ptr<const H3Assignments> assignments;
    std::vector<PostedValue> posted;  // in the order in which they are to be set
};

}  // namespace Zel::H3M
