/*
 * Builds two page sliders drawn as horizontal bars and lays out their labels. The shared base
 * passes an overlay on to TouchSliderWithOverlay, making a default one if it gets null, and then
 * installs the bar painter. Each subclass places its labels by fractions of its size in resized,
 * and its getPainterBounds keeps a strip for the bar, which the paint method of TouchSliderBase
 * hands to the painter.
 */
#include "ui/touch/sliders/TouchHorizontalBarSliders.h"

#include "ui/touch/look/Drawing.h"
#include "ui/touch/painters/TouchSliderBarPainter.h"

namespace Zel {

TouchHorizontalBarSliderBase::TouchHorizontalBarSliderBase(OverlaySupport& host,
                                                           const TouchSliderSettings& settings,
                                                           const juce::String& title, Overlay overlay,
                                                           ColourBarColours colours)
    : TouchSliderWithOverlay(
          host, settings,
          overlay ? std::move(overlay) : std::make_unique<TouchHorizontalBarSliderOverlay>(settings, title)) {
    // The painter gets the polarity as a plain bool, so a bar whose polarity changes later needs a
    // new painter.
    setPainter(std::make_unique<TouchSliderBarPainter>(/*vertical=*/false, isBipolar(), 1.0f, colours));
}

TouchHorizontalBarSlider::TouchHorizontalBarSlider(OverlaySupport& host, const TouchSliderSettings& settings,
                                                   const juce::String& title, Overlay overlay, Header header)
    : TouchHorizontalBarSliderBase(host, settings, title, std::move(overlay), defaultColourBarColours()),
      ControlWithHeader(*this, title) {
    headerLabel.setVisible(header == Header::Shown);
    setHeaderFontHeight(fontHeightForCapHeight(20.0f));
    setValueFontHeight(33.46f);
}

void TouchHorizontalBarSlider::setHeaderText(const juce::String& text) {
    ControlWithHeader::setHeaderText(text);
    // An overlay passed in by the caller may have no header. The cast then gives null and only the
    // header on the page changes.
    if (auto* overlayHeader = dynamic_cast<ControlWithHeader*>(&getOverlay()))
        overlayHeader->setHeaderText(text);
}

void TouchHorizontalBarSlider::resized() {
    headerLabel.setBoundsRelative(0.0f, 0.0f, 1.0f, 0.211f);
    valueLabel.setBoundsRelative(0.0f, 0.63f, 1.0f, 0.37f);
}

// The strip fits between the two labels of resized. At a height of 300 the header ends at 63, the
// bar runs from 100 to 187 and the value starts at 189.
juce::Rectangle<int> TouchHorizontalBarSlider::getPainterBounds() const {
    return {0, getHeight() / 3, getWidth(), getHeight() * 292 / 1000};
}

TouchHorizontalBarMixerPadSlider::TouchHorizontalBarMixerPadSlider(OverlaySupport& host,
                                                                   const TouchSliderSettings& settings,
                                                                   const juce::String& title, Overlay overlay)
    : TouchHorizontalBarSliderBase(host, settings, title, std::move(overlay),
                                   {.background = TouchPalette::grey09, .outline = TouchPalette::grey18}) {
    valueLabel.setJustificationType(juce::Justification::left);
    setValueFontHeight(40.0f);
}

void TouchHorizontalBarMixerPadSlider::resized() {
    valueLabel.setBoundsRelative(0.0f, 0.5f, 1.0f, 0.7f);
}

// The bar starts at the top left corner. At a height of 100 it is 36 pixels high above a visible
// value, and takes all 100 if the value is hidden.
juce::Rectangle<int> TouchHorizontalBarMixerPadSlider::getPainterBounds() const {
    return {getWidth(), valueLabel.isVisible() ? getHeight() * 368 / 1000 : getHeight()};
}

}  // namespace Zel
