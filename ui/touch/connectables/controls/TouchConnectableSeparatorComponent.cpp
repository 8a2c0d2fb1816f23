/*
 * Paints a separator through the touch look and feel. The control hands its colour and type to a
 * child component, and that child draws the line from its own size.
 */
#include "ui/touch/connectables/controls/TouchConnectableSeparatorComponent.h"

#include "ui/touch/look/TouchLookAndFeel.h"

namespace Zel {

void TouchSeparatorComponent::paint(juce::Graphics& g) {
    constexpr float thickness = 2.0f, bend = 5.0f;
    constexpr int bothEnds = 3, toTheRight = 1;
    // The result is dereferenced at once, so a TouchLookAndFeel must be found for this component
    // by the time it paints.
    TouchLookAndFeel& look = *TouchLookAndFeel::getFor(*this);
    // A horizontal line in a control 300 wide runs from x 0 to x 300 at y 0. Another type draws
    // nothing.
    if (type == SeparatorType::Horizontal)
        look.drawHorizontalBentLine(g, colour, thickness, 0, 0, getWidth(), 0, true, bothEnds, bend, bend);
    else if (type == SeparatorType::Vertical)
        look.drawVerticalBentLine(g, colour, thickness, 0, 0, 0, getHeight(), toTheRight, bothEnds, bend,
                                  bend);
}

TouchConnectableSeparatorComponent::TouchConnectableSeparatorComponent(const BoundsData& bounds,
                                                                       const Data& data, PageAssets&,
                                                                       const ResolvedHandles& handles)
    : ConnectableComponent(data.name, handles, bounds), separator(data.colour, data.separatorType) {
    addAndMakeVisible(separator);
}

}  // namespace Zel
