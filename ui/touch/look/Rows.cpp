/*
 * Paints list items and menu rows. For list items a background method paints the face and leaves
 * the matching text colour in the Graphics context; the icon and text methods set only the font
 * and draw in that colour, so the background has to come first. Menu rows instead go through
 * prepareMenuRow, which fills the row and sets both font and colour before the content is drawn.
 */
#include "plugin/signals/SingletonDeletedAtShutdown.h"
#include "ui/touch/look/Drawing.h"
#include "ui/touch/look/TouchImages.h"
#include "ui/touch/look/TouchLookAndFeel.h"

namespace Zel {

namespace {

constexpr float itemFontHeight = fontHeightForCapHeight(20.0f);
constexpr float menuRowFontHeight = fontHeightForCapHeight(23.0f);

// Holds both tick box images already scaled to 40 by 40. One shared instance serves all calls, so
// the costly resampling isn't repeated on each paint.
struct TickBoxes {
    static juce::Image shrink(TouchImage which) {
        return touchImage(which).rescaled(40, 40, juce::Graphics::highResamplingQuality);
    }
    const juce::Image ticked = shrink(TouchImage::TickedBox), empty = shrink(TouchImage::EmptyBox);
};

juce::Rectangle<float> insetRow(juce::Rectangle<int> area) {
    const auto height = float(area.getHeight());
    // The margins are truncated to whole pixels in the size but not in the position: a 300 by 55
    // row gives a face at (5.5, 8.8) measuring 290 by 39. The width can't go below zero in a
    // narrow row.
    return {0.1f * height, 0.16f * height, float(std::max(0, area.getWidth() - 2 * int(0.1f * height))),
            float(area.getHeight() - 2 * int(0.16f * height))};
}

void drawRowFace(juce::Graphics& g, juce::Rectangle<float> face, bool highlighted) {
    if (highlighted) {
        TouchDrawing::fillRounded(g, face, TouchPalette::blueGrey);
    } else {
        TouchDrawing::fillRounded(g, face, TouchPalette::grey09);
        TouchDrawing::outlineRounded(g, face, TouchPalette::grey14);
    }
}

void setRowTextColour(juce::Graphics& g, bool highlighted) {
    g.setColour(highlighted ? TouchPalette::black : TouchPalette::white);
}

// A selected row is drawn in reverse.
void prepareMenuRow(juce::Graphics& g, const TouchMenuRow& row) {
    TouchDrawing::fillArea(g, row.getLocalBounds(),
                           row.selected ? TouchPalette::white : TouchPalette::grey18);
    TouchDrawing::setText(g, FontStyle::Regular, menuRowFontHeight,
                          row.selected ? TouchPalette::grey18 : TouchPalette::white);
}

}  // namespace

void TouchLookAndFeel::drawRowBackground(juce::Graphics& g, Rect area, bool highlighted) {
    drawRowFace(g, insetRow(area), highlighted);
    setRowTextColour(g, highlighted);
}

// The face keeps the full row width and moves sideways by a tenth of the height, so one end runs
// past the row's edge. At height 50, shifting right puts it from x 5 to 5 pixels beyond the width.
void TouchLookAndFeel::drawShiftedRowBackground(juce::Graphics& g, Rect area, bool highlighted,
                                                bool shiftRight) {
    const auto height = float(area.getHeight());
    drawRowFace(
        g, {(shiftRight ? 0.1f : -0.1f) * height, 0.16f * height, float(area.getWidth()), 0.68f * height},
        highlighted);
    setRowTextColour(g, highlighted);
}

void TouchLookAndFeel::drawItemHighlight(juce::Graphics& g, Rect area, bool highlighted) {
    // Rows that aren't highlighted get no face at all, but the text colour is still set for what
    // follows.
    if (highlighted) drawRowFace(g, insetRow(area), true);
    setRowTextColour(g, highlighted);
}

void TouchLookAndFeel::drawItemBackground(juce::Graphics& g, Rect area, bool highlighted, int left,
                                          int extraWidth, bool rightEdge) {
    // The face ends at 84 percent of the height. For a height of 60, top is 4 + 5 = 9 and the face
    // is 41.4 high, ending at y 50.4; the limits at zero cover very small rows.
    const auto height = float(area.getHeight()), top = float(area.getHeight() * 83 / 1000 + 5);
    const RectF face(float(left) + 0.1f * height + 0.5f, top,
                     std::max(0.0f, float(area.getWidth() + extraWidth) - (0.2f * height + 2.0f)),
                     std::max(0.0f, 0.84f * height - top));
    drawRowFace(g, face, highlighted);
    // This line uses whatever colour drawing the face left behind, so it must come before the text
    // colour is set.
    if (rightEdge && !highlighted) g.drawVerticalLine(area.getWidth() - 1, face.getY(), face.getBottom());
    setRowTextColour(g, highlighted);
}

void TouchLookAndFeel::drawItemTopBar(juce::Graphics& g, Rect area, bool active) {
    // This is the same 8.3 percent used by drawItemBackground, without its extra 5 pixels, so the
    // bar's line lies just above that face.
    const auto width = float(area.getWidth()), y = float(area.getHeight() * 83 / 1000);
    const float margin = 0.076f * width;
    juce::Path bar;
    createHorizontalBentLine(bar, g, active ? TouchPalette::red : TouchPalette::grey14, 1.0f, {margin, y},
                             {width - margin, y}, false, BothEnds, 5.0f, 5.0f);
    // Leads the path back to the top edge at the left margin, so the fill reaches up to y 0.
    bar.lineTo(margin, 0.0f);
    g.fillPath(bar);
    setRowTextColour(g, false);
}

void TouchLookAndFeel::drawItemTick(juce::Graphics& g, Rect area, bool ticked) {
    const TickBoxes& boxes = SingletonDeletedAtShutdown<TickBoxes>::get();
    // JUCE draws images with the opacity of the current colour, so a colour is set before the tick
    // box. Subtracting 20, half the image's height, centres it.
    setRowTextColour(g, false);
    g.drawImageAt(ticked ? boxes.ticked : boxes.empty, area.getX(), area.getCentreY() - 20);
}

void TouchLookAndFeel::drawItemIconAndText(juce::Graphics& g, Rect area, float iconPosition,
                                           float textPosition, const juce::Image& icon,
                                           const juce::String& text) {
    // The final true uses the icon as a mask filled with the current colour, so it matches the
    // text on highlighted and normal rows alike. Both positions are fractions of the width.
    g.drawImageAt(icon, int(float(area.getWidth()) * iconPosition), area.getCentreY() - icon.getHeight() / 2,
                  true);
    g.setFont(titilliumWebFont(FontStyle::Regular, itemFontHeight));
    g.drawText(text.toUpperCase(), area.withLeft(int(float(area.getWidth()) * textPosition)),
               juce::Justification::centredLeft);
}

void TouchLookAndFeel::drawItemText(juce::Graphics& g, Rect area, const juce::String& text) {
    g.setFont(titilliumWebFont(FontStyle::Regular, itemFontHeight));
    g.drawText(text.toUpperCase(), area, juce::Justification::centred);
}

void TouchLookAndFeel::drawListHeader(juce::Graphics& g, Rect area, int textX, int height,
                                      const juce::String& text) {
    const Rect header(area.getWidth(), height);
    TouchDrawing::fillArea(g, header, TouchPalette::grey09);
    TouchDrawing::setText(g, FontStyle::Regular, fontHeightForCapHeight(22.0f), TouchPalette::white);
    g.drawText(text, header.withLeft(textX), juce::Justification::centredLeft);
    g.setColour(TouchPalette::grey42);
    // The frame goes round the whole area, not just the header strip.
    g.drawRect(area);
}

void TouchLookAndFeel::drawBottomDivider(juce::Graphics& g, juce::Component& component) {
    TouchDrawing::fillArea(g, component.getBounds().removeFromBottom(2), TouchPalette::grey12);
}

void TouchLookAndFeel::drawMenuItemRow(juce::Graphics& g, TouchMenuRow& row) {
    const int height = getMenuItemHeight();
    prepareMenuRow(g, row);
    // The icon is centred in x 30 to 70 and only ever shrunk, never enlarged. Text starts at 100.
    // Both use the standard item height, not the row's own.
    TouchDrawing::drawTintedImage(
        g, row.icon, {30, 0, 40, height},
        juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
    g.drawText(row.text, 100, 0, row.getWidth() - 100, height, juce::Justification::centredLeft, false);
}

void TouchLookAndFeel::drawMultiLineText(juce::Graphics& g, TouchMenuRow& row) {
    prepareMenuRow(g, row);
    const auto lines = juce::StringArray::fromLines(row.text);
    for (int i = 0; i < lines.size(); ++i) {
        // Spreads the lines evenly about the row's centre, 31 percent of its height apart. Three
        // lines shift by -0.31, 0 and 0.31 of the height, two by -0.155 and 0.155, and a single
        // line stays centred.
        const float shift = float(2 * i - (lines.size() - 1)) * 0.155f * float(row.getHeight());
        g.drawText(lines[i], row.getLocalBounds().translated(0, int(shift)), juce::Justification::centred);
    }
}

}  // namespace Zel
