#pragma once

#include "ui/touch/input/TouchHWFocusable.h"
#include "ui/touch/input/TouchTarget.h"

namespace Zel {

// The rules that touch controls have in common. The hardware focus follows the keyboard focus. A disabled
// control is dimmed, lets touches pass through and hides its touch target.
class TouchControl : public juce::Component, public TouchHWFocusable, public TouchTargettable {
public:
    explicit TouchControl(const juce::String& name = {}) : Component(name) {}

    bool hitTest(int x, int y) override { return isEnabled() && Component::hitTest(x, y); }
    void visibilityChanged() override { matchTouchTargetTo(*this); }
    void focusGained(FocusChangeType) override { grabFocus(); }
    void enablementChanged() override {
        matchTouchTargetTo(*this);
        setAlpha(isEnabled() ? 1.0f : disabledAlpha);
        focusEnabled.set(isEnabled());
    }

    static constexpr float defaultDisabledAlpha = 0.3f;
    float disabledAlpha = defaultDisabledAlpha;

protected:
    void syncTouchTarget() override { matchTouchTargetTo(*this); }
};

}  // namespace Zel
