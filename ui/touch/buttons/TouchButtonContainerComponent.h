#pragma once

#include "ui/touch/buttons/TouchDrawableToggleButton.h"

namespace Zel {

// Lets a finger slide across a group of buttons and clicks the one on which it is lifted. Only buttons that
// fire on release take part. The owner makes it a mouse listener of the buttons and of their touch targets.
class TouchButtonContainerComponent : public juce::Component {
public:
    // The buttons are the children of buttonParent; null stands for the container itself. With
    // plainLookWhileSliding, the toggle that was on looks off while the finger is elsewhere.
    explicit TouchButtonContainerComponent(juce::Component* buttonParent = nullptr,
                                           bool plainLookWhileSliding = false);

    void selectButton(TouchDrawableButtonBase* button);  // makes it the current one and shows it down

    void mouseDown(const juce::MouseEvent& event) override;
    void mouseDrag(const juce::MouseEvent& event) override;
    void mouseUp(const juce::MouseEvent& event) override;

    TrackingProperty<TouchDrawableButtonBase> currentButton;

protected:
    virtual void dragLeftGroup() {}
    virtual void releasedOutsideGroup() {}

private:
    TouchDrawableButtonBase* asGroupButton(juce::Component* component) const;
    TouchDrawableButtonBase* findButtonOfTargetAt(const juce::MouseEvent& event) const;
    bool isOutsideGroup(const juce::MouseEvent& event) const;
    void releaseCurrentLook();

    juce::Component& buttonParent;
    const bool plainLookWhileSliding;
    bool slid = false;
    SafePointer<TouchDrawableToggleButton> plainLookButton;
};

}  // namespace Zel
