#pragma once

#include "ui/touch/overlays/ComponentShowingListener.h"
#include "ui/touch/scrolling/JuceScrollBarListener.h"
#include "ui/touch/scrolling/TouchScrollBarFader.h"

namespace Zel {

// Shows the position of a vertical scroll bar with a thumb that lights up while it moves. It can't be
// dragged.
class TouchScrollBar final : public juce::Component, public TypedSignalListener<void> {
public:
    explicit TouchScrollBar(juce::ScrollBar& mirrored);  // the bar outlives it

    void setColours(juce::Colour background, juce::Colour thumb);
    juce::Rectangle<float> getThumbBounds() const;  // empty when all the content is visible

    void paint(juce::Graphics& g) override;

    TouchScrollBarFader fader;

private:
    void scrollBarChanged();

    juce::ScrollBar& mirrored;
    JuceScrollBarListener barListener;
    ComponentShowingListener showingListener{this};
    juce::Colour backgroundColour = juce::Colours::black, thumbColour = juce::Colours::grey;
};

// JUCE's scroll bar, covered by a TouchScrollBar.
class TouchJuceScrollBar final : public juce::ScrollBar {
public:
    explicit TouchJuceScrollBar(bool isVertical);

    void resized() override;

    TouchScrollBar display{*this};
};

}  // namespace Zel
