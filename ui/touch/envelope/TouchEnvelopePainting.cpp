/*
 * Paints the envelope in layers from back to front: background, curve, position marker, scale and
 * header. paintCurve also builds the cached curve when there is none, and paintPositionMarker
 * reads it without a test, so the curve must be painted first.
 */
#include "ui/touch/envelope/TouchEnvelope.h"
#include "ui/touch/look/Drawing.h"
#include "ui/values/BoundsData.h"

namespace Zel {

void TouchEnvelope::paintBelowFocusHighlight(juce::Graphics& g) {
    g.fillAll(backgroundColour);
    paintCurve(g);
    if (TouchEnvelopeTypes::isPumper(type.get())) paintPositionMarker(g);
    paintScale(g);
    if (style == Style::WithHeader) paintHeader(g, getWidth(), getHeight());
}

void TouchEnvelope::paintCurve(juce::Graphics& g) {
    // The curve is kept between paints, so moved handles show only after it has been reset. A
    // forced shape counts only while the shape handles are hidden and it lies within 0 to 1.
    if (!curve) {
        const bool isForced = forceHideShapeHandles && forceCurveShape >= 0.0f && forceCurveShape <= 1.0f;
        curve = EnvelopeCurve::build(handles, getFrame(),
                                     isForced ? std::optional(forceCurveShape) : std::nullopt);
    }
    if (!fillColour.isTransparent()) {
        g.setColour(fillColour);
        g.fillPath(curve->area);
    }
    if (!highlightColour.isTransparent() && !curve->highlight.isEmpty()) {
        // The saved state ends with this block; otherwise the highlight's clip would also cut the
        // line below.
        const juce::Graphics::ScopedSaveState state(g);
        g.reduceClipRegion(curve->highlight);
        g.setColour(highlightColour);
        g.fillPath(curve->area);
    }
    g.setColour(lineColour);
    g.strokePath(curve->line, juce::PathStrokeType(float(limitSize(lineWidth))));
}

void TouchEnvelope::paintPositionMarker(juce::Graphics& g) const {
    const float offset = limitCoordinate(float(getWidth()) * currentPosition.get());
    // With a width of 1400, a position of 0.5 and an attack handle 28 wide, this is (700 + 14) /
    // 1.4 = 510.
    const float x = (offset + float(handles.attack.getWidth() / 2)) / 1.4f;
    g.setColour(lineColour);
    g.drawEllipse(x - 5.0f, curve->heightAt(x) - 5.0f, 10.0f, 10.0f, 5.0f);
}

void TouchEnvelope::paintScale(juce::Graphics& g) const {
    constexpr int divisions = 15;
    const int margin = handles.sustain.getHeight() / 2;
    const int top = style == Style::WithHeader ? getHeaderHeight() : margin;
    const float spacing = float(getHeight() - margin - top) / float(divisions);
    const float inset = 0.03f * float(getWidth());
    const auto paintMarks = [&](float y, int length) {
        for (const float x : {inset, float(getWidth() - length) - inset})
            g.fillRect(x, std::trunc(y), float(length), 2.0f);
    };

    g.setColour(scaleColour);
    const int length = getWidth() / 100;
    // Both ends get a mark, so 15 divisions give 16 marks. Without a header, a height of 340 and a
    // margin of 20 put them 20 apart, from 20 to 320.
    for (int mark = 0; mark <= divisions; ++mark) {
        const float y = float(top) + float(mark) * spacing;
        paintMarks(y, length);
        if (drawIntermediateScaleMarks && mark < divisions) paintMarks(y + spacing / 2.0f, length / 2);
    }
}

void TouchEnvelope::paintHeader(juce::Graphics& g, int width, int height) {
    TouchDrawing::setText(g, FontStyle::SemiBold, fontHeightForCapHeight(20.0f), TouchPalette::grey42);
    const float inset = 0.03f * float(width);
    g.drawText(headerText, int(inset), height * 9 / 100, int(float(width) - 2.0f * inset), height * 5 / 100,
               juce::Justification::left, false);
}

}  // namespace Zel
