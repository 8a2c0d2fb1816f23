/*
 * Sets up a knob that is painted as a ring, with its value in the lowest 17 percent of its height
 * and a larger overlay to open.
 */
#include "ui/touch/sliders/TouchKnobWithoutHeader.h"

#include "ui/touch/painters/KnobPainters.h"
#include "ui/touch/values/SliderLaws.h"

namespace Zel {

TouchKnobWithoutHeader::TouchKnobWithoutHeader(OverlaySupport& host, const TouchSliderSettings& settings,
                                               const juce::String& title, Overlay overlay)
    : TouchSliderWithOverlay(
          host, settings,
          overlay ? std::move(overlay) : std::make_unique<TouchKnobWithHeaderOverlay>(settings, title)) {
    setPainter(std::make_unique<TouchKnobRingValuePainter>(knobArcDegrees, isBipolar()));
}

void TouchKnobWithoutHeader::resized() {
    valueLabel.setBoundsRelative(0.0f, 0.83f, 1.0f, 0.17f);
    // A label 10 pixels high gets a font of 20; from 17 pixels on, the cap of 33.46 holds.
    setValueFontHeight(std::min(2.0f * float(valueLabel.getHeight()), 33.46f));
}

}  // namespace Zel
