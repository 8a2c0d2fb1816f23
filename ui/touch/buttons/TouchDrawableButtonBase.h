#pragma once

#include <array>
#include <memory>
#include <optional>

#include "ui/touch/buttons/TouchButtonStates.h"
#include "ui/touch/buttons/TouchImageComponent.h"
#include "ui/touch/input/TouchControl.h"

namespace Zel {

// A button that shows one of two looks. Any of its listeners may delete it. What a press does depends on the
// trigger mode.
class TouchDrawableButtonBase : public TouchControl, public TypedSignalListener<TouchDrawableButtonBase> {
public:
    using Look = std::unique_ptr<TouchImageComponent>;

    enum class TriggerMode { OnRelease, OnPress, Momentary, NoTrigger };  // the last two are for toggles
    enum class DrawableColour {
        NormalBackground,
        NormalForeground,
        NormalImage,
        PressedBackground,
        PressedForeground,
        PressedImage
    };

    TouchDrawableButtonBase(const juce::String& name, Look normal, Look pressed);

    // A press and a click that don't come from the button's own mouse events.
    virtual void press();
    virtual void click();

    void setDownLook(bool shouldBeDown);
    bool isDown() const { return down; }
    virtual bool showsPressedLook() const { return down; }

    void setNormalDrawable(Look look) { replaceLook(normal, std::move(look)); }
    void setPressedDrawable(Look look) { replaceLook(pressed, std::move(look)); }
    void setDrawableColour(DrawableColour which, juce::Colour colour);

    void handleCommand(int command) override;
    void paintOverChildren(juce::Graphics& g) override;
    void resized() override;
    void mouseDown(const juce::MouseEvent& event) override { currentState->mouseDown(event); }
    void mouseDrag(const juce::MouseEvent& event) override { currentState->mouseDrag(event); }
    void mouseUp(const juce::MouseEvent& event) override { currentState->mouseUp(event); }

    Signal<> focusGainedSignal, focusLostSignal, pressedSignal, clickedSignal;
    TriggerMode triggerMode = TriggerMode::OnRelease;
    bool releasesWhenDraggedOut = true;
    bool recolourOnFocus = true;  // texts and images take the focus colour

protected:
    // What a press leads to in a trigger mode. Without a state for it, the button only reports the press.
    void setPressedState(TriggerMode mode, std::unique_ptr<TouchButtonState> state);
    void setState(TouchButtonState& next);
    void updateLook();

    void hwFocusGained() override;
    void hwFocusLost() override;
    void syncTouchTarget() override;

private:
    // Gives a look the focus colour for as long as it lives.
    class FocusTint {
    public:
        explicit FocusTint(TouchImageComponent& look);
        ~FocusTint();

    private:
        const SafePointer<TouchImageComponent> look;
        const juce::Colour savedImageColour, savedForegroundColour;
    };

    void replaceLook(Look& slot, Look look);

    Look normal, pressed;
    std::optional<FocusTint> normalTint, pressedTint;
    bool down = false;
    TouchButtonReleasedState releasedState{*this};
    std::array<std::unique_ptr<TouchButtonState>, 4> pressedStates;  // indexed by TriggerMode
    TouchButtonState* currentState = &releasedState;
};

}  // namespace Zel
