#include "ui/touch/buttons/TouchDrawable.h"

namespace Zel {

TouchDrawable::TouchDrawable(std::unique_ptr<juce::Component> normalLook,
                             std::unique_ptr<juce::Component> pressedLook)
    : normal(std::move(normalLook)), pressed(std::move(pressedLook)) {
    addAndMakeVisible(*normal);
    addChildComponent(*pressed);
}

void TouchDrawable::resized() {
    normal->setBounds(getLocalBounds());
    pressed->setBounds(getLocalBounds());
}

void TouchDrawable::setDown(bool down) {
    normal->setVisible(!down);
    pressed->setVisible(down);
}

}  // namespace Zel
