#pragma once

#include <cstdint>

#include "engine/modulation/ModulationCodes.h"

namespace Zel::H3M {

// What a patch asks of its instruments: knobs, overrides of their own mono and glide settings, and the
// routing of its two LFOs. Each part gets a pointer to it (Property::patchSettings). Audio.
struct H3PatchSettings {
    // Moves a destination by depth x source x ((1 - b) + b x via), with b = 2 x viaAmount - 1.
    struct LfoRouting {
        int32_t source = ModSource::none;
        int32_t via = ModSource::none;
        int32_t destination = ModDestination::none;
        float viaAmount = 0.0f;
        float depth = 0.0f;
    };

    float knobs[6] = {};       // 0..1
    int32_t changes = 0;       // is incremented with every change of anything here
    float glideFactor = 1.0f;  // on the part's own glide time
    int32_t monoMode = 0;      // 0 the part decides, 1 polyphonic, 2 monophonic
    int32_t glideMode = 0;     // 0 the part decides, 1 off, 2 legato, 3 on
    LfoRouting lfos[2];
};

using H3PartSettings = H3PatchSettings;

}  // namespace Zel::H3M
