#include "ui/touch/buttons/TooltipComponent.h"

namespace Zel {

TooltipComponent::TooltipComponent() {
    setAlwaysOnTop(true);
    setOpaque(true);
}

void TooltipComponent::setText(const juce::String& newText) {
    if (newText == text) return;
    const bool sameLength = newText.length() == text.length();
    text = newText;
    if (!isVisible()) return;
    if (!sameLength) setSize(getWidthForText(), getHeight());
    repaint();
}

juce::Rectangle<int> TooltipComponent::getBoundsBeside(juce::Point<int> point,
                                                       juce::Rectangle<int> display) const {
    const int height = int(1.3f * font.getHeight());
    const int x = point.x > display.getCentreX() ? point.x - measureText(font, text) - 20 : point.x + 24;
    const int y = point.y > display.getCentreY() ? point.y - height - 6 : point.y + 6;
    return juce::Rectangle<int>(x, y, getWidthForText(), height).constrainedWithin(display);
}

void TooltipComponent::showAt(juce::Point<int> screenPosition) {
    const auto* display = juce::Desktop::getInstance().getDisplays().getDisplayForPoint(screenPosition);
    if (!display) return;
    setBounds(getBoundsBeside(screenPosition, display->userArea));
    setVisible(true);
    addToDesktop(juce::ComponentPeer::windowIsTemporary | juce::ComponentPeer::windowHasDropShadow |
                 juce::ComponentPeer::windowIgnoresKeyPresses);
    toFront(false);
}

void TooltipComponent::hide() {
    removeFromDesktop();
    setVisible(false);
}

void TooltipComponent::paint(juce::Graphics& g) {
    getLookAndFeel().drawTooltip(g, text, getWidth(), getHeight());
}

}  // namespace Zel
