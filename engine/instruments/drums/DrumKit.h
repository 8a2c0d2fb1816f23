#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>

#include "engine/instruments/drums/DrumParameters.h"

namespace Zel::H3M {

// What one of the eight macro knobs moves.
struct DrumMacro {
    static constexpr int32_t mostTargets = 7;

    struct Target {
        enum Curve : int32_t { Linear, LowerHalf, UpperHalf, Convex };

        float valueAt(float knob) const;

        int32_t parameter = 0;
        float minimum = 0.0f, maximum = 0.0f;
        int32_t curve = Linear;  // any other gives 0
    };

    std::span<const Target> getTargets() const { return {targets, size_t(targetCount)}; }

    ShortText name;
    float defaultValue = 0.0f;
    int32_t targetCount = 0;
    Target targets[mostTargets];
};

// One model of the drum synthesizer, as its two text files give it. Lines that make no sense are skipped.
//
//     Kick/Eighty.adss   Param 5: 0.3                            counts from the first parameter of a module
//     Kick/Eighty.adsm   ParamOffset 16                          first line only: what follows counts from 17
//                        Macro 0 Param 5 0.1 0.9 0 Def 0.5 Tune  minimum, maximum, curve; default, name
//                        Pitch 5
struct DrumKit {
    // The path has no extension. Without its sound file the kit is empty. Message thread.
    static DrumKit load(const std::string& path);

    void readSound(std::string_view text);
    void readMacros(std::string_view text);

    bool hasSound = false;
    std::array<std::optional<float>, Drum::parameterCount> values;
    std::array<DrumMacro, Drum::macroCount> macros;
    int32_t pitchParameter = 0;  // whose value is shown as the drum's pitch; 0 for none
};

}  // namespace Zel::H3M
