#include "ui/touch/connectables/TouchConnectableFocusComponent.h"

namespace Zel {

void TouchFocusComponent::paint(juce::Graphics& g) {
    const juce::Rectangle<float> area = getLocalBounds().toFloat();
    g.setColour(data.backgroundColour);
    g.fillRoundedRectangle(area.reduced(limitCoordinate(data.backgroundInset)), 4.0f);
    g.setColour(data.outlineColour);
    g.drawRoundedRectangle(area.reduced(0.5f), 5.0f, limitCoordinate(data.outlineThickness));
}

TouchConnectableFocusComponent::TouchConnectableFocusComponent(const BoundsData& bounds, const Data& data,
                                                               PageAssets&, const ResolvedHandles& handles)
    : ConnectableComponent(data.name, handles, bounds), frame(data) {
    addAndMakeVisible(frame);
}

}  // namespace Zel
