/*
 * Makes a touch target mirror another component. The component's callbacks lead to updateBounds,
 * which first joins the same parent and then copies visibility, transform and bounds, or to the
 * target's deletion.
 */
#include "ui/touch/input/FollowingTouchTarget.h"

namespace Zel {

FollowingTouchTarget& FollowingTouchTarget::attach(TouchTargettable& targettable, juce::Component& followed,
                                                   juce::BorderSize<int> margins) {
    // No owner holds this pointer: the target deletes itself when the followed component is
    // deleted.
    auto* target = new FollowingTouchTarget(followed, margins);
    targettable.setTouchTarget(target);
    target->updateBounds();
    return *target;
}

FollowingTouchTarget::FollowingTouchTarget(juce::Component& followed, juce::BorderSize<int> margins)
    : followed(followed), margins(margins) {
    followed.addComponentListener(this);
}

FollowingTouchTarget::~FollowingTouchTarget() {
    followed.removeComponentListener(this);
}

void FollowingTouchTarget::setVisible(bool shouldBeVisible) {
    TouchTarget::setVisible(shouldBeVisible && followed.isVisible());
}

void FollowingTouchTarget::updateBounds() {
    juce::Component* parent = followed.getParentComponent();
    // If the parents differ and the new one is null, the target's own parent can't be null, so the
    // removal below needs no test.
    if (parent != getParentComponent()) {
        if (parent)
            parent->addChildComponent(this);
        else
            getParentComponent()->removeChildComponent(this);
    }
    setVisible(followed.isVisible());
    setTransform(followed.getTransform());
    setBounds(parent ? margins.addedTo(followed.getBounds()) : juce::Rectangle<int>());
}

}  // namespace Zel
