/*
 * Draws knobs by turning a proportion into angles with knobValueToAngles, either as a filled ring
 * segment or as a rotated image. Both painters centre the knob and size it to fit the given area.
 */
#include "ui/touch/painters/KnobPainters.h"

#include "ui/touch/look/TouchLookAndFeel.h"
#include "ui/touch/values/SliderLaws.h"

namespace Zel {

void TouchKnobRingValuePainter::paint(juce::Graphics& g, juce::Rectangle<int> area, double proportion) {
    const auto size = float(std::min(area.getWidth(), area.getHeight()));
    const auto centre = area.getCentre().toFloat();
    // For a size of 100, the outer radius is 41 and the coloured ring runs from 31 to 39, leaving
    // a rim of 2 pixels.
    const float radius = 0.41f * size, ringInnerRadius = 0.31f * size;
    const KnobAngles angles = knobValueToAngles(proportion, arcDegrees, bipolar);

    TouchLookAndFeel& look = *TouchLookAndFeel::getInstance();
    look.drawKnobBody(g, centre, radius, ringInnerRadius, 0.275f * size);
    look.drawRingSegment(g, centre, radius - 2.0f, ringInnerRadius, angles.start, angles.end,
                         TouchPalette::red);
}

void TouchKnobRotatingImagePainter::paint(juce::Graphics& g, juce::Rectangle<int> area, double proportion) {
    const auto largest = background.getBounds().getUnion(rotating.getBounds()).toFloat();
    // Without any picture, the division below would be by zero.
    if (largest.isEmpty()) return;
    const float fit =
        std::min(float(area.getWidth()) / largest.getWidth(), float(area.getHeight()) / largest.getHeight());

    const auto drawTurned = [&](const juce::Image& image, float angle) {
        // The image's centre is moved to the origin first, so that it turns and scales about its
        // own middle.
        g.drawImageTransformed(image,
                               juce::AffineTransform::translation(-image.getBounds().toFloat().getCentre())
                                   .rotated(angle)
                                   .scaled(fit * scale)
                                   .translated(area.getCentre().toFloat()));
    };
    drawTurned(background, 0.0f);
    drawTurned(rotating, knobValueToAngles(proportion, arcDegrees, false).end);
}

}  // namespace Zel
