#pragma once

#include <functional>

#include "ui/touch/buttons/TouchDrawableButtonBase.h"
#include "ui/touch/values/UIControl.h"

namespace Zel {

// An on/off button. Its pressed look means "on"; while it is held, it shows what a release would make of it.
class TouchDrawableToggleButton : public TouchDrawableButtonBase, public UIControl<bool> {
public:
    TouchDrawableToggleButton(const juce::String& name, Look normal, Look pressed,
                              std::function<void(bool)> onValueChanged = {}, bool staysOnWhenPressed = false);
    explicit TouchDrawableToggleButton(const juce::String& text,
                                       std::function<void(bool)> onValueChanged = {},
                                       bool staysOnWhenPressed = false);

    void setStaysOnWhenPressed(bool staysOn);  // like a radio button: a click can't switch it off
    void setPlainLook(bool plain);             // looks pressed only while it is down, whatever its value

    void click() override;
    void step(int direction, bool alternate) override;  // up switches on, down switches off
    bool showsPressedLook() const override;
    void valueChanged() override { updateLook(); }
    void mouseUp(const juce::MouseEvent& event) override;

    std::function<void(bool)> onValueChanged;  // after a change by the user

private:
    class PressedStateWithTriggerOnPress;
    class PressedStateWithMomentToggle;
    class PressedStateWithTriggerOnRelease;

    bool isLatched() const { return staysOnWhenPressed && getValue(); }
    void changeByUser(bool newValue);
    void callOnValueChanged();

    bool staysOnWhenPressed;
    bool plainLook = false;
};

}  // namespace Zel
