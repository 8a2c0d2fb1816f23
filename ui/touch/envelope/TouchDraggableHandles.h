#pragma once

#include "ui/touch/envelope/HandleValueMapper.h"
#include "ui/touch/envelope/TouchDraggable.h"
#include "ui/touch/values/RangedUIControl.h"

namespace Zel {

// A draggable whose position in its drag area shows a value. gestureActive is true from the first drag step
// to the release. T is float or a point.
template <class T>
class TouchDraggableControl : public TouchDraggable, public RangedUIControl<T> {
public:
    using RangedUIControl<T>::RangedUIControl;

    Signal<> dragged;  // after every drag step

protected:
    virtual T valueFromPosition() const = 0;

    void touchReleased(const juce::MouseEvent& event) override;
    void touchDragged(const TouchDragInfo& drag) override;
};

extern template class TouchDraggableControl<float>;
extern template class TouchDraggableControl<juce::Point<float>>;

// A handle that moves along one axis and holds a value from 0 to 1.
class TouchDraggableHandle : public TouchDraggableControl<float> {
public:
    enum class Axis { Horizontal, Vertical };
    enum class Direction { Normal, Reversed };  // normally, the value grows to the right or upwards

    explicit TouchDraggableHandle(Axis axis, Direction direction = Direction::Normal,
                                  const HandleValueMapper* mapper = nullptr);

    void valueChanged() override;  // moves the handle to its value

    Signal<> pressed;
    const Axis axis;
    // A change of these two shows when the handle is next placed.
    Direction direction;
    const HandleValueMapper* mapper;  // not owned; may be null

protected:
    void touchPressed(const juce::MouseEvent&) override { pressed.emit(); }

private:
    float valueFromPosition() const override;
};

// A handle that moves in the plane and holds a point from (0, 0) to (1, 1).
class TouchDraggableXYHandle : public TouchDraggableControl<juce::Point<float>> {
public:
    explicit TouchDraggableXYHandle(bool invertsX = false, bool invertsY = false,
                                    const HandleValueMapper* xMapper = nullptr,
                                    const HandleValueMapper* yMapper = nullptr);

    void valueChanged() override;  // moves the handle to its value

    // Unless inverted, the value grows to the right and upwards. Inverting an axis mirrors its value, so the
    // handle stays in place.
    Property<bool> invertX, invertY;
    Property<const HandleValueMapper*> mapperX, mapperY;  // not owned; may be null

private:
    juce::Point<float> valueFromPosition() const override;
};

}  // namespace Zel
