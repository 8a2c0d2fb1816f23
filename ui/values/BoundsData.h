#pragma once

#include <juce_graphics/juce_graphics.h>

#include <vector>

#include "ui/values/EnumNames.h"

namespace Zel {

class JsonArchive;

// Where a page puts a control, and when it shows it.
struct BoundsData {
    enum class AcceptsFocus : int32_t { No, Children, Yes };
    enum class WhenDataModelInvalid : int32_t { Hide, HideOnInvalidName, Show };
    enum class WhenVisible : int32_t { Always, WhenFocussed, WhenNotFocussed };
    enum class BoundsType : int32_t { Absolute, Proportional, Relative };

    AcceptsFocus acceptsHWFocus = AcceptsFocus::Yes;
    WhenDataModelInvalid showWhenDataModelInvalid = WhenDataModelInvalid::Show;
    WhenVisible whenVisible = WhenVisible::Always;
    BoundsType boundsType = BoundsType::Absolute;
    std::vector<juce::String> additionalInvalidatingHandles;  // the control hides while one is invalid
    juce::Rectangle<float> bounds;                            // pixels, or fractions of the parent
    juce::String relativeBounds;                              // the text of a juce::RelativeRectangle
    juce::AffineTransform transform;                          // scales the root of a tab; not in files
};

template <>
inline constexpr auto enumNames<BoundsData::AcceptsFocus> = std::array{"No", "Children", "Yes"};
template <>
inline constexpr auto enumNames<BoundsData::WhenDataModelInvalid> =
    std::array{"Hide", "HideOnInvalidName", "Show"};
template <>
inline constexpr auto enumNames<BoundsData::WhenVisible> =
    std::array{"Always", "WhenFocussed", "WhenNotFocussed"};
template <>
inline constexpr auto enumNames<BoundsData::BoundsType> = std::array{"Absolute", "Proportional", "Relative"};

// Positions and sizes from page files become ints and size images, so they are limited to +-16384. A
// non-finite one counts as 0.
float limitCoordinate(double coordinate);
juce::Rectangle<float> limitedRectangle(double x, double y, double width, double height);

// "x y width height". Every separator ends a number, so a comma followed by a space leaves a 0 between them.
juce::Rectangle<float> parseBoundsRectangle(const juce::String& text);

// Reads the members of the object that the archive has entered.
void loadBoundsData(JsonArchive& archive, BoundsData& data);

}  // namespace Zel
