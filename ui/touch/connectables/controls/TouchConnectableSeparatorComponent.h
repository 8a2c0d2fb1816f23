/*
 * Splits a separator into a plain JUCE component that paints the line and a page control that owns
 * it, places it and gives it its settings.
 */
#pragma once

#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/records/touch/TouchConnectableSeparatorComponentData.h"

namespace Zel {

// A line with bent ends along the top or the left edge.
class TouchSeparatorComponent final : public juce::Component {
public:
    using SeparatorType = TouchConnectableSeparatorComponentData::SeparatorType;

    // Colour and type are fixed for life, so the size is the one thing that can change the
    // drawing.
    TouchSeparatorComponent(juce::Colour colour, SeparatorType type) : colour(colour), type(type) {}

    void paint(juce::Graphics& g) override;

private:
    const juce::Colour colour;
    const SeparatorType type;
};

// The line as a control.
class TouchConnectableSeparatorComponent final : public ConnectableComponent {
public:
    using Data = TouchConnectableSeparatorComponentData;

    TouchConnectableSeparatorComponent(const BoundsData& bounds, const Data& data, PageAssets& assets,
                                       const ResolvedHandles& handles);

    // The child fills the control, because the line's length is taken from the child's size.
    void resized() override { separator.setBounds(getLocalBounds()); }

private:
    TouchSeparatorComponent separator;
};

}  // namespace Zel
