/*
 * Paints in layers: the base class draws the image, then the label goes into a strip 13 pixels
 * high, then the button text. The setters only store a value and ask for a repaint, so their order
 * doesn't matter; paintButton reads what they left.
 */
#include "editor/widgets/ImageTextButton.h"

#include "editor/style/FittedText.h"
#include "editor/style/Fonts.h"

namespace Zel {

ImageTextButton::ImageTextButton(const juce::String& text, const juce::Image& pressedImage,
                                 const juce::Image& normalImage, const juce::String& labelText)
    : labelText(labelText), font(robotoFont(FontStyle::Bold, 12.5f)) {
    if (pressedImage.isValid()) {
        // A pressed image alone sets the size but no images. Without one, a normal image is
        // ignored too.
        if (normalImage.isValid())
            setImages(true, false, false, normalImage, 1.0f, {}, normalImage, 1.0f, {}, pressedImage, 1.0f,
                      {});
        // Must follow setImages, which has just sized the button to the normal image.
        setSize(pressedImage.getWidth(), pressedImage.getHeight());
    }
    setButtonText(text);
    setWantsKeyboardFocus(false);  // the keyboard is the host's
}

void ImageTextButton::setTextColours(juce::Colour on, juce::Colour off) {
    onColour = on;
    offColour = off;
    repaint();
}

void ImageTextButton::setJustification(juce::Justification newJustification) {
    justification = newJustification;
    repaint();
}

void ImageTextButton::setFont(const juce::Font& newFont) {
    font = newFont;
    repaint();
}

void ImageTextButton::paintButton(juce::Graphics& g, bool highlighted, bool down) {
    constexpr int labelHeight = 13;
    ImageButton::paintButton(g, highlighted, down);

    g.setColour((getToggleState() || down ? onColour : offColour).withAlpha(isEnabled() ? 1.0f : 0.5f));
    g.setFont(font);
    g.drawText(labelText, 0, 0, getWidth(), labelHeight, juce::Justification::centred, false);

    if (getButtonText().isEmpty()) return;
    // In a button 40 wide, x runs from 2 to 38 and y from 13 to 25. Without a label, the text gets
    // the whole button.
    const juce::Rectangle<int> belowLabel(2, labelHeight, getWidth() - 3, labelHeight);
    drawFittedLabelText(g, getButtonText(), labelText.isEmpty() ? getLocalBounds() : belowLabel,
                        justification);
}

}  // namespace Zel
