#include "ui/touch/buttons/TouchDrawableButton.h"

namespace Zel {

// Fires at once and looks pressed for a moment, however long the finger stays.
class TouchDrawableButton::PressedStateWithTriggerOnPress final : public TouchButtonState,
                                                                  private juce::Timer {
public:
    using TouchButtonState::TouchButtonState;

    void enter() override {
        button.setDownLook(true);
        startTimer(250);
        static_cast<TouchDrawableButton&>(button).callOnClick();
    }

private:
    void timerCallback() override {
        stopTimer();
        button.setDownLook(false);
        finished.emit();
    }
};

class TouchDrawableButton::PressedStateWithTriggerOnRelease final
    : public TouchButtonPressedStateWithTriggerOnRelease {
    using TouchButtonPressedStateWithTriggerOnRelease::TouchButtonPressedStateWithTriggerOnRelease;

    void trigger() override { static_cast<TouchDrawableButton&>(button).callOnClick(); }
};

TouchDrawableButton::TouchDrawableButton(const juce::String& name, Look normal, Look pressed,
                                         std::function<void()> onClick)
    : TouchDrawableButtonBase(name, std::move(normal), std::move(pressed)), onClick(std::move(onClick)) {
    setPressedState(TriggerMode::OnPress, std::make_unique<PressedStateWithTriggerOnPress>(*this));
    setPressedState(TriggerMode::OnRelease, std::make_unique<PressedStateWithTriggerOnRelease>(*this));
}

TouchDrawableButton::TouchDrawableButton(const juce::String& name, const juce::Image& image,
                                         juce::RectanglePlacement placement, std::function<void()> onClick)
    : TouchDrawableButton(name, image, BackgroundStyle::Rounded, placement, std::move(onClick)) {}

TouchDrawableButton::TouchDrawableButton(const juce::String& name, const juce::Image& image,
                                         int backgroundStyle, juce::RectanglePlacement placement,
                                         std::function<void()> onClick)
    : TouchDrawableButton(
          name,
          std::make_unique<TouchPNGImageComponent>(image, placement, juce::Colour(), juce::Colour(),
                                                   juce::Colour(), backgroundStyle),
          std::make_unique<TouchPNGImageComponent>(image, placement, TouchPalette::red, juce::Colour(),
                                                   juce::Colour(), backgroundStyle),
          std::move(onClick)) {}

void TouchDrawableButton::callOnClick() {
    if (const auto callback = onClick) callback();  // a copy, because the call may delete the button
}

void TouchDrawableButton::click() {
    const SafePointer<Component> alive(this);
    callOnClick();
    if (alive) TouchDrawableButtonBase::click();
}

}  // namespace Zel
