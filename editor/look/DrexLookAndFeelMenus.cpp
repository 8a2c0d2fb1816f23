/*
 * Paints pop-up menus and combo boxes. A menu item sets its colour and font once, and the tick,
 * the text and the submenu arrow then draw with whatever is current, so the order of the calls
 * matters. Ticks come from an image and fall back on a path. For combo boxes a dynamic cast looks
 * for ExtendedComboBox, which brings its own style, font, colours and name limits; a plain
 * juce::ComboBox is handled as the standard style.
 */
#include "editor/look/DrexLookAndFeel.h"
#include "editor/style/Fonts.h"
#include "editor/style/Palette.h"
#include "editor/widgets/EditLabel.h"
#include "editor/widgets/ExtendedComboBox.h"

namespace Zel {

// Pop-up menus

juce::Font DrexLookAndFeel::getPopupMenuFont() {
    return robotoFont(FontStyle::Regular, 15.0f);
}

void DrexLookAndFeel::drawPopupMenuBackground(juce::Graphics& g, int width, int height) {
    const auto bounds = juce::Rectangle(width, height).toFloat();
    g.setColour(paletteColour(72));
    g.fillRoundedRectangle(bounds, 3.0f);
    g.setColour(juce::Colours::black);
    // An inset of 0.5 puts this ring on the outermost pixels, and 1.5 puts the next one just
    // inside it.
    g.drawRoundedRectangle(bounds.reduced(0.5f), 3.0f, 1.0f);
    g.setColour(paletteColour(156));
    g.drawRoundedRectangle(bounds.reduced(1.5f), 3.0f, 1.0f);
}

void DrexLookAndFeel::drawPopupMenuItem(juce::Graphics& g, const juce::Rectangle<int>& area, bool isSeparator,
                                        bool isActive, bool isHighlighted, bool isTicked, bool hasSubMenu,
                                        const juce::String& text, const juce::String& shortcut,
                                        const juce::Drawable* icon, const juce::Colour*) {
    if (isSeparator) {
        g.setColour(paletteColour(156));
        g.drawHorizontalLine(area.getCentreY(), float(area.getX() + 2), float(area.getRight() - 2));
        return;
    }
    if (isHighlighted) {
        g.setColour(paletteColour(155));
        g.fillRect(area.reduced(2, 1));
    }
    const juce::Colour colour =
        (isHighlighted ? paletteColour(154) : juce::Colours::white).withAlpha(isActive ? 1.0f : 0.3f);
    const juce::Font font = getPopupMenuFont();
    // An item 25 high gets 25 * 5 / 4 = 31 pixels. The indent applies without an icon or tick too,
    // so the texts line up.
    const int indent = area.getHeight() * 5 / 4;
    g.setColour(colour);
    g.setFont(font);

    // An icon wins: an item that is also ticked shows no tick.
    if (icon)
        icon->drawWithin(g, area.withWidth(indent).reduced(2, 1).toFloat(), juce::RectanglePlacement::centred,
                         colour.getFloatAlpha());
    else if (isTicked)
        drawPopupMenuTick(g, font, area);

    const auto textArea = area.withTrimmedLeft(indent).withTrimmedRight(4);
    g.drawFittedText(text, textArea, juce::Justification::centredLeft, 1);

    if (hasSubMenu) {
        const float size = 0.6f * font.getAscent();
        const juce::Point left(float(area.getRight()) - 0.6f * float(area.getHeight()),
                               area.toFloat().getCentreY());
        fillTriangle(g, left.translated(0.0f, -size / 2), left.translated(0.0f, size / 2),
                     left.translated(0.6f * size, 0.0f));
    }
    if (shortcut.isNotEmpty()) {
        // Comes last because it changes the colour and font that the steps above use.
        g.setColour(colour.darker(0.4f));
        g.setFont(font.withHeight(font.getHeight() * 0.8f));
        g.drawText(shortcut, textArea.withTrimmedRight(4), juce::Justification::centredRight);
    }
}

void DrexLookAndFeel::drawPopupMenuUpDownArrow(juce::Graphics& g, int width, int height, bool isUp) {
    g.setColour(paletteColour(72));
    g.fillRect(juce::Rectangle(width, height).reduced(2));

    const float centre = float(width) / 2, halfWidth = 0.3f * float(height);
    // At a height of 20 an up arrow has its base at 12 and its tip at 6, and a down arrow the
    // reverse.
    const float base = (isUp ? 0.6f : 0.3f) * float(height), tip = (isUp ? 0.3f : 0.6f) * float(height);
    g.setColour(paletteColour(155));
    fillTriangle(g, {centre - halfWidth, base}, {centre + halfWidth, base}, {centre, tip});
}

void DrexLookAndFeel::drawPopupMenuTick(juce::Graphics& g, const juce::Font& font,
                                        juce::Rectangle<int> area) {
    const juce::Image tick = loadImage("shared/combo-check");
    // The final true uses the image as a mask for the current colour, so the tick follows the
    // item's highlight and alpha.
    if (tick.isValid())
        g.drawImageAt(tick, area.getX() + int(font.getAscent()), area.getCentreY() - tick.getHeight() / 2,
                      true);
    else
        fillTickShape(g, area);
}

void DrexLookAndFeel::fillTickShape(juce::Graphics& g, juce::Rectangle<int> area) {
    const auto inner = area.reduced(1);
    // An item 25 high leaves 23 inside, so the width is at most 28 and the tick's box 22 by 17.
    const auto place = inner.withWidth(std::min(inner.getWidth(), inner.getHeight() * 5 / 4)).reduced(3);
    // A height of 8 or less leaves no room, and a path can't be scaled to fit an empty rectangle.
    if (place.isEmpty()) return;
    const juce::Path tick = getTickShape(1.0f);
    g.fillPath(tick, tick.getTransformToScaleToFit(place.toFloat(), true));
}

// Combo boxes

void DrexLookAndFeel::drawComboBox(juce::Graphics& g, int width, int height, bool, int, int, int, int,
                                   juce::ComboBox& box) {
    using Style = ExtendedComboBox::Style;
    const auto* const extended = dynamic_cast<ExtendedComboBox*>(&box);
    const Style style = extended ? extended->getStyle() : Style::standard;

    if (style == Style::outlined) {
        g.setColour(box.findColour(juce::Label::outlineColourId));
        g.drawRect(0, 0, width, height);
    } else if (style == Style::standard || style == Style::simple) {
        g.setColour(box.findColour(juce::ComboBox::backgroundColourId));
        g.fillRoundedRectangle(juce::Rectangle(width, height).toFloat(), 2.0f);
    } else {
        // Other styles draw neither a background nor an arrow.
        return;
    }

    juce::Path arrow;
    arrow.addTriangle(0.0f, 0.0f, 1.0f, 0.0f, 0.5f, 1.0f);
    // A box of 100 by 20 has its arrow at 90, 7, which leaves 3 pixels at the right. Up to a width
    // of 34 it leaves 2.
    const juce::Rectangle place(width - (width > 34 ? 10 : 9), (height - 5) / 2, 7, 5);
    const bool isDimmed = !box.isEnabled() && style != Style::simple;
    // Multiplying keeps a transparent arrow colour transparent, so a box can hide its arrow that
    // way.
    g.setColour(box.findColour(juce::ComboBox::arrowColourId).withMultipliedAlpha(isDimmed ? 0.3f : 1.0f));
    g.fillPath(arrow, arrow.getTransformToScaleToFit(place.toFloat(), true));
}

juce::Font DrexLookAndFeel::getComboBoxFont(juce::ComboBox&) {
    return robotoFont(FontStyle::Regular, 13.0f * robotoHeightPerPoint);
}

juce::Label* DrexLookAndFeel::createComboBoxTextBox(juce::ComboBox& box) {
    const auto* const extended = dynamic_cast<ExtendedComboBox*>(&box);
    // Without an editable name a plain label will do. The box takes ownership of either kind.
    if (!extended || !extended->getEditableName()) return new juce::Label;
    const ExtendedComboBox::NameRestrictions& restrictions = *extended->getEditableName();
    return new EditLabel({}, {}, restrictions.maximumLength, restrictions.allowedCharacters);
}

void DrexLookAndFeel::positionComboBoxText(juce::ComboBox& box, juce::Label& label) {
    auto area = box.getLocalBounds();
    // A box that is narrow or hides its arrow gives the text the full width.
    if (box.getWidth() > 32 &&
        box.findColour(juce::ComboBox::arrowColourId) != juce::Colours::transparentBlack)
        area.removeFromRight(9);

    if (const auto* const extended = dynamic_cast<ExtendedComboBox*>(&box)) {
        label.setColour(juce::Label::textColourId, extended->getTextColour());
        label.setColour(juce::Label::backgroundColourId, box.findColour(juce::ComboBox::backgroundColourId));
        label.setFont(extended->getFont());
        area.reduce(extended->getTextInset(), 0);
    } else {
        label.setFont(getComboBoxFont(box));
    }
    label.setBounds(area);
}

juce::PopupMenu::Options DrexLookAndFeel::getOptionsForComboBoxPopupMenu(juce::ComboBox& box,
                                                                         juce::Label& label) {
    // Keeps JUCE's options, such as the minimum width and the selected item, and changes the item
    // height alone.
    return LookAndFeel_V2::getOptionsForComboBoxPopupMenu(box, label)
        .withStandardItemHeight(comboBoxItemHeight);
}

}  // namespace Zel
