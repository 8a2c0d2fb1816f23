#include "ui/touch/envelope/TouchDraggableHandles.h"

namespace Zel {

namespace {

// The pixels over which one coordinate of a handle's corner moves.
struct HandleTrack {
    int first, last;
    bool growsTowardsFirst;  // true where the value grows leftwards or upwards

    int length() const { return last - first; }
    int pixelAt(float position) const {
        const int offset = int(std::ceil(float(length()) * position));
        return growsTowardsFirst ? last - offset : first + offset;
    }
};

float valueOnPlaneAxis(const HandleTrack& track, int pixel, const HandleValueMapper* mapper) {
    if (track.length() == 0) return 0.0f;
    const float share = std::clamp(float(pixel - track.first) / float(track.length()), 0.0f, 1.0f);
    const float position = track.growsTowardsFirst ? 1.0f - share : share;
    return mapper ? mapper->toValue(position, float(track.first), float(track.last)) : position;
}

int pixelOnPlaneAxis(const HandleTrack& track, float position, const HandleValueMapper* mapper) {
    return track.pixelAt(mapper ? mapper->toPosition(position, float(track.first), float(track.last))
                                : position);
}

float shareOfRange(float value, float min, float max) {
    return max == min ? 1.0f : float((double(value) - min) / (double(max) - min));
}

}  // namespace

template <class T>
void TouchDraggableControl<T>::touchReleased(const juce::MouseEvent& event) {
    TouchDraggable::touchReleased(event);
    this->gestureActive.set(false);
}

// Listeners reach the host, which may close the editor.
template <class T>
void TouchDraggableControl<T>::touchDragged(const TouchDragInfo& drag) {
    const SafePointer<Component> alive(this);
    this->gestureActive.set(true);
    if (!alive) return;
    TouchDraggable::touchDragged(drag);
    this->setValue(valueFromPosition(), Notification::Send);
    if (!alive) return;
    this->valueChanged();  // a step that leaves the value as it was must not leave the handle beside it
    dragged.emit();
}

template class TouchDraggableControl<float>;
template class TouchDraggableControl<juce::Point<float>>;

TouchDraggableHandle::TouchDraggableHandle(Axis axis, Direction direction, const HandleValueMapper* mapper)
    : TouchDraggableControl(0.0f, 1.0f), axis(axis), direction(direction), mapper(mapper) {
    setWantsKeyboardFocus(true);
}

float TouchDraggableHandle::valueFromPosition() const {
    const DragLimits limits = getAreaLimits();
    const bool isHorizontal = axis == Axis::Horizontal;
    const int offset = isHorizontal ? getX() - limits.minX : limits.maxY - getY();
    const int range = isHorizontal ? limits.maxX - limits.minX : limits.maxY - limits.minY;
    const float share = float(offset) / float(range != 0 ? range : 1);
    const float position = constrain(direction == Direction::Reversed ? 1.0f - share : share);
    return mapper ? mapper->toValue(position, getMinimum(), getMaximum()) : position;
}

void TouchDraggableHandle::valueChanged() {
    const float share = shareOfRange(getValue(), getMinimum(), getMaximum());
    const float position = mapper ? mapper->toPosition(share, getMinimum(), getMaximum()) : share;
    const DragLimits limits = getAreaLimits();
    const bool isReversed = direction == Direction::Reversed;
    const auto corner = limits.clamp({HandleTrack{limits.minX, limits.maxX, isReversed}.pixelAt(position),
                                      HandleTrack{limits.minY, limits.maxY, !isReversed}.pixelAt(position)});
    setTopLeftPosition(axis == Axis::Horizontal ? corner.withY(limits.minY) : corner.withX(limits.minX));
}

TouchDraggableXYHandle::TouchDraggableXYHandle(bool invertsX, bool invertsY, const HandleValueMapper* xMapper,
                                               const HandleValueMapper* yMapper)
    : TouchDraggableControl({0.0f, 0.0f}, {1.0f, 1.0f}),
      invertX(invertsX),
      invertY(invertsY),
      mapperX(xMapper),
      mapperY(yMapper) {
    invertX.connect(this, [this] { setValue(getValue().withX(1.0f - getValue().x)); });
    invertY.connect(this, [this] { setValue(getValue().withY(1.0f - getValue().y)); });
    for (auto* mapper : {&mapperX, &mapperY}) mapper->connect(this, &TouchDraggableXYHandle::valueChanged);
}

juce::Point<float> TouchDraggableXYHandle::valueFromPosition() const {
    const DragLimits limits = getAreaLimits();
    return {valueOnPlaneAxis({limits.minX, limits.maxX, invertX.get()}, getX(), mapperX.get()),
            valueOnPlaneAxis({limits.minY, limits.maxY, !invertY.get()}, getY(), mapperY.get())};
}

void TouchDraggableXYHandle::valueChanged() {
    const DragLimits limits = getAreaLimits();
    const float x = shareOfRange(getValue().x, getMinimum().x, getMaximum().x);
    const float y = shareOfRange(getValue().y, getMinimum().y, getMaximum().y);
    setTopLeftPosition(
        limits.clamp({pixelOnPlaneAxis({limits.minX, limits.maxX, invertX.get()}, x, mapperX.get()),
                      pixelOnPlaneAxis({limits.minY, limits.maxY, !invertY.get()}, y, mapperY.get())}));
}

}  // namespace Zel
