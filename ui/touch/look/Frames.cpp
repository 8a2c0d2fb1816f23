/*
 * Draws lines with curved ends, rounded frames, and tabs in the corners of frames. A bent line is
 * put in left-to-right order as a BentLine, turned into a path and stroked; the create functions
 * also hand that path back, while the draw functions discard it. A frame with a label or badges
 * fills its tabs first through fillCornerTab, writes the text in the box this returns, and strokes
 * the outline last, over the tabs. Colours and fonts set on the way stay in force afterwards.
 */
#include "ui/touch/look/Drawing.h"
#include "ui/touch/look/TouchLookAndFeel.h"

namespace Zel {

namespace {

// How far along a corner the control points of its curve lie.
constexpr float curveHandle = 0.45f;

// A line from left to right. The side is 1 for ends that bend down, and -1 for ends that bend up.
struct BentLine {
    juce::Point<float> start, finish;
    bool startIsBent, finishIsBent;
    // How far a bend reaches along the line, which is 0.5 more than it reaches to the side.
    float startBend, finishBend;

    // Swaps the ends together with their flags and bends, so that each bend stays with its point.
    // With from (90, 5), fromBend 4, to (10, 5) and StartEnd, the result starts straight at x 10
    // and has the bend of 4 at its finish.
    static BentLine orderedByX(juce::Point<float> from, juce::Point<float> to, int bentEnds, float fromBend,
                               float toBend) {
        const bool fromIsBent =
            bentEnds == TouchLookAndFeel::StartEnd || bentEnds == TouchLookAndFeel::BothEnds;
        const bool toIsBent =
            bentEnds == TouchLookAndFeel::FinishEnd || bentEnds == TouchLookAndFeel::BothEnds;
        if (to.x < from.x) return {to, from, toIsBent, fromIsBent, toBend, fromBend};
        return {from, to, fromIsBent, toIsBent, fromBend, toBend};
    }

