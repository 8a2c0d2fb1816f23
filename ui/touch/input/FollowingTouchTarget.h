#pragma once

#include "ui/touch/input/TouchTarget.h"

namespace Zel {

// A touch target that lies in front of a component, in the same parent, and follows its bounds, transform and
// visibility. It belongs to that component and deletes itself with it.
class FollowingTouchTarget final : public TouchTarget, private juce::ComponentListener {
public:
    // The target reaches beyond the followed component by the margins.
    static FollowingTouchTarget& attach(TouchTargettable& targettable, juce::Component& followed,
                                        juce::BorderSize<int> margins = {});
    ~FollowingTouchTarget() override;

    void setVisible(bool shouldBeVisible) override;  // stays hidden while the followed component is

private:
    FollowingTouchTarget(juce::Component& followed, juce::BorderSize<int> margins);

    void updateBounds();

    void componentMovedOrResized(juce::Component&, bool, bool) override { updateBounds(); }
    void componentVisibilityChanged(juce::Component&) override { updateBounds(); }
    void componentParentHierarchyChanged(juce::Component&) override { updateBounds(); }
    void componentBeingDeleted(juce::Component&) override { delete this; }

    juce::Component& followed;
    const juce::BorderSize<int> margins;
};

}  // namespace Zel
