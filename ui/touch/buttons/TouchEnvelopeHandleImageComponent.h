#pragma once

#include "ui/touch/buttons/TouchImageComponent.h"

namespace Zel {

// A handle of the envelope editor: a disc or a square with a letter. Whoever changes a field repaints.
class TouchEnvelopeHandleImageComponent : public TouchTextImageComponent {
public:
    enum class Shape { Circle, Square };

    TouchEnvelopeHandleImageComponent(const juce::String& text, float textHeight);

    void paint(juce::Graphics& g) override;

    Shape shape = Shape::Circle;
    float handleSize = 0.0f;  // 0 derives it from the component's size
    float outlineThickness = 3.0f;
    juce::Colour outlineColour, fillColour, textColour;
    float textHeight;  // of capitals

protected:
    float getHandleSize() const;
    juce::Rectangle<float> getCentredSquare(float side) const;
    void paintBody(juce::Graphics& g, juce::Rectangle<float> body) const;
    void paintText(juce::Graphics& g) const;
};

// The handle while it is touched, with arrows for the directions in which it can move.
class TouchEnvelopeHandleHighlightImageComponent : public TouchEnvelopeHandleImageComponent {
public:
    TouchEnvelopeHandleHighlightImageComponent(const juce::String& text, float textHeight);

    void paint(juce::Graphics& g) override;

    juce::Colour markerStrokeColour, markerFillColour;
    bool showLeftMarker = true, showRightMarker = true, showLowerMarker = true, showUpperMarker = true;

private:
    using PointF = juce::Point<float>;

    // Beside a round handle, the marker's base curves through the control point.
    void paintMarker(juce::Graphics& g, PointF from, PointF tip, PointF to, PointF control) const;
};

}  // namespace Zel
