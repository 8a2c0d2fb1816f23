#include "ui/touch/sliders/TouchFaderOverlays.h"

#include "ui/touch/look/TouchImages.h"
#include "ui/touch/look/TouchLookAndFeel.h"
#include "ui/touch/values/SliderLaws.h"

namespace Zel {

namespace {

constexpr float scaleFontHeight = 18.0f;
constexpr int scaleTextRight = 25, scaleTextYOffset = -1;

}  // namespace

TouchFaderOverlayBase::TouchFaderOverlayBase(const TouchSliderSettings& settings, juce::Image capImage)
    : TouchSliderOverlay(settings), capImage(std::move(capImage)) {
    TouchSliderOverlay::setPolarity(PolarityTypes::Unipolar);
    display.showMinusSign = true;
}

void TouchFaderOverlayBase::paintCapInSlot(juce::Graphics& g, int overhang) {
    TouchLookAndFeel::getFor(*this)->drawFaderCap(g, getWidth(), getHeight(), capImage.getWidth() - overhang,
                                                  getProportion(), capImage);
}

TouchFaderCapGenericOverlay::TouchFaderCapGenericOverlay(const TouchSliderSettings& settings)
    : TouchFaderOverlayBase(settings, touchImage(TouchImage::FaderCap)) {}

void TouchFaderCapGenericOverlay::paint(juce::Graphics& g) {
    TouchLookAndFeel::getFor(*this)->drawPlainFaderScale(g, getWidth(), getHeight(), capImage.getHeight());
    paintCapInSlot(g, capImage.getWidth() / 3);
}

TouchFaderCapMidiOverlay::TouchFaderCapMidiOverlay(const TouchSliderSettings& settings)
    : TouchFaderOverlayBase(settings, touchImage(TouchImage::FaderCap)) {}

void TouchFaderCapMidiOverlay::paint(juce::Graphics& g) {
    TouchLookAndFeel::getFor(*this)->drawMidiScale(g, getWidth(), getHeight(), capImage.getHeight(),
                                                   /*ticks=*/false, scaleFontHeight, scaleTextRight,
                                                   scaleTextYOffset);
    paintCapInSlot(g, capImage.getWidth() / 3);
}

TouchFaderCapVolumeOverlay::TouchFaderCapVolumeOverlay(const TouchSliderSettings& settings)
    : TouchFaderOverlayBase(settings, touchImage(TouchImage::FaderCap)) {
    defaultValue = TouchGains::minus3dB;
}

void TouchFaderCapVolumeOverlay::paint(juce::Graphics& g) {
    TouchLookAndFeel::getFor(*this)->drawVolumeScale(g, getWidth(), getHeight(), capImage.getHeight(),
                                                     /*ticks=*/false, scaleFontHeight, scaleTextRight,
                                                     scaleTextYOffset, /*markZero=*/true);
    paintCapInSlot(g, capImage.getWidth() / 3);
}

TouchFaderThresholdArrowOverlay::TouchFaderThresholdArrowOverlay(const TouchSliderSettings& settings)
    : TouchFaderOverlayBase(settings, touchImage(TouchImage::ThresholdArrow)) {}

void TouchFaderThresholdArrowOverlay::paint(juce::Graphics& g) {
    TouchLookAndFeel::getFor(*this)->drawThresholdScale(g, getWidth(), getHeight(), capImage.getHeight());
    paintCapInSlot(g, capImage.getWidth() / 2);
}

TouchFaderCapMinimalOverlay::TouchFaderCapMinimalOverlay(const TouchSliderSettings& settings)
    : TouchFaderOverlayBase(settings, touchImage(TouchImage::MinimalCap)) {}

void TouchFaderCapMinimalOverlay::paint(juce::Graphics& g) {
    paintScale(g);
    TouchLookAndFeel::getFor(*this)->drawFaderCapImage(g, getWidth(), getHeight(), capImage.getWidth() / 2,
                                                       getProportion(), capImage);
}

void TouchFaderCapMinimalOverlay::paintScale(juce::Graphics& g) {
    TouchLookAndFeel& look = *TouchLookAndFeel::getFor(*this);
    const int width = getWidth(), height = getHeight(), capHeight = capImage.getHeight();
    constexpr bool ticks = true, markZero = true;
    g.setColour(TouchPalette::grey18);
    switch (display.scaleType) {
        case ScaleTypes::SquareLaw:
        case ScaleTypes::SquareLaw24dB:
            return look.drawVolumeScale(g, width, height, capHeight, ticks, scaleFontHeight, scaleTextRight,
                                        scaleTextYOffset, markZero);
        case ScaleTypes::SquareLawAttenuating:
            return look.drawThresholdScale(g, width, height, capHeight);
        case ScaleTypes::Linear:
            return look.drawMidiScale(g, width, height, capHeight, ticks, scaleFontHeight, scaleTextRight,
                                      scaleTextYOffset);
        case ScaleTypes::Fader:
            return look.drawGainFaderScale(g, width, height, capHeight, ticks);
        case ScaleTypes::Plain:
            return look.drawFaderMinorTicks(g, width, height, capHeight);
        default:
            return look.drawPlainFaderScale(g, width, height, capHeight);
    }
}

}  // namespace Zel
