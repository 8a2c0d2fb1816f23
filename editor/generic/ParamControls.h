#pragma once

#include "editor/widgets/ExtendedComboBox.h"
#include "editor/widgets/SliderWithOutline.h"
#include "plugin/facade/PluginWrapper.h"

namespace Zel {

// A control of the generic editor, bound to one host parameter. Every edit reaches the host inside a gesture.
class ParamControl {
public:
    // Makes a check box for on and off, a drop-down for named steps, and a slider for the rest.
    static std::unique_ptr<ParamControl> create(PluginWrapper& wrapper, int index);
    virtual ~ParamControl() = default;

    virtual juce::Component& getComponent() = 0;
    virtual void showValue(float value) = 0;  // notifies nobody

protected:
    ParamControl(PluginWrapper& wrapper, int index) : wrapper(wrapper), index(index) {}

    void setParameter(float value);
    void setParameterInGesture(float value);

    PluginWrapper& wrapper;
    const int index;
};

class ParamCheckbox final : public juce::ToggleButton, public ParamControl {
public:
    ParamCheckbox(PluginWrapper& wrapper, int index) : ParamControl(wrapper, index) {}

    juce::Component& getComponent() override { return *this; }
    void showValue(float value) override { setToggleState(value >= 0.5f, juce::dontSendNotification); }

private:
    void clicked() override { setParameterInGesture(getToggleState() ? 1.0f : 0.0f); }
};

class ParamDropdown final : public ExtendedComboBox, public ParamControl {
public:
    ParamDropdown(PluginWrapper& wrapper, int index, int steps);

    juce::Component& getComponent() override { return *this; }
    void showValue(float value) override;

private:
    // At once, or a refresh that came in between would undo the choice.
    void itemChosen(int itemId) override { setSelectedId(itemId, juce::sendNotificationSync); }
    float valueOfItem(int itemId) const { return float(itemId - 1) / float(steps - 1); }
    void fillItems();

    const int steps;
    juce::juce_wchar subMenuCharacter = 0;
};

class ParamSlider final : public SliderWithOutline, public ParamControl {
public:
    ParamSlider(PluginWrapper& wrapper, int index);
    ~ParamSlider() override;  // ends an open gesture

    juce::Component& getComponent() override { return *this; }
    void showValue(float value) override;

    juce::String getTextFromValue(double value) override;
    double getValueFromText(const juce::String& text) override { return wrapper.valueForText(index, text); }

private:
    void startedDragging() override;
    void stoppedDragging() override;
    void valueChanged() override;

    bool isDragging = false;
};

}  // namespace Zel
