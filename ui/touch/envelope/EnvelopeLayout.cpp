/*
 * Turns handle values into drag areas for the current envelope type. Pitch and "Pumper" types have
 * layouts of their own; the others place their main handles first and then any shape handles
 * between them. The work runs from left to right because placing a handle moves it, and the next
 * area is computed from where it ended up. Changing the order of the calls would therefore use
 * stale positions.
 */
#include "ui/touch/envelope/EnvelopeLayout.h"

namespace Zel {

using namespace TouchEnvelopeTypes;

namespace {

// Divisions of ints truncate on purpose throughout: the curve relies on the same rounding.
class EnvelopeLayout : private EnvelopeFrame {
public:
    EnvelopeLayout(EnvelopeHandles& handles, const EnvelopeFrame& frame) : EnvelopeFrame(frame), h(handles) {}

    void apply() {
        if (isPitch(type)) return layOutPitch();
        if (isPumper(type)) return layOutPumper();
        isAD(type) ? layOutAttackDecay() : layOutSustained();
        if (hasShapeHandles(type)) layOutShapes();
    }

private:
    // Takes ints and floats alike; the conversion drops the fraction only here, after the caller's
    // arithmetic.
    static void place(TouchDraggable& handle, auto x, auto y, auto areaWidth, auto areaHeight) {
        handle.setDragArea({int(x), int(y), int(areaWidth), int(areaHeight)});
    }
    static void placeInRow(TouchDraggable& handle, auto x, auto y, auto areaWidth) {
        place(handle, x, y, areaWidth, handle.getHeight());
    }

    // The room of one timed segment, including its handle.
    int segmentWidth() const {
        // Neighbouring areas overlap by one handle width, since an area starts at the left edge of
        // the previous handle. With n segments, n * segment - (n - 1) * handle fills the width:
        // for 500 and handles of 20, the last case gives 116, and 5 * 116 - 4 * 20 = 500.
        const int handleWidth = h.attack.getWidth();
        if (isAD(type)) return (width + handleWidth) / 2;
        if (type == Type::AHDS) return (width + 3 * handleWidth) / 4;
        if (isOneOf(type, Type::ADSR, Type::ADSFR)) return handleWidth / 2 + width / 4;
        if (isOneOf(type, Type::DADDSR, Type::DAHDSR)) return (width + 5 * handleWidth) / 6;
        return (width + 4 * handleWidth) / 5;
    }
    // Centres the attack handle on the height that the sustain handle has at the top of its track.
    // With top 0 and heights of 30 and 20 the row is 5, so both centres are at 15.
    int peakRow() const { return top + (h.sustain.getHeight() - h.attack.getHeight()) / 2; }

    void layOutAttackDecay() {
        const int segment = segmentWidth();
        placeInRow(h.attack, 0, peakRow(), segment);
        // Counted from the end, the decay has a fixed area at the right edge; otherwise its area
        // begins at the attack handle and moves with it.
        placeInRow(h.decay, decayFromEnd ? width - segment : h.attack.getX(),
                   height - h.decay.getHeight() - (h.sustain.getHeight() - h.attack.getHeight()) / 2,
                   segment);
    }

    // Returns where the area of the decay starts.
    int layOutUpToDecay(int segment) {
        const int sustainHeight = h.sustain.getHeight(), rowHeight = h.attack.getHeight();
        if (hasDelay(type))
            placeInRow(h.delay, 0, height - (sustainHeight + h.delay.getHeight()) / 2, segment);
        placeInRow(h.attack, hasDelay(type) ? h.delay.getX() : 0, peakRow(), segment);
        if (hasHold(type)) {
            // Both forms put the hold row right below the attack row. They differ only in
            // rounding: a sustain height of 20 and a row height of 25 give 22 with a delay and 23
            // without.
            const int row = hasDelay(type) ? top + (sustainHeight + rowHeight) / 2 : peakRow() + rowHeight;
            placeInRow(h.hold, h.attack.getX(), row, segment);
            return h.hold.getX();
        }
        if (hasTwoDecays(type)) {
            // The area leaves out one attack row at the top and one delay row at the bottom.
            place(h.decay1, h.attack.getX(), top + rowHeight + (sustainHeight - h.decay1.getHeight()) / 2,
                  segment, height - h.delay.getHeight() - rowHeight - top);
            return h.decay1.getX();
        }
        return h.attack.getX();
    }

