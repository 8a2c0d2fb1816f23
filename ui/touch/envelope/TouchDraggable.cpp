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

juce::Point<int> TouchDraggable::distanceInParent(const TouchDragInfo& drag) const {
    const juce::Point<int> onScreen(drag.distanceX, drag.distanceY);
    const Component* parent = getParentComponent();
    if (!parent) return onScreen;
    const auto origin = drag.screenPosition - onScreen.toFloat();
    return (parent->getLocalPoint(nullptr, drag.screenPosition) - parent->getLocalPoint(nullptr, origin))
        .roundToInt();
}

void TouchDraggable::touchDragged(const TouchDragInfo& drag) {
    if (!dragStart) dragStart = getPosition();
    setTopLeftPosition(dragLimits.get().clamp(*dragStart + distanceInParent(drag)));
}

}  // namespace Zel
