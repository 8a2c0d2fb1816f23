/*
 * Arranges and paints the combo box according to its style, its options and whether a number is
 * being typed. setStyle chooses which children show, then updateLayout places them and repaints.
 * The number has no label: paint draws it, and getNumberWidth keeps space for it to the left of
 * the value. In the TwoColumns style both labels are hidden, but they still hold the texts, bounds
 * and colours that paint hands to the look and feel.
 */
#include "ui/touch/look/Drawing.h"
#include "ui/touch/look/TouchLookAndFeel.h"
#include "ui/touch/menus/TouchComboBox.h"

namespace Zel {

namespace {

using ComboStyle = TouchComboBoxBase::Style;

bool hasHeader(ComboStyle style) {
    // Depends on the order of the enum, as setStyle does: a style with a header must stand no
    // later than TwoColumns.
    return style <= ComboStyle::TwoColumns;
}

bool hasArrow(ComboStyle style) {
    using enum TouchComboBoxBase::Style;
    return style == HeaderUnderlinedWithArrow || style == HeaderWithArrow || style == UnderlinedWithArrow ||
           style == WithArrow;
}

bool isUnderlined(ComboStyle style) {
    using enum TouchComboBoxBase::Style;
    return style == HeaderUnderlined || style == HeaderUnderlinedWithArrow || style == Underlined ||
           style == UnderlinedWithArrow;
}

}  // namespace

void TouchComboBoxBase::setUpLabels() {
    valueLabel.setJustificationType(options.valueJustification);
    valueLabel.setFont(
        TouchLookAndFeel::getFor(*this)->getComboBoxFont().withHeight(options.valueTextHeight));
    // This reaches valueLabel through colourChanged and updateValueColour.
    setTextColour(TouchPalette::white);

    if (options.showHeader) headerLabel.setText(options.headerText, juce::dontSendNotification);
    if (hasHeader(style)) {
        headerLabel.setColour(juce::Label::textColourId, TouchPalette::grey42);
        headerLabel.setJustificationType(options.headerJustification);
        headerLabel.setFont(
            titilliumWebFont(FontStyle::SemiBold, fontHeightForCapHeight(options.headerTextHeight)));
    }
    for (juce::Label* label : {&valueLabel, &headerLabel}) {
        label->setColour(juce::Label::backgroundColourId, TouchPalette::transparent);
        // Children are added hidden, and setStyle below shows the ones that the style needs.
        addChildComponent(label);
    }
    addChildComponent(arrow);
    setStyle(style);
}

void TouchComboBoxBase::setStyle(Style newStyle) {
    style = newStyle;
    valueLabel.setVisible(style != Style::TwoColumns);
    headerLabel.setVisible(style < Style::TwoColumns);
    // The arrow's visibility must be settled before updateLayout, since getValueTextWidth depends
    // on it.
    arrow.setVisible(hasArrow(style));
    updateLayout();
}

void TouchComboBoxBase::updateValueColour() {
    const juce::Colour colour = findColour(juce::ComboBox::textColourId);
    valueLabel.setColour(juce::Label::textColourId, showsDisabledItem ? colour.darker(0.5f) : colour);
}

void TouchComboBoxBase::updateLayout() {
    // The qualified call runs just this class's layout, not an override in a subclass.
    TouchComboBoxBase::resized();
    repaint();
}

// For a 200 by 100 box with header and arrow, the header takes the top 40 pixels. The arrow's side
// is 28, placed at x = 200 - 42 = 158 and y = 50. The value height is 69, so its label starts at y
// = 33 and is 65 high. The arrow has to be placed before the value label, whose width is derived
// from the arrow's position.
void TouchComboBoxBase::resized() {
    const int w = getWidth(), h = getHeight();
    if (style == Style::TwoColumns) {
        headerLabel.setBounds(0, 0, w / 2, h);
        return valueLabel.setBounds(w / 2, 0, w / 2, h);
    }
    if (hasHeader(style)) headerLabel.setBounds(0, 0, w, int(h * 0.4));
    const int side = int(h * (hasHeader(options.style) ? 0.286 : 0.5));
    arrow.setBounds(w - side * 3 / 2, hasHeader(style) ? h * 509 / 1000 : (h - side) / 2, side, side);
    const int valueHeight = hasHeader(style) ? h * 695 / 1000 : h;
    valueLabel.setBounds(getNumberWidth(), h - valueHeight + 2, getValueTextWidth(), valueHeight - 4);
}

int TouchComboBoxBase::getNumberWidth() const {
    if (!entry.isTyping()) return getNumberBoxWidth();
    // Leaves room for one character more than was typed: "12" reserves three times the width of
    // "1".
    return (entry.getText().length() + 1) * measureText(valueLabel.getFont(), "1");
}

int TouchComboBoxBase::getNumberBoxWidth() const {
    if (!options.showNumber) return 0;
    // Adding 10 reserves at least two digits for ids from 0 up: id 5 is measured as "15", and id
    // 95 as "105".
    const int width = measureText(valueLabel.getFont(), juce::String(menu->selectedId.get() + 10));
    return style == Style::NumberSeparated ? width + 60 : width;
}

int TouchComboBoxBase::getValueTextWidth() const {
    // The value ends a quarter of the arrow's width before the arrow. With the arrow at 158 and 28
    // wide, that is 151, less the number's width.
    return (arrow.isVisible() ? arrow.getX() - arrow.getWidth() / 4 : getWidth()) - getNumberWidth();
}

juce::String TouchComboBoxBase::getNumberText() const {
    return entry.isTyping() ? entry.text.get() : juce::String(getSelectedId());
}

void TouchComboBoxBase::paint(juce::Graphics& g) {
    TouchLookAndFeel& look = *TouchLookAndFeel::getFor(*this);
    if (style == Style::TwoColumns) {
        return look.drawComboBoxFace(
            g, TouchPalette::transparent, headerLabel.getText(), headerLabel.getBounds(),
            headerLabel.findColour(juce::Label::textColourId), valueLabel.getText(), valueLabel.getBounds(),
            valueLabel.findColour(juce::Label::textColourId));
    }
    if (style == Style::HeaderFilled || style == Style::Filled) paintBackground(g);
    paintNumber(g);
    if (isUnderlined(style))
        look.drawUnderline(g, hasFocus(), getLocalBounds().toFloat(), TouchPalette::grey18);
}

void TouchComboBoxBase::paintBackground(juce::Graphics& g) {
    auto area = getLocalBounds().toFloat().reduced(fillInset);
    // Moves only the top edge down to the value label, so the header stays outside the fill.
    if (style == Style::HeaderFilled) area.setTop(float(valueLabel.getY()));
    g.setColour(hasFocus() ? TouchPalette::grey09.overlaidWith(highlightFillColour) : TouchPalette::grey09);
    g.fillRoundedRectangle(area, TouchDrawing::cornerSize);
}

void TouchComboBoxBase::paintNumber(juce::Graphics& g) {
    const juce::Font font =
        titilliumWebFont(FontStyle::SemiBold, fontHeightForCapHeight(options.valueTextHeight));
    // A typed number is shown even if the box normally has none, in red until it is confirmed or
    // dropped.
    if (options.showNumber || entry.isTyping()) {
        TouchLookAndFeel::getFor(*this)->drawComboBoxValueText(
            g, getWidth(), getHeight(), hasHeader(style), getNumberWidth() > 0 ? 1 : 0, getNumberText(),
            entry.isTyping() ? TouchPalette::red : options.numberColour, font, options.valueJustification);
    }
    if (style != Style::NumberSeparated) return;
    g.setColour(TouchPalette::grey18);
    // The divider stands midway between the end of the number and the end of its box: a 40 pixel
    // number in a 120 pixel box puts it at 80.
    g.drawVerticalLine((measureText(font, getNumberText()) + getNumberWidth()) / 2, 0.0f, float(getHeight()));
}

}  // namespace Zel
