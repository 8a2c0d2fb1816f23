/*
 * Lets a small number field open a full-screen editor, which is built at the first opening and
 * then kept. Opening and closing both go through isOverlayWanted: openOverlay sets it before
 * asking the support to show the host, and closeOverlay clears it before asking to hide it. While
 * it is true, the overlay exists. Done and a press on the title bar close at once, whereas a
 * confirmation or a loss of the keypad's focus closes only if the focus has left the whole host.
 * Range and step changes are forwarded to an editor that has already been built.
 */
#include "ui/touch/numbers/TouchNumericEditorWithOverlay.h"

namespace Zel {

// Overlays are laid out for a screen of 1280 by 800 pixels.
template <class T>
TouchNumericEditorWithOverlay<T>::Overlay::Overlay(TouchNumericEditorWithOverlay& field)
    : field(field),
      editor(field.getMinimum(), field.getMaximum(), field.secondaryLabel.getText()),
      titlebar(field.secondaryLabel.getText()) {
    // The order is also the stacking order, with later children in front. The mouse eater must
    // come before the minus and plus targets, or it would cover them and take their clicks.
    const std::pair<juce::Component*, juce::Rectangle<int>> children[] = {
        {&titlebar, {1280, TouchOverlayTitlebar::standardHeight}},
        {&editor.keyboard, {800, 0, 480, 800}},
        {&mouseEater, {0, 530, 800, 270}},
        {&minusTarget, {51, 530, 349, 170}},
        {&editorTarget, {0, 110, 800, 420}},
        {&plusTarget, {400, 530, 349, 170}},
        {&editor, {51, 200, 698, 500}}};
    for (const auto& [child, bounds] : children) {
        host.addAndMakeVisible(*child);
        child->setBounds(bounds);
    }
    // The targets are declared before the editor in Overlay, so they are destroyed after the
    // controls that refer to them.
    editor.minusButton.setTouchTarget(&minusTarget);
    editor.setTouchTarget(&editorTarget);
    editor.plusButton.setTouchTarget(&plusTarget);
    editor.setCoarseStep(field.getCoarseStep());
    editor.setFineStep(field.getFineStep());
    // The title bar's constructor turns off clicks on the bar itself, so they are turned on again
    // for mouseDown to be called.
    titlebar.setInterceptsMouseClicks(true, true);
    titlebar.addMouseListener(this, true);

    bindControls<T>(field, editor);
    editor.doneSignal.connect(&field, &TouchNumericEditorWithOverlay::closeOverlay);
    editor.confirmSignal.connect(&field, &TouchNumericEditorWithOverlay::closeUnlessFocused);
    editor.keyboard.focusLeft.connect(&field, &TouchNumericEditorWithOverlay::closeUnlessFocused);
}

template <class T>
TouchNumericEditorWithOverlay<T>::TouchNumericEditorWithOverlay(OverlaySupport& support, T minimum, T maximum,
                                                                const juce::String& title,
                                                                NumericEditorLayout style,
                                                                NumericSnapMode snapMode,
                                                                NumericDisplayMode displayMode)
    : TouchNumericEditorBase<T>(minimum, maximum, snapMode, displayMode, style), support(support) {
    this->secondaryLabel.setText(title, juce::dontSendNotification);
}

template <class T>
TouchNumericEditorWithOverlay<T>::~TouchNumericEditorWithOverlay() {
    // Hiding the host can move the focus, which could call closeUnlessFocused on a field that is
    // being destroyed. Both focus-driven signals are therefore disconnected before closing.
    if (!overlay) return;
    overlay->editor.confirmSignal.disconnect(this);
    overlay->editor.keyboard.focusLeft.disconnect(this);
    closeOverlay();
}

template <class T>
void TouchNumericEditorWithOverlay<T>::setCoarseStep(T step) {
    TouchNumericEditorBase<T>::setCoarseStep(step);
    if (overlay) overlay->editor.setCoarseStep(step);
}

template <class T>
void TouchNumericEditorWithOverlay<T>::setFineStep(T step) {
    TouchNumericEditorBase<T>::setFineStep(step);
    if (overlay) overlay->editor.setFineStep(step);
}

template <class T>
void TouchNumericEditorWithOverlay<T>::rangeChanged() {
    if (overlay) overlay->editor.setRange(this->getMinimum(), this->getMaximum());
}

template <class T>
void TouchNumericEditorWithOverlay<T>::handleCommand(int command) {
    if (command == HWCommand::toggleSign) return this->toggleSign();
    // The digit that opens the overlay is also its first entry: typing 7 opens it and then passes
    // the 7 on. Enter only opens it. If opening is refused, isOverlayWanted stays false and the
    // digit is dropped.
    if (HWCommand::isDigit(command) || command == HWCommand::enter) openOverlay();
    if (HWCommand::isDigit(command) && isOverlayWanted && !this->blocked)
        overlay->editor.handleCommand(command);
}

template <class T>
void TouchNumericEditorWithOverlay<T>::openOverlay() {
    // This asks whether the overlay is really showing, so a request that the support ignored can
    // be repeated.
    if (!overlayAvailable || this->blocked || isOverlayOpen()) return;
    if (!overlay) overlay = std::make_unique<Overlay>(*this);
    // The label's text may have changed since the overlay was built.
    overlay->titlebar.title.set(this->secondaryLabel.getText());
    isOverlayWanted = true;
    support.showOverlay(&overlay->host, {1280, 800}, true);
}

template <class T>
void TouchNumericEditorWithOverlay<T>::closeOverlay() {
    // Clearing the flag first makes a nested call, such as one from a focus change during hiding,
    // return at once. It also covers an overlay that was never built.
    if (!std::exchange(isOverlayWanted, false)) return;
    overlay->editor.entryPending.set(false);
    support.hideOverlay(&overlay->host);
}

template <class T>
void TouchNumericEditorWithOverlay<T>::closeUnlessFocused() {
    // Passing true counts the host's children, so moving between the editor and the keypad keeps
    // the overlay open.
    if (!overlay->host.hasKeyboardFocus(true)) closeOverlay();
}

template class TouchNumericEditorWithOverlay<int>;

}  // namespace Zel
