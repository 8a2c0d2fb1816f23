/*
 * Configures labels and paints label text directly into a Graphics context. The style methods
 * store font, colour and justification in a label through styleLabel; drawNumericEditorLabels
 * later reads such settings back from a name label and a value label and draws them itself. It
 * first splits the editor into two boxes according to the layout, then hands them to the painter
 * for the chosen style. The combo box methods draw from plain strings and colours, and the Tile
 * style reuses drawComboBoxFace.
 */
#include "ui/touch/look/Drawing.h"
#include "ui/touch/look/TouchLookAndFeel.h"

namespace Zel {

namespace {

constexpr float tileFontHeight = fontHeightForCapHeight(18.0f);

// Border, background and minimum scale are left untouched, so a label that is styled again keeps
// those set by an earlier style.
void styleLabel(juce::Label& label, juce::Colour colour, int fontStyle, float fontHeight,
                juce::Justification justification) {
    label.setColour(juce::Label::textColourId, colour);
    label.setFont(titilliumWebFont(fontStyle, fontHeight));
    label.setJustificationType(justification);
}

// findColour returns the label's own colour if one was set and otherwise falls back to its look
// and feel.
juce::Colour textColourOf(const juce::Label& label) {
    return label.findColour(juce::Label::textColourId);
}

// Takes the label's font, colour, text and justification, but not its border or minimum horizontal
// scale. Text too long for the box ends in an ellipsis.
void drawLabelText(juce::Graphics& g, const juce::Label& label, juce::Rectangle<int> box) {
    g.setFont(label.getFont());
    g.setColour(textColourOf(label));
    g.drawText(label.getText(), box, label.getJustificationType(), true);
}

// Both boxes are measured from the editor's top-left corner.
struct NumericEditorBoxes {
    juce::Rectangle<int> name, value;
};

// Each proportion serves as a share of the height when the labels are stacked and of the width
// when they are side by side. The examples below use a 200 by 100 editor with proportions 0.25 and
// 0.75.
NumericEditorBoxes layOutNumericEditor(int width, int height, float nameProportion, float valueProportion,
                                       NumericEditorLayout layout) {
    const int nameHeight = int(height * nameProportion), valueHeight = int(height * valueProportion);
    const int nameWidth = int(width * nameProportion), valueWidth = int(width * valueProportion);
    switch (layout) {
        case NumericEditorLayout::NameAbove:
            // The value is anchored to the bottom edge, so any space left over falls between the
            // two: name at y 0 to 25, value at 25 to 100.
            return {{width, nameHeight}, {0, height - valueHeight, width, valueHeight}};
        case NumericEditorLayout::NameBelow:
            // The name sits one pixel clear of the bottom edge, here at y 74 to 99, and the value
            // starts at the top.
            return {{0, height - nameHeight - 1, width, nameHeight}, {width, valueHeight}};
        case NumericEditorLayout::NameLeft:
            // The value starts where the name ends: x 50, 150 wide.
            return {{nameWidth, height}, {nameWidth, 0, valueWidth, height}};
        default:
            // With no name to show, its box stays empty and the value gets the whole editor.
            return {{}, {width, height}};
    }
}

// The whole part is large, and the two decimals are smaller and in the name's colour.
void drawSplitNumber(juce::Graphics& g, const juce::Label& name, const juce::Label& value,
                     juce::Rectangle<int> box) {
    const juce::String text = value.getText();
    // The point itself isn't drawn. "12.345" gives "12" on the left and "34" on the right; further
    // decimals are dropped, not rounded.
    const int point = text.indexOfChar('.');
    const int half = box.getWidth() / 2;
    TouchDrawing::setText(g, FontStyle::Regular, fontHeightForCapHeight(40.0f), textColourOf(value));
    // The whole part ends at the middle of the box, while the decimals are centred in the right
    // half and rest on its bottom edge.
    g.drawText(text.substring(0, point), box.withWidth(half), juce::Justification::centredRight, true);
    TouchDrawing::setText(g, FontStyle::Regular, fontHeightForCapHeight(32.0f), textColourOf(name));
    g.drawText(text.substring(point + 1, point + 3), box.withX(half).withWidth(half),
               juce::Justification::centredBottom, true);
}

}  // namespace

void TouchLookAndFeel::styleSmallGreyLabel(juce::Label& label, juce::Justification justification) {
    styleLabel(label, TouchPalette::grey42, FontStyle::Regular, 31.94f, justification);
}

void TouchLookAndFeel::styleBlueGreyLabel(juce::Label& label, juce::Justification justification) {
    styleLabel(label, TouchPalette::blueGrey, FontStyle::Regular, 41.07f, justification);
}

void TouchLookAndFeel::styleLargeBlueGreyLabel(juce::Label& label, juce::Justification justification) {
    styleLabel(label, TouchPalette::blueGrey, FontStyle::SemiBold, 56.0f, justification);
}

void TouchLookAndFeel::styleFittedBlueGreyLabel(juce::Label& label, juce::Justification justification) {
    styleLabel(label, TouchPalette::blueGrey, FontStyle::Regular, 40.0f, justification);
    // A scale of 1 forbids squeezing the glyphs horizontally to make long text fit; the 0.9 and
    // 0.8 used below allow a little.
    label.setMinimumHorizontalScale(1.0f);
}

void TouchLookAndFeel::styleThinWhiteLabel(juce::Label& label) {
    styleLabel(label, TouchPalette::white, FontStyle::Thin, 42.588085f, juce::Justification::centred);
    label.setColour(juce::Label::backgroundColourId, TouchPalette::transparent);
    label.setMinimumHorizontalScale(0.9f);
}

void TouchLookAndFeel::styleSemiBoldBlueGreyLabel(juce::Label& label) {
    styleLabel(label, TouchPalette::blueGrey, FontStyle::SemiBold, 30.42f, juce::Justification::centredLeft);
    label.setMinimumHorizontalScale(0.8f);
}

void TouchLookAndFeel::styleCaptionLabel(juce::Label& label) {
    styleLabel(label, TouchPalette::grey42, FontStyle::Regular, 24.336f, juce::Justification::bottomLeft);
    // The 8 is the bottom border, which lifts the bottom-aligned caption off the label's lower
    // edge.
    label.setBorderSize({0, 0, 8, 0});
}

void TouchLookAndFeel::styleBigValueLabel(juce::Label& label) {
    styleLabel(label, TouchPalette::red, FontStyle::Thin, 258.57f, juce::Justification::centred);
    label.setColour(juce::Label::backgroundColourId, TouchPalette::transparent);
}

// Only the size of area matters; drawing starts at the context's origin. The background is used by
// Plain and Tile, and SplitAtPoint takes only the colour from the name label.
void TouchLookAndFeel::drawNumericEditorLabels(juce::Graphics& g, Rect area, const juce::Label& name,
                                               const juce::Label& value, float nameProportion,
                                               float valueProportion, const juce::String& unit,
                                               NumericEditorLayout layout, NumericEditorStyle style,
                                               juce::Colour background) {
    const auto boxes =
        layOutNumericEditor(area.getWidth(), area.getHeight(), nameProportion, valueProportion, layout);
    const bool hasName = layout != NumericEditorLayout::ValueOnly;
    switch (style) {
        case NumericEditorStyle::Plain: {
            g.fillAll(background);
            // A right-aligned name ends where the number does, before the unit.
            const bool endsAtNumber = name.getJustificationType() == juce::Justification::right;
            // The unit is measured in the value's font but not drawn here. With a 200-pixel value
            // box and a 30-pixel unit, the name's box is 170 wide. Only plain right justification
            // counts; centredRight is a different value and gets no allowance.
            const int unitWidth = endsAtNumber ? measureText(value.getFont(), unit) : 0;
            if (hasName) drawLabelText(g, name, boxes.name.withWidth(boxes.value.getWidth() - unitWidth));
            drawLabelText(g, value, boxes.value.withHeight(boxes.value.getHeight() + 1));
            break;
        }
        case NumericEditorStyle::SplitAtPoint:
            drawSplitNumber(g, name, value, boxes.value);
            break;
        case NumericEditorStyle::Tile:
            // Tile ignores the labels' fonts and justification and takes only their text and
            // colours.
            drawComboBoxFace(g, background, hasName ? name.getText() : "", boxes.name, textColourOf(name),
                             value.getText(), boxes.value, textColourOf(value));
            break;
    }
}

void TouchLookAndFeel::drawComboBoxFace(juce::Graphics& g, juce::Colour face, const juce::String& firstText,
                                        Rect firstBox, juce::Colour firstColour,
                                        const juce::String& secondText, Rect secondBox,
                                        juce::Colour secondColour) {
    TouchDrawing::fillRounded(g, g.getClipBounds().toFloat(), face);
    TouchDrawing::setText(g, FontStyle::Regular, tileFontHeight, firstColour);
    g.drawText(firstText, firstBox, juce::Justification::centred, true);
    // The font set for the first text still applies, so only the colour changes.
    g.setColour(secondColour);
    g.drawText(secondText, secondBox, juce::Justification::centred, true);
}

void TouchLookAndFeel::drawComboBoxValueText(juce::Graphics& g, int width, int height, bool compact,
                                             int leftOffset, const juce::String& text, juce::Colour colour,
                                             const juce::Font& font, juce::Justification justification) {
    // The largest int, written out as text, marks a missing number and is shown as a dash.
    const bool hasNoNumber = text == juce::String(std::numeric_limits<int>::max());
    // Compact text keeps to the lower 69.5 percent: a height of 100 gives a band of 69, and with
    // the 2-pixel margins the text box runs from y 33 to 98.
    const int band = compact ? height * 695 / 1000 : height;
    g.setFont(font);
    g.setColour(colour);
    g.drawText(hasNoNumber ? "-" : text, leftOffset, height - band + 2, width / 2, band - 4, justification,
               true);
}

}  // namespace Zel
