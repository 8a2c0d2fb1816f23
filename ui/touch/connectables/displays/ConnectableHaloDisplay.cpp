/*
 * Strokes the part of an arc or a straight bar that an element's range covers. A change of the
 * element is compared with the stored range and leads to a repaint if the two differ. paint() then
 * clamps the ends to the unit range, lets makePath() turn them into a shape and uses the unclamped
 * ends to decide on the dots.
 */
#include "ui/touch/connectables/displays/ConnectableHaloDisplay.h"

#include "ui/touch/connectables/displays/Geometry.h"

namespace Zel {

namespace {

// An arc gets a point for every few degrees, so its turns must be bounded.
float limitHalfTurns(float halfTurns) {
    // The unit is half a turn, so 16 allows eight full turns either way.
    return std::clamp(limitCoordinate(halfTurns), -16.0f, 16.0f);
}

}  // namespace

// The width is cut to whole pixels and never negative, so 2.7 becomes 2. The accessor must be
// initialised before the range, which is read through it.
ConnectableHaloDisplay::ConnectableHaloDisplay(const BoundsData& bounds, const Data& data, PageAssets&,
                                               const ResolvedHandles& handles)
    : ConnectableComponent(data.name, handles, bounds),
      lineWidth(std::max(0, int(limitCoordinate(data.lineWidth)))),
      lineColour(data.lineColour),
      clipColour(data.clipColour),
      style(data.style),
      arcMin(limitHalfTurns(data.arcMin)),
      arcMax(limitHalfTurns(data.arcMax)),
      accessor(handles.getElement(data.handleName), this),
      range(accessor.getValueRange()) {}

void ConnectableHaloDisplay::handleChange(ElementChange, const ElementPointer&) {
    const ValueRange newRange = accessor.getValueRange();
    if (std::exchange(range, newRange) != newRange) repaint();
}

void ConnectableHaloDisplay::paint(juce::Graphics& g) {
    const auto width = float(lineWidth);
    // A range from -0.2 to 0.6 is drawn from 0 to 0.6 and gets a clip dot at its start, since the
    // tests below look at the raw ends.
    const juce::Path path = makePath(float(clampToUnit(range.start)), float(clampToUnit(range.end)));
    g.setColour(lineColour);
    g.strokePath(path, {width, juce::PathStrokeType::curved, juce::PathStrokeType::rounded});

    g.setColour(clipColour);
    const juce::Rectangle<float> dot(width, width);
    if (range.start < 0.0) g.fillEllipse(dot.withCentre(path.getPointAlongPath(0.0f)));
    if (range.end > 1.0) g.fillEllipse(dot.withCentre(path.getCurrentPosition()));
}

juce::Path ConnectableHaloDisplay::makePath(float start, float end) const {
    // The inset leaves room for the stroke and the dots, which reach half a line width beyond the
    // path.
    const juce::Rectangle<int> box = getLocalBounds().reduced(2 * lineWidth);
    const juce::Rectangle<float> area = box.toFloat();
    juce::Path path;
    if (style == Data::DisplayStyle::Circular) {
        // JUCE measures arc angles clockwise from the top. Position 0 lies at -arcMax and position
        // 1 at -arcMin, so -0.75 and 0.75 give a sweep from -0.75 pi at the lower left to 0.75 pi
        // at the lower right.
        const auto angleAt = [this](float x) {
            return ((arcMax - arcMin) * x - arcMax) * juce::MathConstants<float>::pi;
        };
        path.addArc(area.getX(), area.getY(), area.getWidth(), area.getHeight(), angleAt(start), angleAt(end),
                    true);
        return path;
    }
    const auto pointAt = [&](float x) -> juce::Point<float> {
        if (style == Data::DisplayStyle::Horizontal)
            return {area.getX() + area.getWidth() * x, float(box.getCentreY())};
        // Screen y grows downwards, so the share is flipped to put 0 at the bottom.
        return {float(box.getCentreX()), area.getY() + area.getHeight() * (1.0f - x)};
    };
    path.startNewSubPath(pointAt(start));
    path.lineTo(pointAt(end));
    return path;
}

}  // namespace Zel
