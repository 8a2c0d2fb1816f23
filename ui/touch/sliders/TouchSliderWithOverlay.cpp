/*
 * Joins a slider on a page to a larger one that it owns, and keeps the two in step. Values are
 * bound once in the constructor, while the setters pass each setting to the overlay and then to
 * the base. Opening sizes the overlay, copies the value and label texts and gives the container to
 * the host; the overlay's done signal or the destructor takes it back.
 */
#include "ui/touch/sliders/TouchSliderWithOverlay.h"

namespace Zel {

TouchSliderWithOverlay::TouchSliderWithOverlay(OverlaySupport& host, const TouchSliderSettings& settings,
                                               Overlay largeSlider)
    : TouchSliderBase(settings), host(host), overlay(std::move(largeSlider)) {
    // The target is added first so that it lies behind the overlay and receives touches in the
    // border around it.
    container.addAndMakeVisible(overlayTarget);
    container.addAndMakeVisible(*overlay);
    overlay->setTouchTarget(&overlayTarget);
    bindControls<double>(*this, *overlay);
}

TouchSliderWithOverlay::~TouchSliderWithOverlay() {
    // The host holds a pointer to the container, which is about to be destroyed.
    if (overlayOpen) closeOverlay();
}

void TouchSliderWithOverlay::setDisplayMinimum(double minimum) {
    overlay->setDisplayMinimum(minimum);
    TouchSliderBase::setDisplayMinimum(minimum);
    // The slider's own range is unchanged, but this rewrites the label for the new display limits.
    rangeChanged();
}

void TouchSliderWithOverlay::setDisplayMaximum(double maximum) {
    overlay->setDisplayMaximum(maximum);
    TouchSliderBase::setDisplayMaximum(maximum);
    rangeChanged();
}

void TouchSliderWithOverlay::setScaleType(ScaleTypes type) {
    overlay->setScaleType(type);
    TouchSliderBase::setScaleType(type);
}

void TouchSliderWithOverlay::setCoarseStep(double step) {
    overlay->setCoarseStep(step);
    TouchSliderBase::setCoarseStep(step);
}

void TouchSliderWithOverlay::setFineStep(double step) {
    overlay->setFineStep(step);
    TouchSliderBase::setFineStep(step);
}

void TouchSliderWithOverlay::setValueLabelText(const juce::String& text) {
    overlay->setValueLabelText(text);
    TouchSliderBase::setValueLabelText(text);
}

void TouchSliderWithOverlay::setShowValueLabel(bool show) {
    overlay->setShowValueLabel(show);
    TouchSliderBase::setShowValueLabel(show);
}

void TouchSliderWithOverlay::setValueToTextFunction(ValueToText function) {
    // The overlay must get its copy before the move below empties the function.
    overlay->setValueToTextFunction(function);
    TouchSliderBase::setValueToTextFunction(std::move(function));
}

void TouchSliderWithOverlay::rangeChanged() {
    overlay->setRange(getMinimum(), getMaximum());
    valueChanged();
}

void TouchSliderWithOverlay::handleCommand(int command) {
    if (command == HWCommand::enter && !isEntryActive())
        openOverlay();
    else
        TouchSliderBase::handleCommand(command);
}

void TouchSliderWithOverlay::openOverlay() {
    if (overlayOpen || !overlayEnabled) return;
    const auto border = getOverlayBorder();
    // An overlay of 669 by 210 with borders of 52 at the sides and 83 above and below gives an
    // area of 773 by 376. The touch target fills it, and the overlay sits at 52, 83 within it.
    const auto area =
        border.addedTo(juce::Rectangle<int>(getOverlayWidth(), getOverlayHeight())).withZeroOrigin();
    overlayTarget.setBounds(area);
    overlay->setBounds(border.subtractedFrom(area));
    overlay->setValue(getValue());
    if (showsValueLabel()) {
        overlay->setValueLabelText(getValueText());
        // These fields have no setter that passes them on, so they are copied at each opening, and
        // valueChanged then rewrites the text with them.
        overlay->display.negativeSuffix = display.negativeSuffix;
        overlay->display.zeroText = display.zeroText;
        overlay->display.positiveSuffix = display.positiveSuffix;
        overlay->valueChanged();
    }

    // The state and the connection are ready before the host shows the overlay, so a done emitted
    // from then on closes it.
    overlayOpen = true;
    overlay->done.connect(this, &TouchSliderWithOverlay::closeOverlay);
    // Overlays are laid out for a screen of 1280 by 800 pixels.
    host.showOverlay(&container, area.withCentre({640, 400}), true);
}

void TouchSliderWithOverlay::closeOverlay() {
    // This and the disconnection come before hiding, because hiding can take the keyboard focus
    // away, and the overlay would then emit done again.
    overlayOpen = false;
    overlay->done.disconnect(this);
    host.hideOverlay(&container);
}

}  // namespace Zel
