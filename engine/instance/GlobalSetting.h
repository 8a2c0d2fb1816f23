#pragma once

#include <cstdint>

#include "engine/core/kxParameterInfo.h"

namespace Zel::H3M {

// The settings of an instance, which hold for all its patches.
namespace GlobalSetting {

enum : int32_t {
    MasterVolume,
    MasterFineTune,
    MasterTranspose,
    MaxPolyphony,
    BypassAllFX,
    Knob1DefaultCC,
    Knob2DefaultCC,
    Knob3DefaultCC,
    Knob4DefaultCC,
    Knob5DefaultCC,
    Knob6DefaultCC,
    KeyswitchStart,
    KeyswitchDrums,
    OctaveDisplay,
    MaxCPUUsage,
    ViewGroupName1,  // texts
    ViewGroupName8 = ViewGroupName1 + 7,
    count,
};

extern const kxParameterInfo table[count];

}  // namespace GlobalSetting
}  // namespace Zel::H3M
