#pragma once

#include <memory>
#include <optional>

#include "ui/touch/buttons/TouchImageComponent.h"
#include "ui/touch/input/TouchControl.h"

namespace Zel {

// A button that shows one of two looks. Any of its listeners may delete it.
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
    void mouseDown(const juce::MouseEvent& event) override;
    void mouseDrag(const juce::MouseEvent& event) override;
    void mouseUp(const juce::MouseEvent& event) override;

    Signal<> focusGainedSignal, focusLostSignal, pressedSignal, clickedSignal;
    TriggerMode triggerMode = TriggerMode::OnRelease;
    bool releasesWhenDraggedOut = true;
    bool recolourOnFocus = true;  // texts and images take the focus colour

protected:
    // Does what the button is for: at the press, at the release, or for a momentary toggle at both.
    virtual void trigger(bool atPress) = 0;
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
};

}  // namespace Zel
