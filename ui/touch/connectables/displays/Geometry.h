#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include "ui/values/BoundsData.h"

namespace Zel {

// The size that a control draws at, as a rectangle at the origin. Absolute bounds give it in fractions of a
// pixel.
inline juce::Rectangle<float> drawingArea(const juce::Component& control, const BoundsData& data) {
    if (data.boundsType != BoundsData::BoundsType::Absolute) return control.getLocalBounds().toFloat();
    return {std::max(0.0f, data.bounds.getWidth()), std::max(0.0f, data.bounds.getHeight())};
}

inline constexpr int maxImageSide = 8192;

// The bounds of an image that covers the area, as far as that limit allows.
inline juce::Rectangle<int> imageBoundsFor(juce::Rectangle<float> area) {
    const auto side = [](float length) { return int(std::min(length, float(maxImageSide))); };
    return {side(area.getWidth()), side(area.getHeight())};
}

// Clamps to 0 to 1. NaN gives 0.
inline double clampToUnit(double value) {
    return value > 0.0 ? std::min(value, 1.0) : 0.0;
}

}  // namespace Zel
