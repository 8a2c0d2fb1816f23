#pragma once

#include <memory>

#include "ui/touch/overlays/TouchOverlayTitlebar.h"
#include "ui/touch/overlays/TouchParentVisibilityWatcher.h"

namespace Zel {

// Something that may offer a row of function keys to a control surface. Nothing here has any.
class TouchFnKeysOwner {
public:
    virtual ~TouchFnKeysOwner() = default;

    virtual juce::Component* getFnKeys() { return nullptr; }
};

// A panel that lies over the page. It only reports what happens; its owner shows and closes it.
class TouchOverlayBase : public TouchHWFocusablesContainer,
                         public TouchFnKeysOwner,
                         public EnableableBase<LockingPolicies::RecursiveMutexLocking> {
public:
    TouchOverlayBase() { backgroundPressedSignal.connect(this, &TouchOverlayBase::requestClose); }

    virtual bool hasOpenSubOverlay() const { return false; }
    virtual void requestClose() {}

    Signal<> backgroundPressedSignal;  // calls requestClose
    Signal<> backgroundPressedNotice;  // follows it, if the overlay still exists
};

// An overlay with a title bar above its content.
class TouchOverlay : public TouchOverlayBase {
public:
    explicit TouchOverlay(const juce::String& initialTitle = {});

    virtual TouchOverlayTitlebar* getTitlebar();  // is made on first use
    void addToContent(juce::Component* component) { content.addAndMakeVisible(component); }
    juce::Rectangle<int> getContentBounds() const { return content.getBounds(); }

    HWFocusable* getRememberedHWFocusable() override { return rememberedFocus; }
    void resized() override;
    void mouseDown(const juce::MouseEvent& event) override;
    void focusOfChildComponentChanged(FocusChangeType cause) override;

    Signal<> focusLeftSignal;  // the keyboard focus has moved to something else in the same window
    Property<juce::String> title, subtitle;

protected:
    virtual void contentResized(int width, int height) {}

    TrackingPointer<HWFocusable> rememberedFocus;

    // For the title bar's editor, if it has one. They are handed over at the first layout.
    juce::String editorText, editorAllowedCharacters;
    int editorMaxLength = 128;

private:
    using ContentHolder = TouchHWFocusablesContainer;

    void attachTitlebar();
    void reportIfFocusLeft();

    std::unique_ptr<TouchOverlayTitlebar> defaultTitlebar;
    SafePointer<TouchOverlayTitlebar> shownTitlebar;  // null before the first layout
    ContentHolder content;
    TouchParentVisibilityWatcher parentWatcher{*this};
    bool focusLeftReported = false;
};

}  // namespace Zel
