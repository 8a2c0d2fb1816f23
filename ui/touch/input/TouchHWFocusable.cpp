#include "ui/touch/input/TouchHWFocusable.h"

#include "ui/touch/look/TouchLookAndFeel.h"
#include "ui/touch/values/TouchPalette.h"

namespace Zel {

TouchHWFocusable::TouchHWFocusable()
    : highlightFillColour(TouchPalette::whiteAlpha10), highlightOutlineColour(TouchPalette::red) {}

// JUCE doesn't notify a container when the focus moves between two of its children.
void TouchHWFocusable::repaintFocusIndicator() {
    auto* control = dynamic_cast<juce::Component*>(this);
    if (auto* container =
            control ? control->findParentComponentOfClass<TouchHWFocusablesContainer>() : nullptr)
        container->repaint(container->getHighlightArea(*this).expanded(int(std::ceil(outlineThickness))));
}

void TouchHWFocusablesContainer::paint(juce::Graphics& g) {
    paintBelowFocusHighlight(g);
    if (shouldDrawFocusHighlight(g)) paintFocusHighlight(g);
    paintAboveFocusHighlight(g);
}

void TouchHWFocusablesContainer::focusOfChildComponentChanged(FocusChangeType cause) {
    repaint();
    if (auto* parent = getParentComponent()) parent->focusOfChildComponentChanged(cause);
}

juce::Rectangle<int> TouchHWFocusablesContainer::getHighlightArea(const TouchHWFocusable& focusable) const {
    auto* control = dynamic_cast<const juce::Component*>(&focusable);
    if (!control || control->findParentComponentOfClass<HWFocusablesContainer>() != this) return {};
    const auto area = focusable.highlightMargins.addedTo(getLocalArea(control, control->getLocalBounds()));
    return area.getIntersection(getLocalBounds().reduced(int(focusable.outlineThickness * 0.5f)));
}

void TouchHWFocusablesContainer::paintFocusHighlight(juce::Graphics& g) {
    auto* focus = dynamic_cast<TouchHWFocusable*>(HWFocusable::getCurrentHWFocus());
    auto* control = dynamic_cast<juce::Component*>(focus);
    if (!control || focus->hideHighlight) return;
    const auto area = getHighlightArea(*focus);
    if (area.isEmpty() || !control->isShowing()) return;
    TouchLookAndFeel::getFor(*this)->drawFocusHighlight(g, focus->highlightFillColour,
                                                        focus->highlightOutlineColour, area, focus->fillInset,
                                                        focus->outlineThickness);
}

}  // namespace Zel
