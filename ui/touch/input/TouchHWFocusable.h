#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include "plugin/signals/Property.h"
#include "ui/touch/input/HWFocusable.h"

namespace Zel {

// A focusable component, with the look of the highlight that its nearest container draws around it.
class TouchHWFocusable : public HWFocusable {
public:
    TouchHWFocusable();

    void setHighlightMargins(int left, int top, int right, int bottom) {
        highlightMargins = {top, left, bottom, right};
    }

    Property<bool> focusEnabled{true};  // follows the control's enablement
    juce::Colour highlightFillColour, highlightOutlineColour;
    bool hideHighlight = false;
    float outlineThickness = 1.0f;
    float fillInset = 4.0f;
    juce::BorderSize<int> highlightMargins{15};  // how far the highlight reaches beyond the control

private:
    void repaintFocusIndicator() final;
};

// Paints the focus highlight of the controls in it: over its own background and under its children.
class TouchHWFocusablesContainer : public HWFocusablesContainer, public juce::Component {
public:
    void paint(juce::Graphics& g) override;
    void focusOfChildComponentChanged(FocusChangeType cause) override;

    // Where the highlight of a control lies; empty unless this is the control's nearest container.
    juce::Rectangle<int> getHighlightArea(const TouchHWFocusable& focusable) const;

protected:
    virtual void paintBelowFocusHighlight(juce::Graphics& g) {}
    virtual void paintAboveFocusHighlight(juce::Graphics& g) {}
    virtual bool shouldDrawFocusHighlight(juce::Graphics& g) { return true; }

private:
    void paintFocusHighlight(juce::Graphics& g);
};

}  // namespace Zel
