#include "ui/touch/scrolling/TouchScrollBar.h"

#include "ui/touch/values/TouchPalette.h"

namespace Zel {

TouchScrollBar::TouchScrollBar(juce::ScrollBar& bar) : mirrored(bar) {
    barListener.changed.connect(this, &TouchScrollBar::scrollBarChanged);
    showingListener.showing.connect(
        this, [this](bool showing) { barListener.watch(showing ? &mirrored : nullptr); });
    fader.opacity.connect(this, [this] { repaint(); });
}

void TouchScrollBar::setColours(juce::Colour background, juce::Colour thumb) {
    backgroundColour = background;
    thumbColour = thumb;
    repaint();
}

void TouchScrollBar::scrollBarChanged() {
    fader.show();
    repaint();
}

juce::Rectangle<float> TouchScrollBar::getThumbBounds() const {
    const juce::Range<double> total = mirrored.getRangeLimit(), visible = mirrored.getCurrentRange();
    if (getWidth() == 0 || getHeight() < 4 || visible.isEmpty() || visible.getLength() >= total.getLength())
        return {};

    const double track = getHeight() - 3, minimum = std::min(getHeight(), 16);
    double top = track * (visible.getStart() - total.getStart()) / total.getLength() + 1.0;
    double length = track * visible.getLength() / total.getLength();
    if (length < minimum) {
        top *= (track - minimum) / (track - length);
        length = minimum;
    }
    return {2.0f, float(top), float(getWidth() - 3), float(length)};
}

void TouchScrollBar::paint(juce::Graphics& g) {
    g.fillAll(backgroundColour);
    const auto thumb = getThumbBounds();
    if (thumb.isEmpty()) return;
    g.setColour(backgroundColour.overlaidWith(thumbColour.withAlpha(0.3f + 0.7f * fader.opacity.get())));
    g.fillRoundedRectangle(thumb, 2.0f);
}

TouchJuceScrollBar::TouchJuceScrollBar(bool isVertical) : ScrollBar(isVertical) {
    display.setColours(TouchPalette::grey09, TouchPalette::grey18);
    addAndMakeVisible(display);
    setAutoHide(true);
}

// The base's layout is left out: it would put arrow buttons over the display.
void TouchJuceScrollBar::resized() {
    display.setBounds(getLocalBounds());
}

}  // namespace Zel