    // The sustain handle sits in the middle of a stretch of fixed length after the decay handle,
    // except in "AHDS", where it directly adjoins it. For a segment of 116 and handles 20 wide,
    // the centres are (116 - 20) / 2 = 48 apart.
    int sustainColumn(int segment) const {
        if (type == Type::AHDS) return h.decay.getRight();
        const int toCentre =
            isOneOf(type, Type::ADSR, Type::ADSFR) ? segment / 2 : (segment - h.decay.getWidth()) / 2;
        return int(h.decay.getCentre().x + float(toCentre - h.sustain.getWidth() / 2));
    }

    void layOutSustained() {
        const int segment = segmentWidth(), sustainHeight = h.sustain.getHeight();
        const int decayStart = layOutUpToDecay(segment);

        // The sustain handle takes its column from the decay handle, which takes its row from the level.
        placeInRow(h.decay, decayStart, h.decay.getY(), segment);
        // Reads the decay handle's new column, so the first placement of the decay must come
        // before it. That placement keeps the old row, which is corrected once the level is known.
        place(h.sustain, sustainColumn(segment), top, h.sustain.getWidth(), height - top);
        const float level =
            hasDelay(type) ? h.sustain.getCentre().y : float(h.sustain.getY() + sustainHeight / 2);
        placeInRow(h.decay, decayStart, level + h.decayHandleOffset(type) - float(h.decay.getHeight() / 2),
                   segment);

        // Mirrors the decay centre at the sustain centre: 100 and 148 give 196. The release and
        // fade areas are centred on this point at their left edge, so they follow when the decay
        // moves.
        const float sustainEnd = 2.0f * h.sustain.getCentre().x - h.decay.getCentre().x;
        if (hasRelease(type))
            placeInRow(h.release, sustainEnd - float(h.release.getWidth() / 2),
                       height - h.release.getHeight() / 2 - sustainHeight / 2, segment);
        if (hasFade(type))
            place(h.fade, sustainEnd - float(h.fade.getWidth() / 2), top, h.fade.getWidth(),
                  height - h.release.getHeight() - top);
    }

    void layOutPitch() {
        const int handleWidth = h.pitchLevel1.getWidth(), segment = (width + 4 * handleWidth) / 5;
        place(h.pitchLevel1, 0, top, handleWidth, height - top);
        place(h.pitchDelay, 0, top, segment, height - top);
        place(h.pitchAttack, h.pitchDelay.getX(), top, segment, height - top);
        place(h.pitchDecay, h.pitchAttack.getX(), top, segment, height - top);
        // The release starts a fixed stretch after the decay handle, whatever the sustain. With a
        // width of 500 and handles of 20, the segment is 116 and the stretch 96; with all times at
        // their longest, the release area starts at 384 and ends at 500.
        place(h.pitchRelease, h.pitchDecay.getX() - handleWidth + segment, top, segment, height - top);
    }

