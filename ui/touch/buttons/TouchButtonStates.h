#pragma once

#include "ui/touch/buttons/TouchDrawableButtonBase.h"

namespace Zel {

// What a press, a drag and a release do to a button in one state. Any listener of the button may delete it,
// and its states with it, so a state checks for that after each call that reaches one.
class TouchButtonState {
public:
    explicit TouchButtonState(TouchDrawableButtonBase& button) : button(button) {}
    virtual ~TouchButtonState() = default;

    virtual void enter() {}
    virtual void exit(TouchButtonState* next) {}
    virtual void mouseDown(const juce::MouseEvent& event) {}
    virtual void mouseDrag(const juce::MouseEvent& event) {}
    virtual void mouseUp(const juce::MouseEvent& event) {}

    Signal<> finished;  // asks the button for the next state

protected:
    using ButtonWatch = juce::Component::SafePointer<juce::Component>;

    TouchDrawableButtonBase& button;
};

class TouchButtonReleasedState final : public TouchButtonState {
public:
    using TouchButtonState::TouchButtonState;
    void mouseDown(const juce::MouseEvent&) override;
};

// Only reports presses and releases.
class TouchButtonPressedStateNoTrigger final : public TouchButtonState {
public:
    using TouchButtonState::TouchButtonState;
    void mouseDown(const juce::MouseEvent&) override { button.pressedSignal.emit(); }
    void mouseUp(const juce::MouseEvent&) override;
};

// The button looks pressed while the finger is on it or on its touch target, and fires if it is lifted there.
class TouchButtonPressedStateWithTriggerOnRelease : public TouchButtonState {
public:
    using TouchButtonState::TouchButtonState;
    void enter() override { button.setDownLook(true); }
    void mouseDrag(const juce::MouseEvent& event) override;
    void mouseUp(const juce::MouseEvent&) override;

private:
    virtual void trigger() = 0;
};

}  // namespace Zel
