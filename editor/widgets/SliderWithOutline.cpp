/*
 * Draws a slider's bar and outline beside its text box, and turns an Alt-click into a reset. Text
 * conversion goes through the formatter if one is set, otherwise through the base class. The three
 * mouse handlers share isResetClick, which mouseDown sets anew for each press.
 */
#include "editor/widgets/SliderWithOutline.h"

#include "editor/style/Palette.h"

namespace Zel {

SliderWithOutline::SliderWithOutline(SliderStyle style, TextEntryBoxPosition textBoxPosition)
    : Slider(style, textBoxPosition) {
    setColour(backgroundColourId, juce::Colours::transparentBlack);
    setColour(trackColourId, paletteColour(109));
    setColour(thumbColourId, paletteColour(109).brighter(0.4f));
}

void SliderWithOutline::setFormatter(std::unique_ptr<Formatter> newFormatter) {
    formatter = std::move(newFormatter);
    // The text on show was made by the previous formatter.
    updateText();
}

juce::String SliderWithOutline::getTextFromValue(double value) {
    return formatter ? formatter->getTextFromValue(value) : Slider::getTextFromValue(value);
}

double SliderWithOutline::getValueFromText(const juce::String& text) {
    return formatter ? formatter->getValueFromText(text) : Slider::getValueFromText(text);
}

void SliderWithOutline::paint(juce::Graphics& g) {
    const int width = getWidth() - (getTextBoxPosition() == NoTextBox ? 0 : getTextBoxWidth());
    if (isEnabled()) {
        // The outline takes a pixel on each side: with 102 pixels beside the text box, a value
        // halfway along gives 50. A disabled slider shows its outline only.
        const float position = float(valueToProportionOfLength(getValue()) * (width - 2));
        getLookAndFeel().drawLinearSlider(g, 1, 1, width - 2, getHeight() - 2, position, 0.0f, 0.0f,
                                          getSliderStyle(), *this);
    }
    g.setColour(paletteColour(87));
    g.drawRect(0, 0, std::max(0, width), getHeight());
}

void SliderWithOutline::mouseDown(const juce::MouseEvent& event) {
    // Kept for the whole press, so letting go of Alt midway changes nothing. The base class saw no
    // mouseDown for a reset, so it mustn't get the drag or release either.
    isResetClick = event.mods.isAltDown();
    if (isResetClick)
        setValue(getDoubleClickReturnValue(), juce::sendNotificationAsync);
    else
        Slider::mouseDown(event);
}

void SliderWithOutline::mouseDrag(const juce::MouseEvent& event) {
    if (!isResetClick) Slider::mouseDrag(event);
}

void SliderWithOutline::mouseUp(const juce::MouseEvent& event) {
    if (!isResetClick) Slider::mouseUp(event);
}

}  // namespace Zel
