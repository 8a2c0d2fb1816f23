#include "ui/touch/numbers/TouchNumericEditorWithOverlay.h"

namespace Zel {

template <class T>
TouchNumericEditorWithOverlay<T>::TouchNumericEditorWithOverlay(OverlaySupport& support, T minimum, T maximum,
                                                                const juce::String& title,
                                                                NumericEditorLayout style,
                                                                NumericSnapMode snapMode,
                                                                NumericDisplayMode displayMode)
    : TouchNumericEditorBase<T>(minimum, maximum, snapMode, displayMode, style),
      support(support),
      editor(minimum, maximum, title),
      titlebar(title) {
    this->secondaryLabel.setText(title, juce::dontSendNotification);
    for (juce::Component* child : std::initializer_list<juce::Component*>{
             &titlebar, &editor.keyboard, &mouseEater, &minusTarget, &editorTarget, &plusTarget, &editor})
        host.addAndMakeVisible(child);
    editor.minusButton.setTouchTarget(&minusTarget);
    editor.setTouchTarget(&editorTarget);
    editor.plusButton.setTouchTarget(&plusTarget);
    titlebar.setInterceptsMouseClicks(true, true);
    titlebar.addMouseListener(&titlebarListener, true);

    bindControls<T>(*this, editor);
    editor.doneSignal.connect(this, &TouchNumericEditorWithOverlay::closeOverlay);
    editor.confirmSignal.connect(this, &TouchNumericEditorWithOverlay::closeUnlessFocused);
    editor.keyboard.focusLeft.connect(this, &TouchNumericEditorWithOverlay::closeUnlessFocused);
}

template <class T>
TouchNumericEditorWithOverlay<T>::~TouchNumericEditorWithOverlay() {
    editor.confirmSignal.disconnect(this);
    editor.keyboard.focusLeft.disconnect(this);
    closeOverlay();
}

template <class T>
void TouchNumericEditorWithOverlay<T>::setCoarseStep(T step) {
    TouchNumericEditorBase<T>::setCoarseStep(step);
    editor.setCoarseStep(step);
}

template <class T>
void TouchNumericEditorWithOverlay<T>::setFineStep(T step) {
    TouchNumericEditorBase<T>::setFineStep(step);
    editor.setFineStep(step);
}

template <class T>
void TouchNumericEditorWithOverlay<T>::handleCommand(int command) {
    if (command == HWCommand::toggleSign) return this->toggleSign();
    if (HWCommand::isDigit(command) || command == HWCommand::enter) openOverlay();
    if (HWCommand::isDigit(command) && overlayLaidOut && !this->blocked) editor.handleCommand(command);
}

// Overlays are laid out for a screen of 1280 by 800 pixels.
template <class T>
void TouchNumericEditorWithOverlay<T>::layOutOverlay() {
    titlebar.title.set(this->secondaryLabel.getText());
    titlebar.setBounds(0, 0, 1280, TouchOverlayTitlebar::standardHeight);
    editor.keyboard.setBounds(800, 0, 480, 800);
    mouseEater.setBounds(0, 530, 800, 270);
    minusTarget.setBounds(51, 530, 349, 170);
    editorTarget.setBounds(0, 110, 800, 420);
    plusTarget.setBounds(400, 530, 349, 170);
    editor.setBounds(51, 200, 698, 500);
    overlayLaidOut = true;
}

template <class T>
void TouchNumericEditorWithOverlay<T>::openOverlay() {
    if (!overlayAvailable || this->blocked || isOverlayOpen()) return;
    layOutOverlay();
    support.showOverlay(&host, {1280, 800}, true);
}

template <class T>
void TouchNumericEditorWithOverlay<T>::closeOverlay() {
    if (!std::exchange(overlayLaidOut, false)) return;
    editor.entryPending.set(false);
    support.hideOverlay(&host);
}

template <class T>
void TouchNumericEditorWithOverlay<T>::closeUnlessFocused() {
    if (!host.hasKeyboardFocus(true)) closeOverlay();
}

template class TouchNumericEditorWithOverlay<int>;

}  // namespace Zel
