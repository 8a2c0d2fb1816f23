#include "editor/look/NonScaledComboBoxLookAndFeel.h"

namespace Zel {

// A menu inherits the scale of its target component, so it is given a screen area instead.
juce::PopupMenu::Options NonScaledComboBoxLookAndFeel::getPopupOptions(const juce::Component* target,
                                                                       int visibleItemId) {
    const auto area = target ? target->getScreenBounds()
                             : juce::Rectangle<int>().withPosition(juce::Desktop::getMousePosition());
    return juce::PopupMenu::Options()
        .withTargetScreenArea(area)
        .withItemThatMustBeVisible(visibleItemId)
        .withMinimumWidth(target ? area.getWidth() : 100)
        .withMaximumNumColumns(1)
        .withStandardItemHeight(comboBoxItemHeight);
}

}  // namespace Zel
