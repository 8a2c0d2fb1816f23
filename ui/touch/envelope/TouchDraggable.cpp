#include "ui/touch/envelope/TouchDraggable.h"

namespace Zel {

juce::Point<int> TouchDraggable::DragLimits::clamp(juce::Point<int> corner) const {
    // std::clamp and jlimit reject crossed limits.
    const auto limit = [](int number, int low, int high) {
        return number < low ? low : std::min(number, high);
    };
    return {limit(corner.x, minX, maxX), limit(corner.y, minY, maxY)};
}

TouchDraggable::DragLimits TouchDraggable::getAreaLimits() const {
    return {dragArea.getX(), dragArea.getRight() - getWidth(), dragArea.getY(),
            dragArea.getBottom() - getHeight()};
}

void TouchDraggable::touchDragged(const TouchDragInfo& drag) {
    if (!dragStart) dragStart = getPosition();
    const Component* const parent = getParentComponent();
    const auto distance = drag.distanceIn(parent ? *parent : *this).roundToInt();
    setTopLeftPosition(dragLimits.get().clamp(*dragStart + distance));
}

}  // namespace Zel
