#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include "plugin/signals/Property.h"
#include "ui/binding/core/DataModelElementAccessor.h"
#include "ui/touch/connectables/ResolvedHandles.h"

namespace Zel {

class PageAssets;

// The base of every control on a page. It places itself in its parent as its BoundsData say, and shows or
// hides by the validity of its elements and by the focus. Message thread.
//
// The page builder constructs a control from (const BoundsData&, const Data&, PageAssets&, const
// ResolvedHandles&), where Data is the control's record; overlays also get their actions and an
// OverlaySupport. None of the four outlives the constructor. A subclass that connects to signals adds
// TypedSignalListener<void>.
class ConnectableComponent : public juce::Component, public TypedSignalListener<ConnectableComponent> {
public:
    using AcceptsFocus = BoundsData::AcceptsFocus;

    ConnectableComponent(const juce::String& name, const ResolvedHandles& handles, const BoundsData& bounds);
    ~ConnectableComponent() override;

    void setFocussed(bool isFocussed) { focussed.set(isFocussed); }
    virtual bool isAvailable() const { return true; }

    const AcceptsFocus acceptsHWFocusValue;
    // That value while the control is visible and has a valid, writable element; else No.
    Property<AcceptsFocus> focusAcceptance{AcceptsFocus::No};
    // Only a control whose value is Yes emits these two.
    Signal<> focusRequested;    // the mouse was pressed on it
    Signal<bool> hoverChanged;  // the mouse entered or left it

    Property<bool> active;        // visible, inside an active parent
    Property<bool> parentActive;  // set by the control's holder
    Property<bool> focussed;

    // Overrides must call these.
    void visibilityChanged() override;
    void parentHierarchyChanged() override;
    void parentSizeChanged() override;

protected:
    const BoundsData& getBoundsData() const { return boundsData; }
    // Repaints the area, or the whole control if it lies inside a RepaintManager.
    void repaintArea(juce::Rectangle<int> area);
    // Counts presses and hovering on a component outside this one, such as its touch target, as its own.
    void reportMouseOf(juce::Component& other);

private:
    // Watches every element that the control or its bounds name.
    class InvalidHandleListener final : private ElementChangeListener {
    public:
        InvalidHandleListener(ConnectableComponent& control, const ResolvedHandles& handles);

        bool isDataValid() const;
        bool hasWritableElement() const;

    private:
        void handleChange(ElementChange change, const ElementPointer&) override;

        ConnectableComponent& control;
        std::vector<DataModelElementAccessor> bound, invalidating;
    };

    class FocusGrabberMouseListener final : public juce::MouseListener {
    public:
        explicit FocusGrabberMouseListener(ConnectableComponent& control) : control(control) {}

        void mouseDown(const juce::MouseEvent&) override { control.focusRequested.emit(); }
        void mouseEnter(const juce::MouseEvent&) override { control.hoverChanged.emit(true); }
        void mouseExit(const juce::MouseEvent&) override { control.hoverChanged.emit(false); }

    private:
        ConnectableComponent& control;
    };

    void updateVisibility();
    void updateFocusAcceptance();
    void updateActive() { active.set(parentActive.get() && isVisible()); }
    void applyBounds();

    const BoundsData boundsData;
    InvalidHandleListener invalidHandleListener;
    FocusGrabberMouseListener focusGrabber{*this};
    std::vector<SafePointer<juce::Component>> mouseSources;  // where the grabber is registered
};

// Stands where a page names a custom component that no file defines. It binds and draws nothing.
class ConnectableNullComponent final : public ConnectableComponent {
public:
    explicit ConnectableNullComponent(const BoundsData& bounds) : ConnectableComponent({}, {}, bounds) {}
};

}  // namespace Zel
