/*
 * Draws bars, slider tracks, thumbs and fader caps from a proportion between 0 and 1. The
 * proportion is multiplied by the free travel, which is the area's length less the thumb's or
 * cap's, and the pixel offset that results places the parts. Vertical sliders grow upwards while y
 * grows downwards, so their offsets are subtracted or counted from the bottom. The combined
 * methods paint the track or slot first and the thumb or cap over it; callers can also make the
 * two calls themselves and draw something between them.
 */
#include "ui/touch/look/Drawing.h"
#include "ui/touch/look/TouchLookAndFeel.h"

namespace Zel {

namespace {

int lengthAlong(juce::Rectangle<int> area, bool vertical) {
    return vertical ? area.getHeight() : area.getWidth();
}

// Returns the part of an area that a reveal type uncovers. The extent counts from the left or the bottom, or
// from the middle if the type is bipolar.
juce::Rectangle<int> revealedPart(juce::Rectangle<int> area, bool vertical, RevealType type, int extent) {
    const int length = lengthAlong(area, vertical);
    // A vertical extent counts from the bottom, so an odd length is rounded up here. For 75 this
    // gives 38 from the bottom, which is 37 from the top, the same as the horizontal middle from
    // the left.
    const int middle = vertical ? length - length / 2 : length / 2;
    // A bipolar extent may be negative, and between() puts the ends in order: with a length of
    // 100, an extent of -20 gives 30 to 50. An inverted range runs from the extent to the far end.
    const auto range = type == RevealType::Bipolar    ? juce::Range<int>::between(middle, middle + extent)
                       : type == RevealType::Inverted ? juce::Range<int>(extent, length)
                                                      : juce::Range<int>(0, extent);
    // The range's end is the upper edge, as it counts upwards: 0 to 30 in an area from 0 to 100
    // becomes y = 70 with a height of 30.
    if (vertical) return area.withY(area.getBottom() - range.getEnd()).withHeight(range.getLength());
    return area.withX(area.getX() + range.getStart()).withWidth(range.getLength());
}

void drawBarRuler(juce::Graphics& g, juce::Rectangle<int> bar, int height) {
    const float bottom = float(bar.getY()) + 0.87f * float(bar.getHeight());
    g.setColour(TouchPalette::grey42);
    for (int tick = 1; tick < 48; ++tick) {
        // Ticks at quarters of the bar are longest, other even ones are medium and odd ones are
        // short. The lengths are thousandths of the widget's height, not the bar's: 18, 5 and 2
        // pixels for a height of 100.
        const int length = height * (tick % 12 == 0 ? 186 : tick % 2 == 0 ? 57 : 24) / 1000;
        // Multiplies before dividing to keep the ticks spread over the whole bar. At a width of
        // 100 the last tick lands at 97; dividing first would put it at 94.
        g.drawVerticalLine(bar.getX() + tick * bar.getWidth() / 48, bottom - float(length), bottom);
    }
}

}  // namespace

void TouchLookAndFeel::drawBar(juce::Graphics& g, Rect area, double proportion, bool vertical, bool bipolar,
                               juce::Colour background, juce::Colour outline, juce::Colour value) {
    const Rect inner = area.reduced(2);
    const int length = lengthAlong(inner, vertical);
    const int origin = bipolar ? length / 2 : 0, position = int(length * proportion);
    // Keeps the fill at least two pixels long, so that a value at the origin stays visible. For a
    // bipolar bar of length 100, 0.3 fills 30 to 50, and 0.5 fills 50 to 52.
    const int low = std::min(position, origin), high = std::max({position, origin, low + 2});

    TouchDrawing::fillArea(g, area, background);
    g.setColour(outline);
    g.drawRect(area);
    TouchDrawing::fillArea(g,
                           vertical ? inner.withY(inner.getBottom() - high).withHeight(high - low)
                                    : inner.withX(inner.getX() + low).withWidth(high - low),
                           value);
}

void TouchLookAndFeel::drawHorizontalBarSlider(juce::Graphics& g, int width, int height, double proportion,
                                               bool bipolar, bool filledToEnd) {
    // The bar's place and size are thousandths of the widget's. A widget of 300 x 100 gets a bar
    // 288 wide and 47 high at (6, 47).
    const int barWidth = width * 963 / 1000;
    const Rect bar((width - barWidth) / 2, height * 476 / 1000, barWidth, height * 471 / 1000);
    g.fillAll(TouchPalette::black);
    TouchDrawing::fillArea(g, bar, TouchPalette::grey42);
    // Leaves one pixel of the lighter grey around the bar as its frame.
    TouchDrawing::fillArea(g, bar.reduced(1), TouchPalette::grey18);
    drawBarRuler(g, bar, height);

    // Both ends count from the bar's left edge and keep two pixels free at its sides. With a bar
    // width of 288 and a proportion of 0.25 the value lies at 73, so the fill runs from 2 to 73,
    // from 73 to 143 if bipolar, or from 73 to 286 if filled to the end.
    const int origin = bipolar ? barWidth / 2 - 1 : filledToEnd ? barWidth - 2 : 2;
    const auto extent = juce::Range<int>::between(origin, int((barWidth - 4) * proportion) + 2);
    // The limits keep a fill of two pixels by two even in a tiny widget or at the origin.
    Rect value(std::min(width - 2, bar.getX() + extent.getStart()), std::min(height - 2, bar.getY() + 2),
               std::max(2, extent.getLength()), std::max(2, bar.getHeight() - 4));
    TouchDrawing::fillArea(g, value, TouchPalette::red);
    // The white line marks the end of the fill that follows the value. That is the left end below
    // the middle of a bipolar bar, or when the fill runs to the right end.
    const bool movesAtLeft = (bipolar && proportion < 0.5) || filledToEnd;
    // Cutting the strip shrinks the rectangle, so the red has to be painted before.
    TouchDrawing::fillArea(g, movesAtLeft ? value.removeFromLeft(2) : value.removeFromRight(2),
                           TouchPalette::white);
}

void TouchLookAndFeel::drawTrackAndThumb(juce::Graphics& g, Rect area, const juce::Image& thumb,
                                         bool vertical, double proportion) {
    drawSliderTrack(g, area, thumb, vertical);
    drawSliderThumb(g, area, thumb, vertical, proportion, TouchDrawing::unscaled);
}

void TouchLookAndFeel::drawSliderTrack(juce::Graphics& g, Rect area, const juce::Image& thumb,
                                       bool vertical) {
    // The track spans the way of the thumb's centre: an area of 200 and a thumb of 73 give 127. A
    // thumb longer than the area gives an empty track instead of a negative length.
    const auto length =
        float(std::max(0, lengthAlong(area, vertical) - lengthAlong(thumb.getBounds(), vertical)));
    const RectF track = vertical ? RectF(6.0f, length) : RectF(length, 6.0f);
    TouchDrawing::fillRounded(g, track.withCentre(area.getCentre().toFloat()), TouchPalette::black, 3.0f);
}

void TouchLookAndFeel::drawSliderThumb(juce::Graphics& g, Rect area, const juce::Image& thumb, bool vertical,
                                       double proportion, juce::RectanglePlacement placement) {
    const int travel = lengthAlong(area, vertical) - lengthAlong(thumb.getBounds(), vertical);
    // Zero when the value is in the middle. With a travel of 127, the proportions 0, 0.5 and 1
    // give -63, 0 and 64.
    const int fromMiddle = int(travel * proportion) - travel / 2;
    // Shifts the whole area and lets the placement set the image in it, so the offset holds from
    // the middle for a placement that centres. The two extra pixels down bring a cap's index line,
    // which lies above the middle of its picture, onto the value.
    TouchDrawing::drawImage(
        g, thumb, vertical ? area.translated(0, 2 - fromMiddle) : area.translated(fromMiddle, 2), placement);
}

void TouchLookAndFeel::drawRevealedImage(juce::Graphics& g, Rect area, const juce::Image& thumb,
                                         const juce::Image& revealed, bool vertical, RevealType type,
                                         double proportion, juce::RectanglePlacement placement) {
    const int thumbLength = lengthAlong(thumb.getBounds(), vertical);
    const int travel = lengthAlong(area, vertical) - thumbLength;
    // A bipolar extent is signed and counts from the middle; the others reach to the thumb's
    // centre. With a travel of 127 and a thumb of 73, a proportion of 0.25 gives -31 if bipolar,
    // and otherwise 36 + 31 = 67.
    const int extent = type == RevealType::Bipolar ? int(travel * (proportion - 0.5))
                                                   : thumbLength / 2 + int(travel * proportion);
    const Rect part = revealedPart(revealed.getBounds(), vertical, type, extent);
    // A bipolar value in the middle uncovers nothing.
    if (part.isEmpty()) return;
    // The same extent is cut from the picture and from the area, so the two pieces match if both
    // are equally long.
    TouchDrawing::drawImage(g, revealed.getClippedImage(part), revealedPart(area, vertical, type, extent),
                            placement);
}

void TouchLookAndFeel::drawFaderCap(juce::Graphics& g, int width, int height, int slotWidth,
                                    double proportion, const juce::Image& cap) {
    drawFaderSlot(g, width, height, slotWidth, proportion, cap);
    drawFaderCapImage(g, width, height, slotWidth, proportion, cap);
}

void TouchLookAndFeel::drawFaderSlot(juce::Graphics& g, int width, int height, int slotWidth,
                                     double proportion, const juce::Image& cap) {
    const int travel = std::max(0, height - cap.getHeight());
    // Counts from the top, so a full value gives 0. For a height of 300, a cap of 77 and a
    // proportion of 0.75, the travel is 223 and the offset 55.
    const int offset = int((1.0 - proportion) * travel);
    const RectF slot(float(width - slotWidth) * 0.5f, float(cap.getHeight() / 2), float(slotWidth),
                     float(travel + 1));
    TouchDrawing::fillRounded(g, slot, TouchPalette::black, 2.0f);
    g.setColour(TouchPalette::black.brighter(0.5f));
    g.drawRoundedRectangle(slot, 2.0f, 1.0f);

    // Fills from the cap's centre down to the slot's end. In the example above it starts at 93.5
    // and is 169 high. At a proportion of 0 one pixel remains.
    const RectF value(slot.getX(), float(cap.getHeight()) * 0.5f + float(offset), float(slotWidth + 1),
                      float(travel + 1 - offset));
    TouchDrawing::fillRounded(g, value, TouchPalette::red, 2.0f);
}

void TouchLookAndFeel::drawFaderCapImage(juce::Graphics& g, int width, int height, int, double proportion,
                                         const juce::Image& cap) {
    // The two pixels make up for the raised index line. In the same example the cap's top is at
    // 57, and the middle of the FaderCap picture's line, 36.5 below it, meets the top of the fill
    // at 93.5.
    const int top = int((height - cap.getHeight()) * (1.0 - proportion)) + 2;
    TouchDrawing::drawImage(g, cap, cap.getBounds().withPosition((width - cap.getWidth()) / 2, top));
}

}  // namespace Zel
