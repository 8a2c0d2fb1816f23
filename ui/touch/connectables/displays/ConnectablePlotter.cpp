/*
 * Plots an array of floats as a line with a filled area, over a background and an image kept by
 * the history. New values go to rebuildCurve() and to the history, and each of the two steps asks
 * for its own repaint when something changed. A resize rebuilds the gradients and the curve, since
 * both are laid out for the current size. paint() works from these stored results and adds just
 * the closing edge of the fill.
 */
#include "ui/touch/connectables/displays/ConnectablePlotter.h"

#include "ui/touch/connectables/displays/Geometry.h"

namespace Zel {

ConnectablePlotter::ConnectablePlotter(const BoundsData& bounds, const Data& data, PageAssets&,
                                       const ResolvedHandles& handles)
    : ConnectableComponent(data.name, handles, bounds),
      settings(data),
      lineWidth(std::max(0.0f, limitCoordinate(data.lineWidth))),
      history(data),
      accessor(handles.getElement(data.dataHandle), this) {}

void ConnectablePlotter::resized() {
    lineFill = makeFill(settings.lineColourStart, settings.lineColourEnd, settings.horizLineGradient);
    areaFill = makeFill(settings.fillColourStart, settings.fillColourEnd, settings.horizFillGradient);
    rebuildCurve(accessor.getFloatArray());
}

void ConnectablePlotter::handleChange(ElementChange change, const ElementPointer&) {
    using enum ElementChange;
    if (change != FloatArray && change != Validity && change != Everything) return;
    const std::span<const float> values = accessor.getFloatArray();
    // An empty array leaves the last curve and the history as they are.
    if (values.empty()) return;
    rebuildCurve(values);
    if (history.advance(values, getLocalBounds(), imageBoundsFor(getArea()))) repaintArea(getLocalBounds());
}

void ConnectablePlotter::rebuildCurve(std::span<const float> values) {
    if (!settings.drawLine || values.empty()) return;
    // Half the line width is kept free at each edge, so that the stroke of values within the data
    // range stays inside the area.
    const juce::Rectangle<float> area = getArea().reduced(0.5f * lineWidth);
    juce::Path path;
    bool started = false;
    for (size_t i = 0; i < values.size(); ++i) {
        // With data from -1 to 1, a value of 0.5 has the share 0.75, which lies at 0.25 from the
        // top when the direction is Up.
        const float level =
            alongValueAxis((values[i] - settings.dataMin) / (settings.dataMax - settings.dataMin));
        // Four values are placed at 0, 0.25, 0.5 and 0.75 of the other axis.
        const float place = float(i) / float(values.size());
        const juce::Point<float> point =
            valuesRunSideways() ? area.getRelativePoint(level, place) : area.getRelativePoint(place, level);
        // NaN values, and the division when dataMin equals dataMax, end up here. Such a point is
        // skipped and the line joins its neighbours, which is why the first point is tracked by a
        // flag and not by the index.
        if (!point.isFinite()) continue;
        const juce::Point<float> limited(limitCoordinate(point.x), limitCoordinate(point.y));
        if (std::exchange(started, true))
            path.lineTo(limited);
        else
            path.startNewSubPath(limited);
    }
    if (path == curve) return;
    curve = std::move(path);
    repaintArea(getLocalBounds());
}

void ConnectablePlotter::paint(juce::Graphics& g) {
    g.setColour(settings.backgroundColour);
    g.fillRect(getArea());
    // The background's alpha would otherwise also apply to the history image.
    g.setOpacity(1.0f);
    g.drawImageAt(history.getImage(), 0, 0);
    if (curve.isEmpty()) return;

    if (settings.tightClip) {
        // The clip is narrowed only along the axis on which the values are spread, so it trims the
        // round caps at both ends of the line but leaves its peaks whole.
        const juce::Rectangle<int> clip = g.getClipBounds(), extent = curve.getBounds().toType<int>();
        g.reduceClipRegion(valuesRunSideways() ? clip.withY(extent.getY()).withHeight(extent.getHeight())
                                               : clip.withX(extent.getX()).withWidth(extent.getWidth()));
    }
    g.setFillType(lineFill);
    g.strokePath(curve, {lineWidth, juce::PathStrokeType::curved, juce::PathStrokeType::rounded});
    // The fill is painted after the stroke and therefore covers the inner half of the line.
    g.setFillType(areaFill);
    g.fillPath(closedAtBaseline());
}

juce::Rectangle<float> ConnectablePlotter::getArea() const {
    return drawingArea(*this, getBoundsData());
}

bool ConnectablePlotter::valuesRunSideways() const {
    return settings.lineDirection == Data::Direction::Left ||
           settings.lineDirection == Data::Direction::Right;
}

// Coordinates grow downwards and to the right, so Up and Left need the share counted from the far
// end.
float ConnectablePlotter::alongValueAxis(float share) const {
    const bool fromOrigin =
        settings.lineDirection == Data::Direction::Down || settings.lineDirection == Data::Direction::Right;
    return fromOrigin ? share : 1.0f - share;
}

juce::FillType ConnectablePlotter::makeFill(juce::Colour start, juce::Colour end, bool horizontal) const {
    const float length =
        (horizontal ? getArea().getWidth() : getArea().getHeight()) - 2.0f * std::trunc(lineWidth);
    // Equal colours need no gradient, and a length of zero would put both of its ends on one
    // point.
    if (start == end || length == 0.0f) return start;
    return horizontal ? juce::ColourGradient::horizontal(start, 0.0f, end, length)
                      : juce::ColourGradient::vertical(start, 0.0f, end, length);
}

// Works on a copy, so the stored curve stays open for the stroke. From the last point the outline
// goes straight to the baseline, then along it to the smallest position, which is that of the
// first point because positions rise with the index, and closes from there. With Up, a height of
// 200 and a fillZero of 0.25 the baseline is at y 150.
juce::Path ConnectablePlotter::closedAtBaseline() const {
    const int length = valuesRunSideways() ? getWidth() : getHeight();
    const float baseline = limitCoordinate(float(length) * alongValueAxis(settings.fillZero));
    juce::Path path = curve;
    for (const juce::Point<float> corner : {curve.getCurrentPosition(), curve.getBounds().getTopLeft()})
        path.lineTo(valuesRunSideways() ? corner.withX(baseline) : corner.withY(baseline));
    path.closeSubPath();
    return path;
}

}  // namespace Zel
