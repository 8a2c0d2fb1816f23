#pragma once

#include <map>
#include <optional>

#include "ui/touch/input/EnableableBase.h"
#include "ui/touch/scrolling/ViewportInertialAutoScroll.h"

namespace Zel {

// Tells a drag that scrolls from a press that wobbles.
class DragThresholdDetector {
public:
    static constexpr int thresholdPixels = 30;

    void update(int distance);  // measures from the first distance after a reset
    void reset();

    Property<bool, LockingPolicies::RecursiveMutexLocking> exceeded{false};

private:
    std::optional<int> firstDistance;
};

// Cuts a horizontal inertial scroll short once it is slow, so that a listener can snap to the nearest page.
class ViewportScrollSnapping : public TypedSignalListener<void> {
public:
    enum class Direction { Forward, Backward };  // in which the scroll ended; Forward if it didn't move

    ViewportScrollSnapping(Property<bool>& isScrolling, ViewportInertialAutoScroll& inertia);

    Signal<Direction, LockingPolicies::RecursiveMutexLocking> snapped;

private:
    void scrollingChanged(bool scrolling);

    ViewportInertialAutoScroll& inertia;
};

// Makes a viewport's content follow a finger, and coast after a flick. More fingers scroll faster, and a wide
// swipe across with two of them jumps to an end. It starts enabled, and the viewport outlives it.
class ViewportDragScroller final : public EnableableBase<LockingPolicies::RecursiveMutexLocking>,
                                   private juce::MouseListener {
public:
    // What the scroller needs of a mouse or touch event.
    struct Pointer {
        juce::Point<int> position;  // in the viewport
        juce::Point<int> offsetFromPress;
        juce::Time time;
        int sourceIndex = 0;
        bool isTouch = false;
        int pressedCount = 1;  // of all sources that are down after this event
    };

    ViewportDragScroller(juce::Viewport& viewport, ScrollAxes axes);
    ~ViewportDragScroller() override;

    // The mouse handlers call these.
    void pointerPressed(const Pointer& pointer);
    void pointerDragged(const Pointer& pointer);
    void pointerReleased(const Pointer& pointer);

    const ViewportInertialAutoScroll& getInertia() const { return inertia; }

    Signal<ViewportScrollSnapping::Direction> snapped;
    Property<bool> dragEnabled{true};
    Property<bool> isScrolling{false};  // until the last finger is up and the inertial scroll is inactive

private:
    void enabledChanged(bool enabled) override;
    void mouseDown(const juce::MouseEvent& event) override { pointerPressed(track(event)); }
    void mouseDrag(const juce::MouseEvent& event) override { pointerDragged(track(event)); }
    void mouseUp(const juce::MouseEvent& event) override { pointerReleased(track(event)); }

    Pointer track(const juce::MouseEvent& event);
    int getDragDistance(const Pointer& pointer) const;
    void anchorAt(const Pointer& pointer);
    void scrollWith(const Pointer& pointer);
    void jumpIfSwipedAcross(const Pointer& pointer);
    void inertiaActiveChanged(bool active);

    juce::Viewport& viewport;
    const ScrollAxes axes;
    ViewportInertialAutoScroll inertia{viewport, axes};
    ViewportScrollSnapping snapping{isScrolling, inertia};
    DragVelocityTracker velocityTracker{inertia};
    DragThresholdDetector threshold;
    juce::Point<int> touchStart, viewStart;
    std::map<int, juce::MouseInputSource> pressedSources;  // by their index
};

}  // namespace Zel