    // Each area is as wide as the curve draws that phase at its longest.
    void layOutPumper() {
        // For a width of 500 and handles 20 wide, steps is 245 / 1.4 = 175, which makes the attack
        // area 20 + 70 = 90 wide and the hold area 20 + 175 = 195.
        const float steps = float((width - h.attack.getWidth() / 2) / 2) / 1.4f;
        place(h.attack, 0, 0, h.attack.getWidth() + int(2.0f * 0.2f * steps / 0.990099f), height);

        const int attackHeight = h.attack.getHeight();
        const float rowAbove =
            float(attackHeight - h.hold.getHeight()) * 0.5f + float(h.attack.getY() - attackHeight);
        // The hold handle rides directly above the attack handle and changes to directly below it
        // when there is no room. With both 20 high, an attack at 50 gives row 30, and one at 10
        // gives -10, which becomes 30.
        placeInRow(h.hold, h.attack.getX(), rowAbove < 0.0f ? rowAbove + float(2 * attackHeight) : rowAbove,
                   h.hold.getWidth() + int(2.0f * 0.5f * steps / 0.99900097f));

        // The release ends where its curve reaches 99.9 %.
        const float rest = std::log(0.999f) / (std::log(0.9f) * pumperDecayExponent);
        // The product of the logarithms is log(0.01), so rest is about 0.00022. A shape value of 0
        // leaves a share of nearly 1, 0.5 gives about 0.57 and 1 about 0.08: the higher the value,
        // the narrower the release area.
        const float share = 1.0f - std::pow(rest, 1.0f / std::pow(100.0f, h.releaseShape.getValue()));
        const float releaseWidth = float(h.release.getWidth());
        placeInRow(h.release, float(h.hold.getX()) + releaseWidth * 0.5f, h.release.getHeight() / 2,
                   share * (2.0f * steps / 0.990099f + releaseWidth));
    }

    // A shape handle slides along the middle of its segment, halfway between the segment's two levels.
    void layOutShapes() {
        // These centres are valid only after the main handles have been placed.
        const float peak = h.attack.getCentre().y, sustainLevel = h.sustain.getCentre().y;
        const float bottom = float(height) - float(h.sustain.getHeight()) * 0.5f;
        const int shapeHeight = h.attackShape.getHeight();
        const int fullSwingRow = int((peak + bottom) * 0.5f - float(shapeHeight / 2));
        const auto rowFromSustainTo = [&](float level) {
            return int((sustainLevel + level - float(shapeHeight)) * 0.5f);
        };

        placeShapeBefore(h.attackShape, h.attack, fullSwingRow);
        // A decay counted from the end runs from its handle to the right edge, so its shape handle
        // belongs after that handle, not before it.
        if (isAD(type) && decayFromEnd)
            placeShapeAfter(h.decayShape, h.decay, fullSwingRow);
        else
            placeShapeBefore(h.decayShape, h.decay, isAD(type) ? fullSwingRow : rowFromSustainTo(peak));
        if (hasRelease(type))
            placeShapeBefore(h.releaseShape, h.release, rowFromSustainTo(h.release.getCentre().y));
    }

    // The span reaches from the shape handle centred on the segment's start to the shape handle
    // centred on the end handle. An area starting at 0, widths of 20 and an end centre of 110 give
    // start 0 and span 120.
    void placeShapeBefore(TouchDraggable& shape, const TouchDraggable& end, int row) const {
        const int start = end.getDragArea().getX() + (end.getWidth() - shape.getWidth()) / 2;
        placeShape(shape, start, int(end.getCentre().x) + shape.getWidth() / 2 - start, row);
    }

    void placeShapeAfter(TouchDraggable& shape, const TouchDraggable& beginning, int row) const {
        const float start = beginning.getCentre().x - float(shape.getWidth() / 2);
        const int end = beginning.getDragArea().getRight() - (beginning.getWidth() - shape.getWidth()) / 2;
        placeShape(shape, int(start), int(float(end) - start), row);
    }

    void placeShape(TouchDraggable& shape, int start, int span, int row) const {
        const int shapeWidth = shape.getWidth();
        if (EnvelopeHandles::sharesReleaseShape(type)) {
            // Here the handle covers from 10 % to 50 % of its possible travel: a span of 120 and a
            // width of 20 give an area 60 wide, starting 10 in.
            const float travel = float(span - shapeWidth);
            placeInRow(shape, float(start) + travel / 10.0f, row,
                       shapeWidth + std::max(0, int(travel * 0.4f)));
        } else {
            // Trims a fifteenth at both ends, so a span of 120 becomes 104, starting 8 in. The
            // area never gets narrower than the handle, which then simply has no travel.
            placeInRow(shape, start + span / 15, row, std::max(span - 2 * (span / 15), shapeWidth));
        }
    }

    EnvelopeHandles& h;
};

}  // namespace

void layOutEnvelope(EnvelopeHandles& handles, const EnvelopeFrame& frame) {
    EnvelopeLayout(handles, frame).apply();
}

}  // namespace Zel