    // Each bend is one cubic curve between a displaced end and the straight part. With start (0.5,
    // 10), startBend 5 and side 1, the path begins at (0.5, 14.5) and joins the line at (5.5, 10);
    // with side -1 it begins at (0.5, 5.5).
    juce::Path toPath(float side) const {
        const float startDrop = side * (startBend - 0.5f), finishDrop = side * (finishBend - 0.5f);
        juce::Path path;
        path.startNewSubPath(start.translated(0.0f, startIsBent ? startDrop : 0.0f));
        if (startIsBent)
            path.cubicTo(start.translated(0.0f, curveHandle * startDrop),
                         start.translated(curveHandle * startBend, 0.0f), start.translated(startBend, 0.0f));
        path.lineTo(finish.translated(finishIsBent ? -finishBend : 0.0f, 0.0f));
        if (finishIsBent)
            path.cubicTo(finish.translated(-curveHandle * finishBend, 0.0f),
                         finish.translated(0.0f, curveHandle * finishDrop),
                         finish.translated(0.0f, finishDrop));
        return path;
    }
};

// Fills a tab in a corner of a frame, rounded where it meets the frame's corner and opposite that. Returns
// the box for its text.
juce::Rectangle<int> fillCornerTab(juce::Graphics& g, juce::Rectangle<float> area, float width, float height,
                                   int corner, float radius, juce::Colour colour) {
    // The outline below is written once, with its near top and far bottom corners rounded.
    // Mirroring exchanges left and right, which brings one of the rounded corners onto the frame's
    // own corner in all four cases.
    const bool mirrored = corner == TouchLookAndFeel::TopRight || corner == TouchLookAndFeel::BottomLeft;
    const bool atRight = corner == TouchLookAndFeel::TopRight || corner == TouchLookAndFeel::BottomRight;
    const bool atBottom = corner == TouchLookAndFeel::BottomRight || corner == TouchLookAndFeel::BottomLeft;
    const float direction = mirrored ? -1.0f : 1.0f;
    // At the bottom it is the far side that meets the frame's corner, so the shape starts one
    // width away. For BottomLeft with the left edge at 0 and width 40, x is 40 and the tab runs
    // leftwards from there.
    const float x = (atRight ? area.getRight() : area.getX()) - (atBottom ? direction * width : 0.0f);
    const float y = atBottom ? area.getBottom() - height : area.getY();

    const float nearX = x + 0.5f * direction, farX = nearX + direction * width, curve = direction * radius;
    const float top = y + 0.5f, bottom = top + height;
    juce::Path tab;
    tab.startNewSubPath(nearX, top + radius);
    tab.cubicTo(nearX, y + curveHandle * radius, nearX + curveHandle * curve, top, nearX + curve, top);
    tab.lineTo(farX, top);
    tab.lineTo(farX, bottom - radius);
    tab.cubicTo(farX, bottom - curveHandle * radius, farX - curveHandle * curve, bottom, farX - curve,
                bottom);
    tab.lineTo(nearX, bottom);
    tab.closeSubPath();
    g.setColour(colour);
    g.fillPath(tab);
    // A mirrored tab extends to the left of x, but the box needs its left edge: for TopRight with
    // the right edge at 200 and width 40, that is 200 - 40 + 1 = 161.
    return {int(x) - (mirrored ? int(width) : 0) + 1, int(y) + 1, int(width), int(height)};
}

}  // namespace

void TouchLookAndFeel::drawFocusHighlight(juce::Graphics& g, juce::Colour fill, juce::Colour frame, Rect area,
                                          float inset, float thickness) {
    TouchDrawing::fillRounded(g, area.toFloat().reduced(inset), fill, 4.0f);
    drawFrame(g, area.toFloat(), thickness, TouchDrawing::cornerSize, frame);
}

void TouchLookAndFeel::drawAccentOutline(juce::Graphics& g, Rect area) {
    TouchDrawing::outlineRounded(g, area.toFloat(), TouchPalette::red);
}

void TouchLookAndFeel::drawUnderline(juce::Graphics& g, bool active, RectF area, juce::Colour colour) {
    g.setColour(active ? TouchPalette::red : colour);
    // The line takes the last pixel row inside the area: row 39 for a bottom edge at 40.
    g.drawHorizontalLine(int(area.getBottom()) - 1, area.getX(), area.getRight());
}

void TouchLookAndFeel::createHorizontalBentLine(juce::Path& path, juce::Graphics& g, juce::Colour colour,
                                                float thickness, PointF from, PointF to, bool bendUp,
                                                int bentEnds, float startBend, float endBend) {
    BentLine line = BentLine::orderedByX(from, to, bentEnds, startBend, endBend);
    // The ends are in order by now, so these half pixels move both of them inwards.
    line.start.x += 0.5f;
    line.finish.x -= 0.5f;
    // With bendUp the ends curve downwards, so the straight part lies above them.
    path = line.toPath(bendUp ? 1.0f : -1.0f);
    g.setColour(colour);
    g.strokePath(path, juce::PathStrokeType(thickness));
}

void TouchLookAndFeel::drawHorizontalBentLine(juce::Graphics& g, juce::Colour colour, float thickness, int x1,
                                              int y1, int x2, int y2, bool bendUp, int bentEnds,
                                              float startBend, float endBend) {
    juce::Path path;
    createHorizontalBentLine(path, g, colour, thickness, juce::Point(x1, y1).toFloat(),
                             juce::Point(x2, y2).toFloat(), bendUp, bentEnds, startBend, endBend);
}

void TouchLookAndFeel::createVerticalBentLine(juce::Path& path, juce::Graphics& g, juce::Colour colour,
                                              float thickness, PointF from, PointF to, int direction,
                                              int bentEnds, float startBend, float endBend) {
    // The line is built lying down, and then x and y are exchanged.
    BentLine line = BentLine::orderedByX(from, to, bentEnds, startBend, endBend);
    line.start = {line.start.y + 0.5f, line.start.x};
    line.finish = {line.finish.y + 0.5f, line.finish.x};
    // After the exchange, side 1 bends the ends to the right. Direction 2 bends them to the left,
    // and any other value to the right.
    path = line.toPath(direction == 2 ? -1.0f : 1.0f);
    path.applyTransform({0.0f, 1.0f, 0.0f, 1.0f, 0.0f, 0.0f});
    g.setColour(colour);
    g.strokePath(path, juce::PathStrokeType(thickness));
}

void TouchLookAndFeel::drawVerticalBentLine(juce::Graphics& g, juce::Colour colour, float thickness, int x1,
                                            int y1, int x2, int y2, int direction, int bentEnds,
                                            float startBend, float endBend) {
    juce::Path path;
    createVerticalBentLine(path, g, colour, thickness, juce::Point(x1, y1).toFloat(),
                           juce::Point(x2, y2).toFloat(), direction, bentEnds, startBend, endBend);
}

void TouchLookAndFeel::drawFrame(juce::Graphics& g, RectF area, float thickness, float cornerSize,
                                 juce::Colour colour) {
    g.setColour(colour);
    // The inset is half a pixel whatever the thickness, so a stroke of 3 reaches 1 pixel outside
    // the area.
    g.drawRoundedRectangle(area.reduced(0.5f), cornerSize, thickness);
}

void TouchLookAndFeel::drawFrameWithLabelTab(juce::Graphics& g, RectF area, float tabHeight, int corner,
                                             const juce::String& label, float thickness, float cornerSize,
                                             juce::Colour frame, juce::Colour tab, juce::Colour text) {
    if (label.isNotEmpty()) {
        g.setFont(titilliumWebFont(FontStyle::SemiBold, 30.42f));
        // The extra W leaves room around the label, and the tab is at least as wide as it is high.
        // The font set above both measures and draws the label.
        const float width = std::max(tabHeight, exactTextWidth(g.getCurrentFont(), label + "W"));
        const Rect box = fillCornerTab(g, area, width, tabHeight, corner, cornerSize, tab);
        // fillCornerTab has left the tab's colour set, so the text needs its own.
        g.setColour(text);
        g.drawText(label, box, juce::Justification::centred, false);
    }
    drawFrame(g, area, thickness, cornerSize, frame);
}

void TouchLookAndFeel::drawFrameWithBadges(juce::Graphics& g, RectF area, float badgeSize, int firstNumber,
                                           int secondNumber, float thickness, float cornerSize,
                                           juce::Colour frame, juce::Colour badge, juce::Colour text) {
    // A number of 0 means no badge in that corner.
    if (firstNumber != 0) drawCornerBadge(g, area, badgeSize, firstNumber, TopLeft, cornerSize, badge, text);
    if (secondNumber != 0)
        drawCornerBadge(g, area, badgeSize, secondNumber, TopRight, cornerSize, badge, text);
    drawFrame(g, area, thickness, cornerSize, frame);
}

void TouchLookAndFeel::drawCornerBadge(juce::Graphics& g, RectF area, float size, int number, int corner,
                                       float cornerSize, juce::Colour badge, juce::Colour text) {
    const Rect box = fillCornerTab(g, area, size, size, corner, cornerSize, badge);
    TouchDrawing::setText(g, FontStyle::Light, 18.25f, text);
    g.drawText("Q" + juce::String(unsigned(number)), box, juce::Justification::centred, false);
}

}  // namespace Zel
