#include "ui/touch/input/TouchGesturesProcessor.h"

namespace Zel {

namespace {

constexpr int longPressMilliseconds = 1000;

// MouseEvent::getScreenPosition rounds in local coordinates first, which loses pixels in a scaled component.
juce::Point<float> onScreen(const juce::MouseEvent& event, juce::Point<float> position) {
    return event.eventComponent->localPointToGlobal(position);
}

}  // namespace

TouchGesturesProcessor::TouchGesturesProcessor(juce::Component* watched, TouchGestureFlags flags,
                                               bool includeChildren)
    : watched(watched), flags(flags), includeChildren(includeChildren) {
    setEnabledState(true);
}

TouchGesturesProcessor::~TouchGesturesProcessor() {
    for (auto& component : listenedTo)
        if (component) component->removeMouseListener(this);
}

void TouchGesturesProcessor::addListener(TouchGesturesListener* listener, bool atEnd) {
    listeners->addListener(listener, atEnd);
}

void TouchGesturesProcessor::removeListener(TouchGesturesListener* listener) {
    listeners->removeListener(listener);
}

void TouchGesturesProcessor::watchComponent(juce::Component* component) {
    if (!component) return;
    unwatchComponent(component);
    component->addMouseListener(this, includeChildren);
    listenedTo.emplace_back(component);
    stopTimers();
}

void TouchGesturesProcessor::unwatchComponent(juce::Component* component) {
    if (!component) return;
    component->removeMouseListener(this);
    std::erase_if(listenedTo, [&](const auto& entry) { return entry.getComponent() == component; });
}

void TouchGesturesProcessor::enabledChanged(bool enabled) {
    if (enabled) return watchComponent(watched);

    // The release of a running gesture will never arrive.
    unwatchComponent(watched);
    stopTimers();
    lastDragPosition.reset();
    fingers = {};
    longPressFired = pressedInside = twoTouchActive = false;
}

void TouchGesturesProcessor::stopTimers() {
    stopTimer(longPressTimer);
    stopTimer(tapTimer);
}

template <class Operation, class... Arguments>
bool TouchGesturesProcessor::report(Operation operation, const Arguments&... arguments) {
    const TrackingPointer<TouchGesturesProcessor> self(this);
    const auto keptAlive = listeners;
    keptAlive->notify(operation, arguments...);
    return self.get() != nullptr;
}

bool TouchGesturesProcessor::isInside(const juce::MouseEvent& event) const {
    return watched && watched->contains(event.getEventRelativeTo(watched).position);
}

void TouchGesturesProcessor::mouseDown(const juce::MouseEvent& event) {
    if (!watched) return;
    const auto position = onScreen(event, event.position);
    pressedInside = true;
    if (wants(TouchGestureFlags::Press) && !report(&TouchGesturesListener::touchPressed, event)) return;
    if (wants(TouchGestureFlags::LongPress)) startTimer(longPressTimer, longPressMilliseconds);
    if (!lastDragPosition) lastDragPosition = position;  // a second finger keeps the first one's origin
    fingerPressed(event.source.getIndex(), position.roundToInt());
}

void TouchGesturesProcessor::mouseDrag(const juce::MouseEvent& event) {
    if (!watched) return;
    stopTimer(tapTimer);
    juce::Component* pressed = event.originalComponent;
    pressedInside = pressed->getLocalBounds().contains(event.getEventRelativeTo(pressed).position.toInt());
    if (!wants(TouchGestureFlags::Drag | TouchGestureFlags::TwoTouch)) return;

    stopTimer(longPressTimer);
    if (longPressFired) return;
    const TouchDragInfo drag = advanceDrag(event);
    if (wants(TouchGestureFlags::Drag) && !report(&TouchGesturesListener::touchDragged, drag)) return;
    fingerMoved(event.source.getIndex(), drag.position.roundToInt());
}

TouchDragInfo TouchGesturesProcessor::advanceDrag(const juce::MouseEvent& event) {
    const auto position = onScreen(event, event.position);
    const auto start = onScreen(event, event.mouseDownPosition);
    const auto previous = std::exchange(lastDragPosition, position).value_or(start);
    return {start, previous, position, isInside(event), event.mods};
}

void TouchGesturesProcessor::mouseUp(const juce::MouseEvent& event) {
    if (!watched) return;
    const bool releasedInside = isInside(event);
    pressedInside = false;
    if (wants(TouchGestureFlags::Release) && !report(&TouchGesturesListener::touchReleased, event)) return;
    stopTimer(longPressTimer);
    lastDragPosition.reset();

    if (longPressFired) {
        longPressFired = false;
    } else if (wants(TouchGestureFlags::DoubleTap)) {
        if (!isTimerRunning(tapTimer)) startTimer(tapTimer, juce::MouseEvent::getDoubleClickTimeout());
    } else if (wants(TouchGestureFlags::Tap) && releasedInside) {
        if (!report(&TouchGesturesListener::touchTapped)) return;
    }
    fingerReleased(event.source.getIndex());
}

void TouchGesturesProcessor::mouseDoubleClick(const juce::MouseEvent&) {
    if (!watched) return;
    stopTimer(tapTimer);
    if (wants(TouchGestureFlags::DoubleTap)) report(&TouchGesturesListener::touchDoubleTapped);
}

void TouchGesturesProcessor::timerCallback(int timerId) {
    stopTimer(timerId);
    if (!watched) return;
    if (timerId == longPressTimer) {
        longPressFired = true;
        report(&TouchGesturesListener::touchLongPressed, bool(pressedInside));
    } else {
        report(&TouchGesturesListener::touchTapped);
    }
}

bool TouchGesturesProcessor::tracksFinger(int sourceIndex) const {
    return wants(TouchGestureFlags::TwoTouch) && (sourceIndex == 1 || sourceIndex == 2);
}

int TouchGesturesProcessor::countActiveTouches() const {
    return int(fingers[0].has_value()) + int(fingers[1].has_value());
}

void TouchGesturesProcessor::fingerPressed(int sourceIndex, juce::Point<int> screenPosition) {
    if (!tracksFinger(sourceIndex)) return;
    fingers[size_t(sourceIndex - 1)] = screenPosition;
    if (countActiveTouches() < 2) return;
    twoTouchActive = true;
    twoTouch.startArea = twoTouch.currentArea = {*fingers[0], *fingers[1]};
    report(&TouchGesturesListener::twoTouchStarted, TwoTouchInfo(twoTouch));
}

void TouchGesturesProcessor::fingerMoved(int sourceIndex, juce::Point<int> screenPosition) {
    if (!tracksFinger(sourceIndex)) return;
    fingers[size_t(sourceIndex - 1)] = screenPosition;
    if (countActiveTouches() < 2) return;
    twoTouch.currentArea = {*fingers[0], *fingers[1]};
    report(&TouchGesturesListener::twoTouchMoved, TwoTouchInfo(twoTouch));
}

void TouchGesturesProcessor::fingerReleased(int sourceIndex) {
    if (!tracksFinger(sourceIndex)) return;
    fingers[size_t(sourceIndex - 1)].reset();
    if (std::exchange(twoTouchActive, false)) report(&TouchGesturesListener::twoTouchEnded);
}

}  // namespace Zel
