#pragma once

#include <functional>

#include "ui/touch/buttons/TouchDrawableButtonBase.h"

namespace Zel {

// A push button. It fires on release or, if its trigger mode says so, on press.
class TouchDrawableButton : public TouchDrawableButtonBase, public TypedSignalListener<void> {
public:
    TouchDrawableButton(const juce::String& name, Look normal, Look pressed,
                        std::function<void()> onClick = {});
    // The bare image; while pressed, the image on a red background.
    TouchDrawableButton(const juce::String& name, const juce::Image& image,
                        juce::RectanglePlacement placement, std::function<void()> onClick = {});
    TouchDrawableButton(const juce::String& name, const juce::Image& image, int backgroundStyle,
                        juce::RectanglePlacement placement, std::function<void()> onClick = {});

    void click() override;

    std::function<void()> onClick;

private:
    class PressedStateWithTriggerOnPress;
    class PressedStateWithTriggerOnRelease;

    void callOnClick();
};

}  // namespace Zel
