#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <cstdint>

#include "plugin/signals/Trackable.h"

namespace Zel {

// The gestures that a TouchGesturesProcessor reports. Combine them with |.
enum class TouchGestureFlags : uint8_t {
    Press = 0x01,
    Release = 0x02,
    Tap = 0x04,        // reported at a release inside the component
    DoubleTap = 0x08,  // also reports single taps, delayed by the double-click timeout
    LongPress = 0x10,
    Drag = 0x20,
    TwoTouch = 0x40,
    All = 0x7f,
};

constexpr TouchGestureFlags operator|(TouchGestureFlags a, TouchGestureFlags b) {
    return TouchGestureFlags(uint8_t(a) | uint8_t(b));
}

struct TouchDragInfo {
    // How far the pointer has moved, in the coordinates of a component: since the press, and since the last
    // drag event.
    juce::Point<float> distanceIn(const juce::Component& component) const {
        return between(component, start);
    }
    juce::Point<float> deltaIn(const juce::Component& component) const {
        return between(component, previous);
    }

    juce::Point<float> start, previous, position;  // on the screen
    bool isInside = false;                         // of the watched component
    juce::ModifierKeys mods;

private:
    juce::Point<float> between(const juce::Component& component, juce::Point<float> from) const {
        return component.getLocalPoint(nullptr, position) - component.getLocalPoint(nullptr, from);
    }
};

// The rectangles that two fingers span on the screen.
struct TwoTouchInfo {
    juce::Rectangle<int> startArea, currentArea;
};

// An event may come from a child or from a touch target: convert it with getEventRelativeTo.
class TouchGesturesListener : public Trackable {
public:
    virtual ~TouchGesturesListener() = default;

    virtual void touchPressed(const juce::MouseEvent& event) {}
    virtual void touchReleased(const juce::MouseEvent& event) {}
    virtual void touchTapped() {}
    virtual void touchDoubleTapped() {}
    virtual void touchLongPressed(bool stillInside) {}
    virtual void touchDragged(const TouchDragInfo& drag) {}
    virtual void twoTouchStarted(const TwoTouchInfo& touches) {}
    virtual void twoTouchMoved(const TwoTouchInfo& touches) {}
    virtual void twoTouchEnded() {}
};

}  // namespace Zel
