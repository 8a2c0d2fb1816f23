#include "ui/touch/scrolling/ViewportInertialAutoScroll.h"

namespace Zel {

namespace {

// A velocity is measured over at least the first of these, and is out of date after the second.
constexpr juce::int64 shortestSampleMilliseconds = 50, longestSampleMilliseconds = 100;
constexpr float slowestFlick = 5.0f;  // pixels per second

}  // namespace

void ViewportInertialAutoScroll::start(juce::Point<float> flickVelocity) {
    position = viewport.getViewPosition().toFloat();
    velocityX.set(axes != ScrollAxes::Vertical ? 0.5f * flickVelocity.x : 0.0f);
    velocityY.set(axes != ScrollAxes::Horizontal ? 0.5f * flickVelocity.y : 0.0f);
    remainingTicks = 120;
    active.set(true);
    startTimer(50);
}

void ViewportInertialAutoScroll::stop() {
    active.set(false);
    stopTimer();
}

void ViewportInertialAutoScroll::timerCallback() {
    const juce::Point<float> step(velocityX.get() / 6.0f, velocityY.get() / 6.0f);
    position += step;
    velocityX.set(velocityX.get() - step.x);  // a listener may call stop
    velocityY.set(velocityY.get() - step.y);
    if (active.get()) viewport.setViewPosition(position.toInt());
    if (--remainingTicks == 0 || (std::abs(step.x) < 0.5f && std::abs(step.y) < 0.5f)) stopTimer();
}

void DragVelocityTracker::reset(juce::Point<int> position, juce::Time time) {
    lastPosition = position;
    lastTime = time;
    velocity = {};
    inertia.stop();
}

void DragVelocityTracker::update(juce::Point<int> position, juce::Time time) {
    const juce::int64 elapsed = time.toMilliseconds() - lastTime.toMilliseconds();
    if (elapsed > longestSampleMilliseconds) return reset(position, time);
    if (position == lastPosition || elapsed < shortestSampleMilliseconds) return;
    velocity = ((lastPosition - position).toDouble() / (double(elapsed) * 0.001)).toFloat();
    lastPosition = position;
    lastTime = time;
}

void DragVelocityTracker::release(juce::Time time) {
    if (time.toMilliseconds() - lastTime.toMilliseconds() > longestSampleMilliseconds) return;
    if (std::abs(velocity.x) > slowestFlick || std::abs(velocity.y) > slowestFlick) inertia.start(velocity);
}

}  // namespace Zel
