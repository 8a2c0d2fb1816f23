#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include "plugin/signals/Signal.h"

namespace Zel {

class TouchDrawableButtonBase;

// What the mouse does to a button while it is in one state. Any listener of the button may delete it, and its
// states with it.
class TouchButtonState {
public:
    explicit TouchButtonState(TouchDrawableButtonBase& button) : button(button) {}
    virtual ~TouchButtonState() = default;

    virtual void enter() {}
    virtual void exit(TouchButtonState& next) {}
    virtual void mouseDown(const juce::MouseEvent&) {}
    virtual void mouseDrag(const juce::MouseEvent&) {}
    virtual void mouseUp(const juce::MouseEvent&) {}

    Signal<> finished;  // asks the button for its next state

protected:
    TouchDrawableButtonBase& button;
};

class TouchButtonReleasedState final : public TouchButtonState {
public:
    using TouchButtonState::TouchButtonState;
    void mouseDown(const juce::MouseEvent&) override;
};

// Only reports the release.
class TouchButtonPressedStateNoTrigger final : public TouchButtonState {
public:
    using TouchButtonState::TouchButtonState;
    void mouseUp(const juce::MouseEvent&) override;
};

// The button looks pressed while the finger is on it or on its touch target, and fires if it is lifted there.
class TouchButtonPressedStateWithTriggerOnRelease : public TouchButtonState {
public:
    using TouchButtonState::TouchButtonState;
    void enter() override;
    void mouseDrag(const juce::MouseEvent& event) override;
    void mouseUp(const juce::MouseEvent&) override;

private:
    virtual void trigger() = 0;
};

}  // namespace Zel
