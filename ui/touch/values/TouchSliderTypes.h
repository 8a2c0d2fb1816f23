#pragma once

#include "ui/values/EnumNames.h"

namespace Zel {

namespace TouchSliderTypes {

enum class PolarityTypes { Unipolar, Bipolar };

// How a slider shows its value. The gain laws expect a value from 0 to 1.
enum class ScaleTypes {
    SquareLaw,             // +6 dB at the top
    SquareLaw24dB,         // +24 dB at the top
    SquareLawAttenuating,  // 0 dB at the top
    Linear,                // the value mapped to the display range
    LinearDecibels,        // the value is the gain
    // Page files can't name the rest.
    Fader,
    Rate,
    Plain,
};

enum class DragMode { Vertical, Horizontal, AbsoluteRotary };

}  // namespace TouchSliderTypes

// The part of an image that a slider uncovers: up to the thumb, from the middle to the thumb, or from the
// thumb to the end.
enum class RevealType { Normal, Bipolar, Inverted };

template <>
inline constexpr auto enumNames<TouchSliderTypes::PolarityTypes> = std::array{"Unipolar", "Bipolar"};
template <>
inline constexpr auto enumNames<TouchSliderTypes::ScaleTypes> =
    std::array{"Square Law", "Square Law 24dB", "Square Law Attenuating", "Linear", "Linear dB"};
template <>
inline constexpr auto enumNames<RevealType> = std::array{"Normal", "Bipolar", "Inverted"};

}  // namespace Zel
