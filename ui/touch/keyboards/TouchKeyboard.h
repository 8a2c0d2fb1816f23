#pragma once

#include "plugin/signals/Signal.h"
#include "ui/touch/input/TouchTarget.h"
#include "ui/touch/look/TouchLookAndFeel.h"

namespace Zel {

// An on-screen keyboard. It edits nothing itself: every key becomes a signal, whose listeners may delete the
// keyboard. It stays blank unless its owner gives it a TouchLookAndFeel.
class TouchKeyboard : public juce::Component, public TypedSignalListener<void> {
public:
    // A key. Its touch target covers its whole cell, so that a finger in the gap beside it still presses it.
    class BasicButtonBase : public juce::Component, public TouchTargettable {
    public:
        explicit BasicButtonBase(const juce::String& name);

        void addTo(juce::Component& keyboard);  // with its touch target just below it
        void setCell(juce::Rectangle<int> cell) { cellTarget.setBounds(cell); }

        virtual bool isDown() const { return down; }
        void setDown(bool shouldBeDown);  // a disabled key only comes up

        void paint(juce::Graphics& g) final;
        void mouseDown(const juce::MouseEvent&) override { setDown(true); }
        void mouseDrag(const juce::MouseEvent& event) override;
        void mouseUp(const juce::MouseEvent&) override;
        void visibilityChanged() override { matchTouchTargetTo(*this); }
        void enablementChanged() override;

        Signal<juce::String> clicked;

    protected:
        virtual void handleClick() { clicked.emit(juce::String()); }
        virtual void paintKey(juce::Graphics& g, TouchLookAndFeel& look, juce::Rectangle<float> area) = 0;
        void syncTouchTarget() override;

    private:
        TouchTarget cellTarget;
        bool down = false;
    };

    void typeCharacter(juce::juce_wchar character) { characterTyped.emit(character); }
    void pressBackspace() { backspacePressed.emit(); }
    void pressApply() { applyPressed.emit(); }  // nothing here calls it
    void pressDoIt() { doItPressed.emit(); }

    void focusOfChildComponentChanged(FocusChangeType) override;

    Signal<juce::juce_wchar> characterTyped;
    Signal<> backspacePressed, applyPressed, doItPressed;
    Signal<> focusLeft;  // neither the keyboard nor any of its keys has the keyboard focus any more

protected:
    static TouchLookAndFeel* findTouchLook(const juce::Component& component) {
        return dynamic_cast<TouchLookAndFeel*>(&component.getLookAndFeel());
    }
};

}  // namespace Zel
