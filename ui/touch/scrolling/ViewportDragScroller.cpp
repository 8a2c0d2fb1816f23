#include "ui/touch/scrolling/ViewportDragScroller.h"

namespace Zel {

namespace {

constexpr float snappingVelocity = 150.0f;  // pixels per second
constexpr int jumpSwipePixels = 250;

}  // namespace

void DragThresholdDetector::update(int distance) {
    if (!firstDistance) firstDistance = distance;
    if (std::abs(*firstDistance - distance) > thresholdPixels) exceeded.set(true);
}

void DragThresholdDetector::reset() {
    firstDistance.reset();
    exceeded.set(false);
}

ViewportScrollSnapping::ViewportScrollSnapping(Property<bool>& isScrolling,
                                               ViewportInertialAutoScroll& inertia)
    : inertia(inertia) {
    isScrolling.connect(this, &ViewportScrollSnapping::scrollingChanged);
}

void ViewportScrollSnapping::scrollingChanged(bool scrolling) {
    if (scrolling) {
        inertia.velocityX.connect(this, [this](float velocity) {
            if (std::abs(velocity) < snappingVelocity) inertia.stop();
        });
    } else {
        inertia.velocityX.disconnect(this);
        snapped.emit(inertia.velocityX.get() < 0.0f ? Direction::Backward : Direction::Forward);
    }
}

ViewportDragScroller::ViewportDragScroller(juce::Viewport& viewport, ScrollAxes axes)
    : viewport(viewport), axes(axes) {
    snapping.snapped.connect(snapped);
    setEnabledState(true);
}

ViewportDragScroller::~ViewportDragScroller() {
    viewport.removeMouseListener(this);
}

void ViewportDragScroller::enabledChanged(bool enabled) {
    threshold.reset();
    viewStart = viewport.getViewPosition();
    if (enabled)
        viewport.addMouseListener(this, true);
    else
        viewport.removeMouseListener(this);
}

ViewportDragScroller::Pointer ViewportDragScroller::track(const juce::MouseEvent& event) {
    pressedSources.emplace(event.source.getIndex(), event.source);
    std::erase_if(pressedSources, [](const auto& entry) { return !entry.second.isDragging(); });

    const auto local = event.getEventRelativeTo(&viewport);
    return {.position = local.getPosition(),
            .offsetFromPress = local.getOffsetFromDragStart(),
            .time = event.eventTime,
            .sourceIndex = event.source.getIndex(),
            .isTouch = event.source.isTouch(),
            .pressedCount = int(pressedSources.size())};
}

void ViewportDragScroller::pointerPressed(const Pointer& pointer) {
    velocityTracker.reset(pointer.position, pointer.time);
    threshold.reset();
}

void ViewportDragScroller::pointerDragged(const Pointer& pointer) {
    if (!dragEnabled.get()) return;
    if (threshold.exceeded.get()) velocityTracker.update(pointer.position, pointer.time);
    const bool leads = pointer.sourceIndex == 0 || (pointer.isTouch && pointer.sourceIndex == 1) ||
                       pointer.pressedCount == 1;
    if (!leads) return;

    threshold.update(getDragDistance(pointer));
    if (!threshold.exceeded.get()) return anchorAt(pointer);
    isScrolling.set(true);
    scrollWith(pointer);
    jumpIfSwipedAcross(pointer);
}

int ViewportDragScroller::getDragDistance(const Pointer& pointer) const {
    if (axes == ScrollAxes::Both)
        return juce::roundToInt(pointer.offsetFromPress.toFloat().getDistanceFromOrigin());
    return axes == ScrollAxes::Vertical ? pointer.offsetFromPress.y : pointer.offsetFromPress.x;
}

void ViewportDragScroller::anchorAt(const Pointer& pointer) {
    touchStart = pointer.position;
    viewStart = viewport.getViewPosition();
}

void ViewportDragScroller::scrollWith(const Pointer& pointer) {
    const int speed = pointer.pressedCount * pointer.pressedCount * pointer.pressedCount;
    const juce::Point<int> wanted = viewStart - (pointer.position - touchStart) * speed;
    viewport.setViewPosition(axes != ScrollAxes::Vertical ? wanted.x : viewport.getViewPositionX(),
                             axes != ScrollAxes::Horizontal ? wanted.y : viewport.getViewPositionY());
}

void ViewportDragScroller::jumpIfSwipedAcross(const Pointer& pointer) {
    if (axes == ScrollAxes::Both || pointer.pressedCount < 2 || !pointer.isTouch || pointer.sourceIndex != 1)
        return;
    const bool vertical = axes == ScrollAxes::Vertical;
    const int across = vertical ? pointer.position.x - touchStart.x : pointer.position.y - touchStart.y;
    if (std::abs(across) <= jumpSwipePixels) return;
    const double end = across > 0 ? 1.0 : 0.0;
    viewport.setViewPositionProportionately(vertical ? 0.0 : end, vertical ? end : 0.0);
    anchorAt(pointer);
}

void ViewportDragScroller::pointerReleased(const Pointer& pointer) {
    velocityTracker.release(pointer.time);
    threshold.reset();
    if (pointer.pressedCount == 0)
        inertia.active.connectAndCall(this, &ViewportDragScroller::inertiaActiveChanged);
}

void ViewportDragScroller::inertiaActiveChanged(bool active) {
    if (active) return;
    inertia.active.disconnect(this);
    isScrolling.set(false);
}

}  // namespace Zel
