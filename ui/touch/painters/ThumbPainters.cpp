#include "ui/touch/painters/ThumbPainters.h"

#include "ui/touch/look/Drawing.h"
#include "ui/touch/look/TouchLookAndFeel.h"

namespace Zel {

void TouchSliderThumbOnlyPainter::paint(juce::Graphics& g, juce::Rectangle<int> area, double proportion) {
    TouchLookAndFeel::getInstance()->drawSliderThumb(g, area, thumb, vertical, proportion,
                                                     TouchDrawing::unscaled);
}

void TouchSliderTrackAndThumbPainter::paint(juce::Graphics& g, juce::Rectangle<int> area, double proportion) {
    TouchLookAndFeel::getInstance()->drawTrackAndThumb(g, area, thumb, vertical, proportion);
}

int TouchSliderTrackAndThumbPainter::adjustDragLength(int pixels) const {
    return pixels - (vertical ? thumb.getHeight() : thumb.getWidth());
}

void TouchSliderRevealAndThumbPainter::paint(juce::Graphics& g, juce::Rectangle<int> area,
                                             double proportion) {
    TouchLookAndFeel::getInstance()->drawRevealedImage(g, area, thumb, revealed, vertical, type, proportion,
                                                       TouchDrawing::unscaled);
    TouchSliderThumbOnlyPainter::paint(g, area, proportion);
}

}  // namespace Zel
