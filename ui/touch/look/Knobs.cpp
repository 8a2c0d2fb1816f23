/*
 * Paints knobs, the dial behind them and an arc gauge as filled shapes. Angles are in radians,
 * clockwise from twelve o'clock, and the knob's ring and the dial's ticks share one pair of track
 * angles so that they cover the same sweep.
 */
#include "ui/touch/look/TouchLookAndFeel.h"

namespace Zel {

namespace {

// The track is symmetric about twelve o'clock and spans 312 degrees.
constexpr float trackStartAngle = 3.5594246f, trackEndAngle = 9.0069466f;

juce::Rectangle<float> squareAround(juce::Point<float> centre, float radius) {
    return juce::Rectangle<float>(2.0f * radius, 2.0f * radius).withCentre(centre);
}

}  // namespace

void TouchLookAndFeel::drawRingSegment(juce::Graphics& g, PointF centre, float outerRadius, float innerRadius,
                                       float fromAngle, float toAngle, juce::Colour colour) {
    // Arcs under about 0.9 degrees, in either direction, are skipped.
    if (std::abs(toAngle - fromAngle) <= juce::MathConstants<float>::pi / 200.0f) return;
    juce::Path ring;
    ring.addCentredArc(centre.x, centre.y, outerRadius, outerRadius, 0.0f, fromAngle, toAngle, true);
    // The inner arc runs backwards, so the path goes out along one edge and returns along the
    // other, enclosing just the band.
    ring.addCentredArc(centre.x, centre.y, innerRadius, innerRadius, 0.0f, toAngle, fromAngle);
    ring.closeSubPath();
    g.setColour(colour);
    g.fillPath(ring);
}

void TouchLookAndFeel::drawKnobBody(juce::Graphics& g, PointF centre, float radius, float ringInnerRadius,
                                    float hubRadius) {
    // Painted from back to front: the disc, then the ring, then the hub. The ring stops 2 pixels
    // short of the disc and leaves a black rim.
    g.setColour(TouchPalette::black);
    g.fillEllipse(squareAround(centre, radius));
    drawRingSegment(g, centre, radius - 2.0f, ringInnerRadius, trackStartAngle, trackEndAngle,
                    TouchPalette::grey14);
    g.setColour(TouchPalette::grey14);
    g.fillEllipse(squareAround(centre, hubRadius));
}

void TouchLookAndFeel::drawKnobOverlayDial(juce::Graphics& g, int size, PointF centre, float firstInset,
                                           float secondInset) {
    const auto diameter = float(size);
    g.fillAll(TouchPalette::grey09);
    g.setColour(TouchPalette::grey12Alpha50);
    // The discs fill a square at the origin while the ticks turn about centre, so they are
    // concentric only when centre is half of size on both axes.
    for (const float inset : {0.0f, firstInset, secondInset})
        g.fillEllipse(RectF(diameter, diameter).reduced(inset));

    g.setColour(TouchPalette::grey12Alpha70);
    // Counting to 64 inclusive puts a tick on both ends of the track; tick 32 falls at twelve
    // o'clock.
    for (int tick = 0; tick <= 64; ++tick) {
        const float angle = std::lerp(trackStartAngle, trackEndAngle, float(tick) / 64.0f);
        g.drawLine({centre.getPointOnCircumference(0.469f * diameter, angle),
                    centre.getPointOnCircumference(0.446f * diameter, angle)});
    }
}

void TouchLookAndFeel::drawArcGauge(juce::Graphics& g, int width, float proportion) {
    const auto fillSector = [&](float radius, juce::Colour colour) {
        juce::Path sector;
        // The proportion changes the radius, not the angle: 0.5 gives a 42.5-pixel sector inside
        // the 85-pixel one. It isn't clamped, so a value above 1 would reach past the backing
        // sector.
        sector.addPieSegment(squareAround({float(width) / 2.0f, 136.0f}, radius), -0.84421575f, 0.84421575f,
                             0.0f);
        g.setColour(colour);
        g.fillPath(sector);
    };
    fillSector(85.0f, juce::Colour(0xFF5C6164));
    fillSector(85.0f * proportion, juce::Colour(0xFFC4CCCE));
}

}  // namespace Zel
