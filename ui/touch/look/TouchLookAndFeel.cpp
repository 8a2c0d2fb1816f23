/*
 * Finds the touch look for a component, and sizes menu items and fonts by measuring their text.
 */
#include "ui/touch/look/TouchLookAndFeel.h"

#include "editor/style/Fonts.h"
#include "plugin/signals/SingletonDeletedAtShutdown.h"

namespace Zel {

TouchLookAndFeel* TouchLookAndFeel::getInstance() {
    return &SingletonDeletedAtShutdown<TouchLookAndFeel>::get();
}

TouchLookAndFeel* TouchLookAndFeel::getFor(const juce::Component& component) {
    // The cast gives null when the component, or the parent it inherits from, uses another kind of
    // look.
    auto* own = dynamic_cast<TouchLookAndFeel*>(&component.getLookAndFeel());
    return own ? own : getInstance();
}

int TouchLookAndFeel::getMenuItemWidth(const juce::String& text, const juce::Image& image) {
    const int textWidth = measureText(titilliumWebFont(FontStyle::Regular, 36.0f), text);
    // A null image has a width of 0, so a row without an icon needs no special case.
    return std::max(250, textWidth + image.getWidth() + 90);
}

void TouchLookAndFeel::fitFontHeight(juce::Font& font, float height, float maxWidth,
                                     const juce::String& text) {
    font.setHeight(height);
    if (maxWidth <= 0.0f) return;
    // Goes down by one pixel per step and stops at a height of 1, even if the text is still too
    // wide.
    while (height > 1.0f && float(measureText(font, text)) > maxWidth) {
        height = std::max(1.0f, height - 1.0f);
        font.setHeight(height);
    }
}

}  // namespace Zel
