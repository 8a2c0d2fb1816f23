/*
 * Paints on-screen keyboard keys and two command buttons. A key is built in two calls, a face from
 * drawKeycapBackground and then a caption from drawKeycapText, with KeycapKind choosing colours,
 * font and which parts appear. The simpler keyboard-button methods forward to these as Character
 * keys, and the command buttons borrow the same pressed face through drawCommandKeyFace. No state
 * is kept here between calls: colour and font live in the Graphics context, so they are set just
 * before the text is drawn.
 */
#include "ui/touch/look/Drawing.h"
#include "ui/touch/look/TouchImages.h"
#include "ui/touch/look/TouchLookAndFeel.h"

namespace Zel {

namespace {

constexpr float characterFontHeight = 83.66f, commandFontHeight = 60.84f;

juce::Colour keySymbolColour(bool enabled) {
    return enabled ? TouchPalette::white : TouchPalette::grey14;
}

// APPLY and DO IT show their outline even at rest.
void drawCommandKeyFace(TouchLookAndFeel& look, juce::Rectangle<float> area, juce::Graphics& g,
                        bool pressed) {
    if (pressed)
        look.drawKeyboardButtonBackground(area, g, true);
    else
        TouchDrawing::outlineRounded(g, area, TouchPalette::grey14);
}

}  // namespace

// At rest only Space gets a fill and only DoIt an outline; the other kinds leave what lies behind
// them visible.
void TouchLookAndFeel::drawKeycapBackground(RectF area, juce::Graphics& g, bool pressed, KeycapKind kind) {
    if (kind == KeycapKind::Space)
        TouchDrawing::fillRounded(g, area.reduced(0.5f),
                                  pressed ? TouchPalette::grey18Brighter : TouchPalette::grey18);
    else if (pressed)
        TouchDrawing::fillRounded(g, area.reduced(0.5f), TouchPalette::grey14);

    // The backspace symbol is an image, so it belongs to the face, and drawKeycapText returns
    // early for that kind. It must follow the fill, which would otherwise cover it on a pressed
    // key.
    if (kind == KeycapKind::Backspace)
        TouchDrawing::drawImage(g, touchImage(TouchImage::Backspace), area.toNearestInt());
    if (pressed || kind == KeycapKind::DoIt)
        TouchDrawing::outlineRounded(g, area, pressed ? TouchPalette::grey42 : TouchPalette::grey14);
}

// The enabled flag dims Character, Shift and Alternate captions; DoIt stays red either way.
void TouchLookAndFeel::drawKeycapText(RectF area, juce::Graphics& g, const juce::String& text, bool enabled,
                                      KeycapKind kind) {
    if (kind == KeycapKind::Character)
        TouchDrawing::setText(g, FontStyle::Light, characterFontHeight, keySymbolColour(enabled));
    else if (kind == KeycapKind::Shift)
        TouchDrawing::setText(g, FontStyle::Light, 73.0f, keySymbolColour(enabled));
    else if (kind == KeycapKind::Alternate)
        TouchDrawing::setText(g, FontStyle::Light, 60.0f, keySymbolColour(enabled));
    else if (kind == KeycapKind::DoIt)
        TouchDrawing::setText(g, FontStyle::Regular, 60.0f, TouchPalette::red);
    else
        return;
    g.drawText(text, area, juce::Justification::centred, false);
}

// Only the size of area is used, so the symbol is placed from the context's origin.
void TouchLookAndFeel::drawShiftSymbol(Rect area, juce::Graphics& g, bool enabled, bool filled, bool locked) {
    const auto width = float(area.getWidth()), height = float(area.getHeight());
    juce::Path arrow;
    // The corners are fractions of the key: on a 100 by 80 key the tip lands at (50, 26.4) and the
    // stem ends at y 52.
    arrow.startNewSubPath(0.4f, 0.5f);
    for (const PointF corner : {PointF(0.5f, 0.33f), PointF(0.6f, 0.5f), PointF(0.55f, 0.5f),
                                PointF(0.55f, 0.65f), PointF(0.45f, 0.65f), PointF(0.45f, 0.5f)})
        arrow.lineTo(corner);
    arrow.closeSubPath();
    // Scaling the path before stroking keeps the outline one pixel thick whatever the key size.
    arrow.applyTransform(juce::AffineTransform::scale(width, height));

    g.setColour(keySymbolColour(enabled));
    if (!filled) return g.strokePath(arrow, juce::PathStrokeType(1.0f));
    g.fillPath(arrow);
    // The lock bar is as wide as the arrow head and sits at 8/10 of the height, y 64 on an
    // 80-pixel key. It is reached only for a filled arrow, so locked has no effect without filled.
    if (locked) g.drawHorizontalLine(area.getHeight() * 8 / 10, 0.4f * width, 0.6f * width);
}

void TouchLookAndFeel::drawAlphaNumericKeyboardBackground(RectF area, juce::Graphics& g) {
    g.setColour(TouchPalette::grey09);
    g.fillRect(area);
    g.drawVerticalLine(0, 0.0f, area.getHeight());
}

void TouchLookAndFeel::drawNumericKeyboardBackground(RectF area, juce::Graphics& g) {
    drawAlphaNumericKeyboardBackground(area, g);
}

void TouchLookAndFeel::drawKeyboardButtonBackground(RectF area, juce::Graphics& g, bool pressed) {
    drawKeycapBackground(area, g, pressed, KeycapKind::Character);
}

void TouchLookAndFeel::drawKeyboardButtonText(RectF area, juce::Graphics& g, const juce::String& text) {
    drawKeycapText(area, g, text, true, KeycapKind::Character);
}

void TouchLookAndFeel::drawKeyboardButtonImage(Rect area, juce::Graphics& g, const juce::Image& image) {
    TouchDrawing::drawImage(g, image, area.withZeroOrigin());
}

void TouchLookAndFeel::drawApplyButton(RectF area, juce::Graphics& g, const juce::String& text,
                                       bool pressed) {
    drawCommandKeyFace(*this, area, g, pressed);
    TouchDrawing::setText(g, FontStyle::Regular, commandFontHeight, TouchPalette::white);
    g.drawText(text, area, juce::Justification::centred, false);
}

void TouchLookAndFeel::drawDoItButton(RectF area, juce::Graphics& g, const juce::String& text, bool pressed) {
    drawCommandKeyFace(*this, area, g, pressed);
    Rect box = area.withZeroOrigin().toNearestInt();
    TouchDrawing::setText(g, FontStyle::Regular, commandFontHeight, TouchPalette::red);
    // removeFromLeft also shrinks box, so this must come before the text: a 200-pixel button gives
    // 80 to the image and leaves 120, from x 80, for the caption.
    TouchDrawing::drawTintedImage(g, touchImage(TouchImage::DoIt),
                                  box.removeFromLeft(box.getWidth() * 4 / 10));
    g.drawText(text, box, juce::Justification::left, false);
}

}  // namespace Zel
