#include "ui/touch/buttons/TouchDrawableButton.h"

namespace Zel {

TouchDrawableButton::TouchDrawableButton(const juce::String& name, Look normal, Look pressed,
                                         std::function<void()> onClick)
    : TouchDrawableButtonBase(name, std::move(normal), std::move(pressed)), onClick(std::move(onClick)) {}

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

void TouchDrawableButton::mouseDown(const juce::MouseEvent& event) {
    if (!isTimerRunning()) TouchDrawableButtonBase::mouseDown(event);
}

void TouchDrawableButton::trigger(bool atPress) {
    if (atPress) {
        setDownLook(true);
        startTimer(250);
    }
    callOnClick();
}

void TouchDrawableButton::timerCallback() {
    stopTimer();
    setDownLook(false);
}

void TouchDrawableButton::callOnClick() {
    if (const auto callback = onClick) callback();  // a copy, because the call may delete the button
}

void TouchDrawableButton::click() {
    const SafePointer<Component> alive(this);
    callOnClick();
    if (alive) TouchDrawableButtonBase::click();
}

}  // namespace Zel
