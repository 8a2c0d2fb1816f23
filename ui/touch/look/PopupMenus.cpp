/*
 * Paints JUCE popup menus and reports how much room their items need. getPopupMenuFont supplies
 * the font for both measuring and drawing, so the widths reported to JUCE match the text drawn
 * later.
 */
#include "ui/touch/look/Drawing.h"
#include "ui/touch/look/TouchLookAndFeel.h"

namespace Zel {

void TouchLookAndFeel::drawPopupMenuBackground(juce::Graphics& g, int width, int height) {
    TouchDrawing::fillArea(g, {width, height}, TouchPalette::grey09);
}

// The unnamed arguments are JUCE's active, highlighted and ticked flags, the shortcut text and the
// text colour. They are ignored, so items in those states look alike.
void TouchLookAndFeel::drawPopupMenuItem(juce::Graphics& g, const Rect& area, bool isSeparator, bool, bool,
                                         bool, bool hasSubMenu, const juce::String& text, const juce::String&,
                                         const juce::Drawable* icon, const juce::Colour*) {
    if (isSeparator) return TouchDrawing::fillArea(g, area, TouchPalette::grey18);

    const int width = area.getWidth(), height = area.getHeight();
    int textX = width / 30;
    if (icon) {
        icon->drawWithin(g, Rect(textX, height / 4, width / 10, width / 10).toFloat(),
                         juce::RectanglePlacement::stretchToFit, 1.0f);
        // In a 300-pixel item the icon takes x 10 to 40 and the text starts at 60; without an icon
        // it starts at 10.
        textX += width / 10 + width / 15;
    }
    const juce::Font font = getPopupMenuFont();
    g.setFont(font);
    g.setColour(TouchPalette::white);
    // The y value is the baseline. A height of 40 with an ascent of 24 gives 32, so the ascent
    // fills y 8 to 32 and looks centred.
    g.drawSingleLineText(text, textX, (height + int(font.getAscent())) / 2);

    if (hasSubMenu) {
        const float size = 0.6f * font.getAscent();
        // An ascent of 25 gives a size of 15: the arrow's base is 15 pixels from the right edge
        // and its tip 6.
        const float x = float(area.getRight()) - std::min(float(width), size), y = float(area.getCentreY());
        juce::Path arrow;
        arrow.addTriangle(x, y - size / 2.0f, x, y + size / 2.0f, x + 0.6f * size, y);
        g.fillPath(arrow);
    }
}

juce::Font TouchLookAndFeel::getPopupMenuFont() {
    return makeFont(30.0f);
}

void TouchLookAndFeel::drawPopupMenuUpDownArrow(juce::Graphics& g, int width, int height, bool isUpArrow) {
    const float middle = float(width) / 2.0f, halfBase = 0.6f * float(height);
    // The apex mirrors the base about mid-height. At height 20 the up arrow has its base at y 16
    // and its apex at 4; the down arrow swaps them.
    const float baseY = (isUpArrow ? 0.8f : 0.2f) * float(height), apexY = float(height) - baseY;
    juce::Path arrow;
    arrow.addTriangle(middle - halfBase, baseY, middle + halfBase, baseY, middle, apexY);
    TouchDrawing::fillArea(g, {width, height}, TouchPalette::white);
    g.setColour(TouchPalette::grey09);
    g.fillPath(arrow);
}

void TouchLookAndFeel::getIdealPopupMenuItemSize(const juce::String& text, bool isSeparator,
                                                 int standardHeight, int& idealWidth, int& idealHeight) {
    const juce::Font font = getPopupMenuFont();
    // JUCE passes a standard height of 0 unless the menu's owner chose one.
    const int itemHeight = standardHeight > 0 ? standardHeight : juce::roundToInt(1.3f * font.getHeight());
    // The extra W adds one wide letter's width as a margin.
    idealWidth = measureText(font, text + "W");
    idealHeight = isSeparator ? 1 : itemHeight;
}

}  // namespace Zel
