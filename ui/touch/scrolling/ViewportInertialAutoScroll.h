#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include "plugin/signals/Property.h"

namespace Zel {

enum class ScrollAxes { Horizontal = 1, Vertical = 2, Both = 3 };

// Lets a viewport coast after a flick. Velocities are in pixels per second, positive towards the content's
// end.
class ViewportInertialAutoScroll final : private juce::Timer {
public:
    ViewportInertialAutoScroll(juce::Viewport& viewport, ScrollAxes axes) : viewport(viewport), axes(axes) {}

    void start(juce::Point<float> flickVelocity);
    void stop();
    bool isMoving() const { return isTimerRunning(); }

    Property<bool> active{false};  // from start to stop, even after the motion has run out
    Property<float> velocityX{0.0f}, velocityY{0.0f};

private:
    void timerCallback() override;

    juce::Viewport& viewport;
    const ScrollAxes axes;
    juce::Point<float> position;
    int remainingTicks = 0;
};

// Measures a finger's speed and hands it to the inertial scroll when the finger is lifted in motion.
class DragVelocityTracker {
public:
    explicit DragVelocityTracker(ViewportInertialAutoScroll& inertia) : inertia(inertia) {}

    void reset(juce::Point<int> position, juce::Time time);  // also stops the inertial scroll
    void update(juce::Point<int> position, juce::Time time);
    void release(juce::Time time);

private:
    ViewportInertialAutoScroll& inertia;
    juce::Point<int> lastPosition;
    juce::Time lastTime;
    juce::Point<float> velocity;  // of the view, so against the finger
};

}  // namespace Zel
