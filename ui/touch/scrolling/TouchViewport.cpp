#include "ui/touch/scrolling/TouchViewport.h"

#include "ui/touch/scrolling/TouchScrollBar.h"

namespace Zel {

void ViewportWithPositionReporting::visibleAreaChanged(const juce::Rectangle<int>& area) {
    viewX.set(area.getX());
    viewY.set(area.getY());
    viewWidth.set(area.getWidth());
    viewHeight.set(area.getHeight());
    viewArea.set(area);

    const juce::Component* content = getViewedComponent();
    const auto publishFraction = [](Published<float>& fraction, int visible, int total) {
        const float quotient = float(visible) / float(total);
        if (!std::isnan(quotient)) fraction.set(quotient);
    };
    if (content) {
        publishFraction(visibleFractionX, area.getWidth(), content->getWidth());
        publishFraction(visibleFractionY, area.getHeight(), content->getHeight());
    }

    const auto proportion = [](int position, int range) {
        return range != 0 ? float(position) / float(range) : -1.0f;
    };
    scrollProportionX.set(content ? proportion(-content->getX(), content->getWidth() - getWidth()) : -1.0f);
    scrollProportionY.set(content ? proportion(-content->getY(), content->getHeight() - getHeight()) : -1.0f);
    visibleAreaChangedSignal.emit();
}

TouchViewport::TouchViewport() {
    recreateScrollbars();  // the base's constructor can't reach our createScrollBarComponent
    setScrollBarsShown(true, false);
    setScrollBarThickness(scrollBarThickness);
    setScrollOnDragMode(ScrollOnDragMode::never);
}

juce::ScrollBar* TouchViewport::createScrollBarComponent(bool isVertical) {
    return isVertical ? new TouchJuceScrollBar(true) : Viewport::createScrollBarComponent(false);
}

void TouchViewport::setScrollBarColours(juce::Colour background, juce::Colour thumb) {
    static_cast<TouchJuceScrollBar&>(getVerticalScrollBar()).display.setColours(background, thumb);
}

}  // namespace Zel
