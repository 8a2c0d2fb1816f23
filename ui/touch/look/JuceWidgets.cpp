/*
 * Draws JUCE's standard widgets in the touch style, through the look-and-feel methods that JUCE
 * calls for painting and layout. The methods do not depend on one another's order and keep nothing
 * between calls. Several rely on TouchDrawing::fillArea to skip areas that become empty at small
 * sizes. The progress bar's stripes follow the clock, so they move only when the bar is repainted.
 */
#include "editor/style/Palette.h"
#include "ui/touch/look/Drawing.h"
#include "ui/touch/look/TouchImages.h"
#include "ui/touch/look/TouchLookAndFeel.h"

namespace Zel {

namespace {

// The stripes move with the clock. They are cut out of the bar as it would look at this progress.
void drawProgressStripes(juce::Graphics& g, int width, int height, double progress, juce::Colour colour) {
    // The height must not be 0 here. The stripes lie one height apart, so the offset wraps without
    // a jump: at height 20 they move one pixel left every 15 ms and repeat after 300 ms.
    const int offset = int(juce::Time::getMillisecondCounter() / 15 % unsigned(height));
    const auto bottom = float(height), slant = bottom / 2.0f;
    juce::Path stripes;
    for (auto x = float(-offset); x < float(width + height); x += bottom)
        stripes.addQuadrilateral(x, 0.0f, x + slant, 0.0f, x, bottom, x - slant, bottom);

    // Progress of 1 or more fills the whole inside, 198 of 200 pixels. Zero, negative values and
    // NaN empty the clip, so no stripe shows.
    const int filledWidth = progress > 0.0 ? int((width - 2) * std::min(progress, 1.0)) : 0;
    g.reduceClipRegion(1, 1, std::max(0, filledWidth), std::max(0, height - 2));
    g.setColour(colour.withMultipliedAlpha(0.85f));
    g.fillPath(stripes);
}

}  // namespace

void TouchLookAndFeel::drawScrollbar(juce::Graphics& g, juce::ScrollBar&, int x, int y, int width, int height,
                                     bool vertical, int thumbStart, int thumbSize, bool, bool) {
    TouchDrawing::fillArea(g, {x, y, width, height}, paletteColour(16));
    const PointF gradientEnd = vertical ? PointF(float(width), 0.0f) : PointF(0.0f, float(height));
    // A vertical bar 12 wide at x 0, with thumbStart 30 and thumbSize 50, gets a thumb of 8 by 48
    // at (2, 31). A thumbSize of 2 or less leaves nothing to draw.
    const Rect thumb = vertical ? Rect(x + 2, thumbStart + 1, width - 4, thumbSize - 2)
                                : Rect(thumbStart + 1, y + 1, thumbSize - 2, height - 3);
    // The gradient runs across the bar, not along it.
    g.setGradientFill({paletteColour(17), PointF(), paletteColour(18), gradientEnd, false});
    if (!thumb.isEmpty()) g.fillRoundedRectangle(thumb.toFloat(), 2.0f);
}

void TouchLookAndFeel::drawButtonBackground(juce::Graphics& g, juce::Button& button, const juce::Colour&,
                                            bool, bool down) {
    const RectF bounds = button.getLocalBounds().toFloat();
    if (down) return TouchDrawing::fillRounded(g, bounds, TouchPalette::blueGrey);
    g.setColour(TouchPalette::grey42);
    // The stroke is centred on the edge, so JUCE's usual clipping to the component keeps 2.5 of
    // its 5 pixels.
    g.drawRoundedRectangle(bounds, TouchDrawing::cornerSize, 5.0f);
}

void TouchLookAndFeel::drawButtonText(juce::Graphics& g, juce::TextButton& button, bool, bool down) {
    const juce::Font font = getTextButtonFont(button, button.getHeight());
    g.setFont(font);
    g.setColour(down ? TouchPalette::grey14 : TouchPalette::grey42);
    // The y is a baseline, chosen to centre the ascent alone: height 60 and ascent 30 give 45.
    g.drawSingleLineText(button.getButtonText(), button.getWidth() / 2,
                         (button.getHeight() + int(font.getAscent())) / 2,
                         juce::Justification::horizontallyCentred);
}

void TouchLookAndFeel::fillTextEditorBackground(juce::Graphics& g, int width, int height, juce::TextEditor&) {
    TouchDrawing::fillArea(g, {width, height}, TouchPalette::blueGrey);
}

juce::CaretComponent* TouchLookAndFeel::createCaretComponent(juce::Component* keyFocusOwner) {
    // The V3 caret is kept and only recoloured. The caller takes ownership of it.
    auto* caret = LookAndFeel_V3::createCaretComponent(keyFocusOwner);
    caret->setColour(juce::CaretComponent::caretColourId, TouchPalette::grey12);
    return caret;
}

void TouchLookAndFeel::drawTreeviewPlusMinusBox(juce::Graphics& g, const RectF& area, juce::Colour,
                                                bool isOpen, bool) {
    // The image is tinted with the current colour, so this has to come first.
    g.setColour(TouchPalette::grey42);
    TouchDrawing::drawTintedImage(g, touchImage(isOpen ? TouchImage::OpenNode : TouchImage::ClosedNode),
                                  area.toNearestInt());
}

void TouchLookAndFeel::drawBubble(juce::Graphics& g, juce::BubbleComponent&, const PointF&, const RectF&) {
    g.fillAll(TouchPalette::grey09);
}

juce::Font TouchLookAndFeel::getComboBoxFont() {
    return titilliumWebFont(FontStyle::Regular, fontHeightForCapHeight(34.0f));
}

void TouchLookAndFeel::positionComboBoxText(juce::ComboBox& box, juce::Label& label) {
    label.setBounds(box.getLocalBounds());
    label.setFont(getComboBoxFont(box));
}

void TouchLookAndFeel::drawTableHeaderBackground(juce::Graphics& g, juce::TableHeaderComponent& header) {
    Rect area = header.getLocalBounds();
    // removeFromBottom shortens the area, so the line has to be cut off before the rest is filled.
    TouchDrawing::fillArea(g, area.removeFromBottom(1), TouchPalette::black);
    TouchDrawing::fillArea(g, area, TouchPalette::grey14);
}

void TouchLookAndFeel::drawTableHeaderColumn(juce::Graphics& g, juce::TableHeaderComponent& header,
                                             const juce::String& name, int columnId, int width, int height,
                                             bool, bool, int columnFlags) {
    // The column with id 1 gets no divider. Other named columns get one that stops 12 pixels from
    // the top and bottom, and none at a height of 24 or less.
    if (name.isNotEmpty() && columnId != 1)
        TouchDrawing::fillArea(g, {0, 12, 1, height - 24}, TouchPalette::grey09);

    // A sort id of 0 means that no column is sorted, and then no title is dimmed.
    const bool anotherIsSorted = header.getSortColumnId() != 0 && header.getSortColumnId() != columnId;
    TouchDrawing::setText(g, FontStyle::SemiBold, 28.0f,
                          anotherIsSorted ? TouchPalette::grey42.darker(0.5f) : TouchPalette::grey42);
    const bool forwards = columnFlags & juce::TableHeaderComponent::sortedForwards;
    if (forwards || (columnFlags & juce::TableHeaderComponent::sortedBackwards)) {
        juce::Path arrow;
        // The tip points up for forwards, because y grows downwards. In a 200 by 60 header cell
        // the arrow is fitted into a box of 26 by 56 at (168, 2).
        arrow.addTriangle(0.0f, 0.0f, 0.5f, forwards ? -0.8f : 0.8f, 1.0f, 0.0f);
        const Rect box = Rect(width - 4, height).removeFromRight(height / 2).reduced(2);
        if (!box.isEmpty()) g.fillPath(arrow, arrow.getTransformToScaleToFit(box.toFloat(), true));
    }
    g.drawText(name, 24, 0, width - 24, height, juce::Justification::centredLeft, true);
}

void TouchLookAndFeel::drawProgressBar(juce::Graphics& g, juce::ProgressBar&, int width, int height,
                                       double progress, const juce::String& text) {
    if (width <= 0 || height <= 0) return;
    const RectF bar = Rect(width, height).toFloat().reduced(0.5f);
    juce::Path outline;
    outline.addRoundedRectangle(bar, TouchDrawing::cornerSize);
    // Restores the clip on both ways out, also after drawProgressStripes has narrowed it further.
    const juce::Graphics::ScopedSaveState unclipped(g);
    g.reduceClipRegion(outline);
    g.fillAll(getProgressBarBackgroundColour());
    // Written as a negation so that NaN goes to the stripes too. The text is not drawn on this
    // path.
    if (!(progress >= 0.0 && progress < 1.0))
        return drawProgressStripes(g, width, height, progress, getProgressBarFillColour());

    g.setColour(getProgressBarFillColour());
    g.fillRect(bar.withWidth(bar.getWidth() * float(progress)));
    TouchDrawing::setText(g, FontStyle::Thin, 0.85f * float(height), getProgressBarTextColour());
    g.drawText(text, int(0.021f * float(width)), 0, width, height, juce::Justification::left, false);
}

}  // namespace Zel
