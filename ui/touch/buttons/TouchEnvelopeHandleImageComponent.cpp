#include "ui/touch/buttons/TouchEnvelopeHandleImageComponent.h"

#include "ui/touch/look/Drawing.h"

namespace Zel {

TouchEnvelopeHandleImageComponent::TouchEnvelopeHandleImageComponent(const juce::String& text,
                                                                     float textHeight)
    : TouchTextImageComponent(text, BackgroundStyle::None, TouchPalette::white, TouchPalette::whiteAlpha50,
                              FontStyle::SemiBold, 16.0f),
      fillColour(getBackgroundColour()),
      textColour(7, 29, 39),
      textHeight(textHeight) {}

float TouchEnvelopeHandleImageComponent::getHandleSize() const {
    if (handleSize > 0.0f) return handleSize;
    return getWidth() == getHeight() ? float(getWidth()) / 1.7307693f
                                     : float(std::min(getWidth(), getHeight()));
}

juce::Rectangle<float> TouchEnvelopeHandleImageComponent::getCentredSquare(float side) const {
    return getLocalBounds().toFloat().withSizeKeepingCentre(side, side);
}

void TouchEnvelopeHandleImageComponent::paint(juce::Graphics& g) {
    paintBody(g, getCentredSquare(0.9f * getHandleSize()));
    paintText(g);
}

void TouchEnvelopeHandleImageComponent::paintBody(juce::Graphics& g, juce::Rectangle<float> body) const {
    const bool isRound = shape == Shape::Circle;
    g.setColour(fillColour);
    isRound ? g.fillEllipse(body) : g.fillRect(body);
    g.setColour(outlineColour);
    isRound ? g.drawEllipse(body, outlineThickness) : g.drawRect(body, outlineThickness);
}

void TouchEnvelopeHandleImageComponent::paintText(juce::Graphics& g) const {
    g.setColour(textColour);
    g.setFont(titilliumWebFont(FontStyle::SemiBold, fontHeightForCapHeight(textHeight)));
    g.drawText(getText(), getLocalBounds(), juce::Justification::centred);
}

TouchEnvelopeHandleHighlightImageComponent::TouchEnvelopeHandleHighlightImageComponent(
    const juce::String& text, float textHeight)
    : TouchEnvelopeHandleImageComponent(text, textHeight),
      markerFillColour(getForegroundColour().withAlpha(1.0f)) {
    outlineColour = getForegroundColour();
    fillColour = TouchPalette::transparent;
    textColour = TouchPalette::white;
}

void TouchEnvelopeHandleHighlightImageComponent::paint(juce::Graphics& g) {
    const auto body = getCentredSquare(0.95f * getHandleSize());
    paintBody(g, body);

    const float w = float(getWidth()), h = float(getHeight());
    const float halfBase = 0.31f * getHandleSize(), wholeHalfBase = std::trunc(halfBase);
    const float x = std::trunc(body.getCentreX()), y = std::trunc(body.getCentreY());
    const float gapX = float(3 * getWidth() / 100), gapY = float(3 * getHeight() / 100);
    const float left = body.getX() - gapX, right = body.getRight() + gapX;
    const float top = std::trunc(body.getY()) - gapY, bottom = body.getBottom() + gapY;

    if (showLeftMarker) paintMarker(g, {left, y + halfBase}, {0.0f, y}, {left, y - halfBase}, {0.04f * w, y});
    if (showRightMarker)
        paintMarker(g, {right, y + halfBase}, {w, y}, {right, y - halfBase},
                    {right + halfBase - 0.04f * w, y});
    if (showLowerMarker)
        paintMarker(g, {x + wholeHalfBase, bottom}, {x, h}, {x - wholeHalfBase, bottom},
                    {x, bottom + wholeHalfBase - 0.04f * h});
    if (showUpperMarker)
        paintMarker(g, {x + wholeHalfBase, top}, {x, 0.0f}, {x - wholeHalfBase, top}, {x, 0.04f * h});
    paintText(g);
}

void TouchEnvelopeHandleHighlightImageComponent::paintMarker(juce::Graphics& g, PointF from, PointF tip,
                                                             PointF to, PointF control) const {
    juce::Path marker;
    marker.startNewSubPath(from);
    marker.lineTo(tip);
    marker.lineTo(to);
    if (shape == Shape::Circle) marker.quadraticTo(control, from);
    marker.closeSubPath();
    g.setColour(markerFillColour);
    g.fillPath(marker);
    g.setColour(markerStrokeColour);
    g.strokePath(marker, juce::PathStrokeType(outlineThickness));
}

}  // namespace Zel
