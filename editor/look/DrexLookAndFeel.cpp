/*
 * Paints the everyday controls: scrollbars, text buttons, labels, linear sliders and the level
 * meter. JUCE calls these methods while a component paints itself, so they read its state, draw,
 * and keep nothing between calls. Colours come either from ids looked up with findColour, which a
 * component can override for itself, or from numbered palette entries. A linear slider is built in
 * three steps, background, filled track and thumb, each drawn over the one before.
 */
#include "editor/look/DrexLookAndFeel.h"

#include "editor/style/FittedText.h"
#include "editor/style/Fonts.h"
#include "editor/style/Palette.h"
#include "editor/style/ResourceIO.h"
#include "editor/widgets/NumberBoxLabel.h"

namespace Zel {
namespace {

juce::Colour buttonTextColour(const juce::Button& button) {
    return button.findColour(button.getToggleState() ? juce::TextButton::textColourOnId
                                                     : juce::TextButton::textColourOffId);
}

// A border of 1, 5, 1, 5 is what juce::Label starts with, so it counts as not chosen and gives way
// to 2 pixels at the left and right. A label of 100 by 20 then has 96 by 20 for its text, while
// one with a border of 0, 8, 0, 8 has 84 by 20.
juce::Rectangle<int> labelTextArea(const juce::Label& label) {
    const juce::BorderSize<int> defaultBorder(1, 5, 1, 5);
    if (label.getBorderSize() == defaultBorder) return label.getLocalBounds().reduced(2, 0);
    return label.getBorderSize().subtractedFrom(label.getLocalBounds());
}

}  // namespace

DrexLookAndFeel::DrexLookAndFeel() {
    // JUCE makes the menu window see-through when this colour isn't opaque, which the rounded
    // corners of drawPopupMenuBackground need.
    setColour(juce::PopupMenu::backgroundColourId, juce::Colours::transparentBlack);
    setColour(juce::FileChooserDialogBox::titleTextColourId, juce::Colours::white);
}

juce::Image DrexLookAndFeel::loadImage(const juce::String& name) {
    try {
        return ResourceIO::getInstance().getResourceImage("graphics/" + name + ".png");
    } catch (const ResourceMissing&) {
        return {};
    }
}

void DrexLookAndFeel::drawScrollbar(juce::Graphics& g, juce::ScrollBar&, int x, int y, int width, int height,
                                    bool isVertical, int thumbStart, int thumbSize, bool, bool) {
    // thumbStart and thumbSize run along the bar, so they swap axes with its direction. A vertical
    // bar 12 wide with a thumb of 50 shows a shape of 8 by 42.
    const auto thumb = isVertical ? juce::Rectangle(x, thumbStart, width, thumbSize).reduced(2, 4)
                                  : juce::Rectangle(thumbStart, y, thumbSize, height).reduced(4, 2);
    g.setColour(paletteColour(16));
    g.fillRoundedRectangle(thumb.toFloat(), 2.0f);
}

void DrexLookAndFeel::drawButtonBackground(juce::Graphics& g, juce::Button& button, const juce::Colour&,
                                           bool isHovered, bool isDown) {
    const juce::Colour colour = buttonTextColour(button).withAlpha(enabledAlpha(button));
    const auto bounds = button.getLocalBounds().toFloat();
    g.setColour(colour);
    if (isDown || button.getToggleState()) {
        g.fillRoundedRectangle(bounds, 3.0f);
        return;
    }
    // The stroke is centred on its path, so half its width of 1.5 is taken off the bounds to keep
    // the whole line inside.
    g.drawRoundedRectangle(bounds.reduced(0.75f), 3.0f, 1.5f);
    if (isHovered) {
        g.setColour(colour.withAlpha(0.1f));
        g.fillRoundedRectangle(bounds, 3.0f);
    }
}

void DrexLookAndFeel::drawButtonText(juce::Graphics& g, juce::TextButton& button, bool isHovered, bool) {
    g.setColour(
        (isHovered ? juce::Colours::darkgrey : buttonTextColour(button)).withAlpha(enabledAlpha(button)));
    g.setFont(getTextButtonFont(button, button.getHeight()));
    g.drawFittedText(button.getButtonText(), button.getLocalBounds(), juce::Justification::centred, 2);
}

void DrexLookAndFeel::drawLabel(juce::Graphics& g, juce::Label& label) {
    const auto bounds = label.getLocalBounds().toFloat();
    const juce::Colour outline = label.findColour(juce::Label::outlineColourId);
    // The cast gives null for a plain label. The number box goes under the label's own background
    // and shows through where that is transparent.
    if (const auto* number = dynamic_cast<NumberBoxLabel*>(&label); number && number->hasNumberBox()) {
        g.setColour(paletteColour(2));
        g.drawRoundedRectangle(bounds, 2.0f, 0.8f);
        g.setColour(paletteColour(5));
        g.fillRoundedRectangle(bounds, 2.0f);
    }
    g.setColour(label.findColour(juce::Label::backgroundColourId));
    g.fillRoundedRectangle(bounds, 2.0f);
    g.setColour(outline);
    g.drawRoundedRectangle(bounds.reduced(0.5f), 2.0f, 1.0f);

    // During editing the text editor inside the label shows the text, and drawing it here too
    // would double it.
    if (label.isBeingEdited()) {
        g.setColour(outline.withMultipliedAlpha(enabledAlpha(label)));
        g.drawRect(bounds);
    } else {
        g.setFont(label.getFont());
        g.setColour(label.findColour(juce::Label::textColourId).withMultipliedAlpha(enabledAlpha(label)));
        drawFittedLabelText(g, label.getText(), labelTextArea(label), label.getJustificationType());
    }
}

void DrexLookAndFeel::drawLinearSlider(juce::Graphics& g, int x, int y, int width, int height, float position,
                                       float minPosition, float maxPosition, juce::Slider::SliderStyle style,
                                       juce::Slider& slider) {
    drawLinearSliderBackground(g, x, y, width, height, position, minPosition, maxPosition, style, slider);
    const auto track = juce::Rectangle(x, y, width, height).toFloat();
    g.setColour(slider.findColour(juce::Slider::trackColourId));
    // position is a pixel coordinate, not a value. A vertical track from 0 to 100 with position 30
    // is filled from 31 to 99, since withTop keeps the bottom edge and reduced takes a pixel off
    // each side.
    g.fillRect((slider.isVertical() ? track.withTop(position) : track.withRight(position)).reduced(1.0f));
    drawLinearSliderThumb(g, x, y, width, height, position, minPosition, maxPosition, style, slider);
}

void DrexLookAndFeel::drawLinearSliderBackground(juce::Graphics& g, int x, int y, int width, int height,
                                                 float, float, float, juce::Slider::SliderStyle,
                                                 juce::Slider& slider) {
    g.setColour(slider.findColour(juce::Slider::backgroundColourId));
    g.fillRect(x, y, width, height);
}

void DrexLookAndFeel::drawLinearSliderThumb(juce::Graphics& g, int x, int y, int width, int height,
                                            float position, float, float, juce::Slider::SliderStyle,
                                            juce::Slider& slider) {
    g.setColour(slider.findColour(juce::Slider::thumbColourId));
    // The line lies one pixel before position. On a horizontal slider at 60 the fill ends at 59
    // and the line takes the column from 59 to 60, right beside it.
    if (slider.isVertical())
        g.drawHorizontalLine(int(position) - 1, 2.0f, float(x + width));
    else
        g.drawVerticalLine(int(position) - 1, 2.0f, float(y + height));
}

juce::Label* DrexLookAndFeel::createSliderTextBox(juce::Slider&) {
    // The slider takes ownership of the label.
    auto* const label = new juce::Label("sliderLabel");
    label->setFont(robotoFont(FontStyle::SemiBold, 10.0f * robotoHeightPerPoint));
    label->setJustificationType(juce::Justification::centredRight);
    label->setColour(juce::Label::backgroundColourId, juce::Colours::transparentBlack);
    label->setColour(juce::Label::backgroundWhenEditingColourId, juce::Colours::transparentBlack);
    label->setColour(juce::Label::textColourId, juce::Colours::white);
    label->setColour(juce::Label::textWhenEditingColourId, juce::Colours::white);
    return label;
}

juce::Font DrexLookAndFeel::getSliderPopupFont(juce::Slider&) {
    return getDefaultFont(13.5f);
}

void DrexLookAndFeel::drawLevelMeter(juce::Graphics& g, int width, int height, float level) {
    constexpr int segments = 14;
    g.setColour(juce::Colours::black.withAlpha(0.2f));
    g.fillRoundedRectangle(1.0f, 1.0f, float(width - 2), float(height - 2), 3.0f);

    // A level of 0.5 lights 7 segments, and the red last one needs about 0.965. Levels above 1
    // light the full row and negative ones nothing, because the loop merely compares the index.
    const int litSegments = juce::roundToInt(level * segments);
    // At a width of 146 the pitch is 10: the first bar starts at 4 and is 8 wide.
    const float pitch = float(width - 6) / segments;
    for (int i = 0; i < segments; ++i) {
        const juce::Colour lit = i == segments - 1 ? juce::Colours::red : juce::Colour(50, 255, 0);
        g.setColour(i < litSegments ? lit : juce::Colours::darkgrey);
        g.fillRect((float(i) + 0.1f) * pitch + 3.0f, 3.0f, pitch * 0.8f, float(height - 6));
    }
}

}  // namespace Zel
