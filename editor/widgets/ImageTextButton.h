#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Zel {

// An image button that also draws its text, and a label in a strip along its top.
class ImageTextButton : public juce::ImageButton {
public:
    ImageTextButton() : ImageTextButton({}, {}, {}, {}) {}
    // With a pressed image, the button takes that image's size.
    ImageTextButton(const juce::String& text, const juce::Image& pressedImage, const juce::Image& normalImage,
                    const juce::String& labelText);

    // The first is used while the button is toggled on or pressed. Their alpha is ignored. Nothing here calls
    // it.
    void setTextColours(juce::Colour on, juce::Colour off);
    void setJustification(juce::Justification newJustification);
    void setFont(const juce::Font& newFont);

protected:
    void paintButton(juce::Graphics& g, bool highlighted, bool down) override;

private:
    const juce::String labelText;
    juce::Colour onColour, offColour;
    juce::Justification justification = juce::Justification::centred;
    juce::Font font;
};

}  // namespace Zel
