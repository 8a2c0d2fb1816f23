#include "ui/touch/painters/TouchSliderBarPainter.h"

#include "ui/touch/look/TouchLookAndFeel.h"

namespace Zel {

void TouchSliderBarPainter::paint(juce::Graphics& g, juce::Rectangle<int> area, double proportion) {
    const int margin =
        int(float(vertical ? area.getHeight() : area.getWidth()) * (1.0f - barFraction) * 0.5f);
    TouchLookAndFeel::getInstance()->drawBar(g, vertical ? area.reduced(0, margin) : area.reduced(margin, 0),
                                             proportion, vertical, bipolar, colours.background,
                                             colours.outline, colours.value);
}

}  // namespace Zel
