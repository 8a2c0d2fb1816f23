/*
 * Paints the backgrounds of panels, title bars, messages, toggle tiles and image components. Most
 * methods are a short stack of fills and outlines in which later shapes cover earlier ones, so the
 * order of calls matters. drawImageComponentBackground is the general one: it turns a numeric kind
 * into one of many looks, using the two helpers here for shapes with only some corners rounded.
 */
#include "ui/touch/look/BackgroundStyle.h"
#include "ui/touch/look/Drawing.h"
#include "ui/touch/look/TouchLookAndFeel.h"

namespace Zel {

namespace {

// One bit for each corner, so corners can be combined with |: right side only is 2 + 8 = 10.
enum RoundedCorners {
    topLeftRounded = 1,
    topRightRounded = 2,
    bottomLeftRounded = 4,
    bottomRightRounded = 8
};

// Only the size of area is used and the shape starts at the origin. The fill colour must already
// be set in the context.
void fillPartlyRounded(juce::Graphics& g, juce::Rectangle<float> area, int corners) {
    juce::Path path;
    path.addRoundedRectangle(0.0f, 0.0f, area.getWidth(), area.getHeight(), TouchDrawing::cornerSize,
                             TouchDrawing::cornerSize, corners & topLeftRounded, corners & topRightRounded,
                             corners & bottomLeftRounded, corners & bottomRightRounded);
    g.fillPath(path);
}

// A thin bar across the width, rounded at its upper corners.
void fillCap(TouchLookAndFeel& look, juce::Graphics& g, float width, float y, juce::Colour colour) {
    juce::Path cap;
    look.createHorizontalBentLine(cap, g, colour, 0.0f, {0.0f, y}, {width, y}, true,
                                  TouchLookAndFeel::BothEnds, 5.0f, 5.0f);
    // The lower edge runs back to x 0 at the height where the bent line ended, read from the path
    // so that it stays level. Filling closes the left side.
    cap.lineTo(0.0f, cap.getCurrentPosition().y);
    g.fillPath(cap);
}

}  // namespace

void TouchLookAndFeel::drawInsetPanel(juce::Graphics& g, Rect area) {
    const auto width = float(area.getWidth()), height = float(area.getHeight());
    TouchDrawing::fillArea(g, area.reduced(10), TouchPalette::grey09);
    // The outline is wider than the panel, so its sides fall outside and only its top and bottom
    // lines cross the panel. For 200 by 100 it spans x -20 to 220 and y 16 to 84.
    TouchDrawing::outlineRounded(g, {-0.1f * width, 0.16f * height, 1.2f * width, 0.68f * height},
                                 TouchPalette::grey14);
}

void TouchLookAndFeel::fillContentBackground(juce::Graphics& g, Rect area) {
    TouchDrawing::fillArea(g, area, TouchPalette::grey14);
}

void TouchLookAndFeel::fillAccent(juce::Graphics& g, int width, int height) {
    TouchDrawing::fillArea(g, {width, height}, TouchPalette::red);
}

void TouchLookAndFeel::drawOverlayTitlebar(juce::Graphics& g, Rect bounds, const juce::Image& icon,
                                           const juce::String& title, const juce::String& subtitle,
                                           int textWidth, bool iconOnly) {
    const int height = bounds.getHeight();
    g.fillAll(TouchPalette::grey18);
    // The icon gets a square as wide as the bar is high, and the text box starts where that square
    // ends.
    TouchDrawing::drawImage(g, icon, {height, height});
    if (iconOnly) return;

    Rect box(height, 0, textWidth, height);
    if (subtitle.isNotEmpty()) {
        TouchDrawing::setText(g, FontStyle::SemiBold, 24.34f, TouchPalette::blueGrey);
        // Both lines keep the full bar height and are only shifted, the subtitle up by 14 and the
        // title down by 14. Without a subtitle the title stays unshifted.
        g.drawText(subtitle, box.withY(-14), juce::Justification::left, true);
        box.setY(14);
    }
    juce::Font font = titilliumWebFont(FontStyle::Regular, 48.67f);
    // The title's font is adjusted before it goes into the context; the subtitle keeps its fixed
    // size and relies on the ellipsis.
    fitFontHeight(font, font.getHeight(), float(textWidth), title);
    g.setFont(font);
    g.setColour(TouchPalette::white);
    g.drawText(title, box, juce::Justification::left, true);
}

void TouchLookAndFeel::drawMessagePanel(RectF area, juce::Graphics& g, const juce::String& title,
                                        const juce::String& text) {
    // Fades from clear at the top to about 90 percent black (0xE6 is 230 of 255) at the bottom,
    // where the text sits.
    g.setGradientFill(
        juce::ColourGradient::vertical(TouchPalette::transparent, juce::Colour(0xE6000000), area));
    g.fillRect(area);

    RectF box = area.reduced(40.0f);
    TouchDrawing::setText(g, FontStyle::Thin, 80.0f, TouchPalette::white);
    g.drawText(title, box, juce::Justification::bottomLeft, true);
    // The title's width must be measured while its font is still current, before the next setText.
    // In a 1000-pixel area, a 300-pixel title leaves the text x 350 to 960. A title wider than the
    // box leaves no room for the text.
    box.removeFromLeft(exactTextWidth(g.getCurrentFont(), title) + 10.0f);
    TouchDrawing::setText(g, FontStyle::Thin, 60.0f, TouchPalette::white);
    g.drawText(text, box, juce::Justification::bottomRight, true);
}

void TouchLookAndFeel::drawToggleTile(juce::Graphics& g, Rect area, bool on) {
    RectF tile = area.withZeroOrigin().toFloat();
    TouchDrawing::fillRounded(g, tile, juce::Colour(on ? 0xFF363437 : 0xFF212022), 4.0f);
    // The strip is painted over the tile's lowest 8 pixels. Its corner radius of 4 is half its
    // height, which rounds the ends fully.
    if (on) TouchDrawing::fillRounded(g, tile.removeFromBottom(8.0f), juce::Colour(0xFF12BF70), 4.0f);
}

void TouchLookAndFeel::drawImageComponentBackground(juce::Graphics& g, int kind, Rect area,
                                                    juce::Colour colour, juce::Colour secondColour) {
    using namespace BackgroundStyle;
    using namespace TouchDrawing;
    const RectF box = area.toFloat();
    const int width = area.getWidth(), height = area.getHeight();
    // Cases that draw straight through g or call fillPartlyRounded depend on this colour; the
    // others pass theirs explicitly. A kind without a case paints nothing.
    g.setColour(colour);
    // clang-format off
    switch (kind) {
        case Outline:               return g.drawRect(area);
        // Insetting by half the line's thickness keeps the whole stroke within the area; the
        // 2-pixel outline below is inset by 1 for the same reason.
        case EllipseOutline:        return g.drawEllipse(box.reduced(0.5f), 1.0f);
        case RoundedOutline:        return outlineRounded(g, box, colour);
        case ThickRoundedOutline:   return g.drawRoundedRectangle(box.reduced(1.0f), cornerSize, 2.0f);
        case InsetRoundedOutline:   return outlineRounded(g, box.reduced(10.0f), colour);
        // Fills the whole clip region rather than area.
        case Filled:                return g.fillAll();
        case Ellipse:               return g.fillEllipse(box);
        case Rounded:               return fillRounded(g, box, colour);
        case RoundedRight:          return fillPartlyRounded(g, box, topRightRounded | bottomRightRounded);
        case RoundedLeft:           return fillPartlyRounded(g, box, topLeftRounded | bottomLeftRounded);
        case InsetRounded:          return fillRounded(g, box.reduced(10.5f), colour);
        case RoundedTopLeft:        return fillPartlyRounded(g, box, topLeftRounded);
        case RoundedTopRight:       return fillPartlyRounded(g, box, topRightRounded);
        case RoundedBottom:         return fillPartlyRounded(g, box, bottomLeftRounded | bottomRightRounded);
        // The cap begins 5 pixels above the bottom edge, at y 55 for a height of 60, and uses only
        // the second colour.
        case BottomCap:             return fillCap(*this, g, float(width), float(height - 5), secondColour);
        case SecondColourBottomBar: return fillArea(g, {0, height - 4, width, 4}, secondColour);
        case BottomBar:             return fillArea(g, {0, height - 4, width, 4}, colour);
        case RoundedOutlineWithCap:
            outlineRounded(g, box, secondColour);
            return fillCap(*this, g, float(width), 0.0f, secondColour);
        case RoundedWithTopBar:
            fillRounded(g, box.reduced(0.5f), colour);
            return fillArea(g, {5, 5, width - 10, 5}, secondColour);
        case FilledWithTopBar:
            fillArea(g, area, colour);
            return fillArea(g, {width, 3}, secondColour);
        case RoundedWithShadow:
            // The black shape sits 2 pixels lower than the coloured one drawn over it, so only a
            // thin rim shows below. At height 50 they span y 2 to 50 and 0 to 48.
            fillRounded(g, box.withTrimmedTop(2.0f), TouchPalette::black);
            return fillRounded(g, box.withTrimmedBottom(2.0f), colour);
    }
    // clang-format on
}

}  // namespace Zel
