#pragma once

#include "ui/touch/input/TouchGesturesProcessor.h"

namespace Zel {

// Whether an event of any component lies within the bounds of another one, which may be null.
bool liesOn(const juce::MouseEvent& event, const juce::Component* component);

// An invisible area that catches touches for a control that is too small for a finger.
class TouchTarget : public juce::Component {
public:
    explicit TouchTarget(TouchGestureFlags flags = TouchGestureFlags::All) : gestures(this, flags) {}

    // The control that gets the keyboard focus in the target's place.
    void setOwner(juce::Component* newOwner) { owner = newOwner; }

    bool hitTest(int x, int y) override;  // false while the owner is disabled
    void focusGained(FocusChangeType cause) override;

    TouchGesturesProcessor gestures;

private:
    SafePointer<juce::Component> owner;
};

// A component that also takes the gestures of a touch target. It doesn't own the target, and either of the
// two may be deleted first.
class TouchTargettable : public TouchGesturesListener {
public:
    ~TouchTargettable() override;

    void setTouchTarget(TouchTarget* newTarget);  // replaces the previous one; may be null
    TouchTarget* getTouchTarget() const { return target; }

protected:
    // What a target has to report.
    virtual TouchGestureFlags getUsedGestures() const { return TouchGestureFlags::All; }
    // Called whenever a target is set, to bring it in line with the control.
    virtual void syncTouchTarget() {}

    // Shows the target while the control is visible and enabled, and copies its wish for keyboard focus.
    void matchTouchTargetTo(const juce::Component& control);
    // Sends the present target's mouse events to the listener, in the target's coordinates.
    void forwardTouchTargetEventsTo(juce::MouseListener& listener);

private:
    void detachTouchTarget();

    juce::Component::SafePointer<TouchTarget> target;
    juce::MouseListener* forwardedTo = nullptr;
};

}  // namespace Zel
