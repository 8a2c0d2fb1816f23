#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include "plugin/signals/Property.h"

namespace Zel {

// A viewport that publishes its visible area.
class ViewportWithPositionReporting : public juce::Viewport, public TypedSignalListener<void> {
public:
    template <class T>
    using Published = Property<T, LockingPolicies::RecursiveMutexLocking>;

    void visibleAreaChanged(const juce::Rectangle<int>& area) override;

    Published<int> viewX, viewY, viewWidth, viewHeight;
    Published<juce::Rectangle<int>> viewArea;
    Published<float> visibleFractionX, visibleFractionY;                  // of the content's size
    Published<float> scrollProportionX{-1.0f}, scrollProportionY{-1.0f};  // 0 to 1; -1 with nothing to scroll
    Signal<void, LockingPolicies::RecursiveMutexLocking> visibleAreaChangedSignal;
};

// Scrolls vertically and shows a thin, fading scroll bar. A ViewportDragScroller makes it follow a finger.
class TouchViewport : public ViewportWithPositionReporting {
public:
    static constexpr int scrollBarThickness = 12;

    TouchViewport();

    void setScrollBarColours(juce::Colour background, juce::Colour thumb);

private:
    juce::ScrollBar* createScrollBarComponent(bool isVertical) override;
};

}  // namespace Zel
