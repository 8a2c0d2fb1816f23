#pragma once

#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/input/FollowingTouchTarget.h"

namespace Zel {

// The base of controls whose widget is driven through a touch target that lies in front of them.
class TargettableConnectableComponent : public ConnectableComponent, public TouchTargettable {
public:
    using ConnectableComponent::ConnectableComponent;

protected:
    // Creates a target that follows this control and sends its gestures to the receiver: the control's
    // widget, or the control itself. Presses and hovering on the target count as the control's.
    FollowingTouchTarget& attachTouchTarget(TouchTargettable& receiver, juce::BorderSize<int> margins = {}) {
        FollowingTouchTarget& target = FollowingTouchTarget::attach(receiver, *this, margins);
        reportMouseOf(target);
        return target;
    }
};

}  // namespace Zel
