#pragma once

#include <optional>

#include "plugin/signals/Property.h"
#include "ui/touch/input/TouchGesturesProcessor.h"

namespace Zel {

// A component that follows the pointer within limits, whatever the scale of its parent. Message thread.
class TouchDraggable : public juce::Component {
public:
    // The range of the top-left corner. An area that is smaller than the component gives crossed limits.
    struct DragLimits {
        int minX = 0, maxX = 0, minY = 0, maxY = 0;

        juce::Point<int> clamp(juce::Point<int> corner) const;
        bool operator==(const DragLimits&) const = default;
    };

    TouchDraggable() { gestures.addListener(&gesturesListener); }

    // The area in which the position is measured, in the parent's coordinates.
    virtual void setDragArea(const juce::Rectangle<int>& area) { dragArea = area; }
    juce::Rectangle<int> getDragArea() const { return dragArea; }
    void setDragLimits(const DragLimits& limits) { dragLimits.set(limits); }

    juce::Point<float> getCentre() const { return getBounds().toFloat().getCentre(); }

    ConstProperty<DragLimits, TouchDraggable> dragLimits;

protected:
    // The limits that keep the component inside its drag area.
    DragLimits getAreaLimits() const;

    virtual void touchPressed(const juce::MouseEvent&) {}
    virtual void touchReleased(const juce::MouseEvent&) { dragStart.reset(); }
    virtual void touchDragged(const TouchDragInfo& drag);

private:
    struct InternalGesturesListener final : TouchGesturesListener {
        explicit InternalGesturesListener(TouchDraggable& owner) : owner(owner) {}

        void touchPressed(const juce::MouseEvent& event) override { owner.touchPressed(event); }
        void touchReleased(const juce::MouseEvent& event) override { owner.touchReleased(event); }
        void touchDragged(const TouchDragInfo& drag) override { owner.touchDragged(drag); }

        TouchDraggable& owner;
    };

    juce::Rectangle<int> dragArea;
    std::optional<juce::Point<int>> dragStart;  // the corner before the drag that is under way
    TouchGesturesProcessor gestures{
        this, TouchGestureFlags::Press | TouchGestureFlags::Release | TouchGestureFlags::Drag};
    InternalGesturesListener gesturesListener{*this};
};

}  // namespace Zel
