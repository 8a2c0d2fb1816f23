#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include "editor/style/Fonts.h"

namespace Zel {

// A small window that shows one line of text beside a point of the screen.
class TooltipComponent : public juce::Component {
public:
    TooltipComponent();

    void setText(const juce::String& newText);
    const juce::String& getText() const { return text; }

    virtual void showAt(juce::Point<int> screenPosition);
    virtual void hide();

    // Where it would appear: on the side of the point that faces the middle of the display.
    juce::Rectangle<int> getBoundsBeside(juce::Point<int> screenPosition, juce::Rectangle<int> display) const;

    void paint(juce::Graphics& g) override;

private:
    int getWidthForText() const { return measureText(font, text) + 8; }

    const juce::Font font = makeFont(13.5f);
    juce::String text;
};

}  // namespace Zel
