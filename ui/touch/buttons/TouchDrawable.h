#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <memory>

namespace Zel {

// Shows one component normally and another one while the mouse is down.
class TouchDrawable : public juce::Component {
public:
    TouchDrawable(std::unique_ptr<juce::Component> normal, std::unique_ptr<juce::Component> pressed);

    void resized() override;
    void mouseDown(const juce::MouseEvent&) override { setDown(true); }
    void mouseUp(const juce::MouseEvent&) override { setDown(false); }

protected:
    const std::unique_ptr<juce::Component> normal, pressed;

private:
    void setDown(bool down);
};

}  // namespace Zel
