/*
 * Supplies the base layer of the look: default colours, fonts and the drawing of buttons, tick
 * boxes, text editors, tooltips, alerts, menu bars, tables and progress bars. The constructor
 * fills in colour ids that are read back through findColour, so a component's own setting wins;
 * other colours are constants or palette entries. getDefaultFont switches to Roboto when the
 * default typeface isn't installed. A derived look can change a method here by overriding another
 * that it calls, as with getPopupMenuFont and the section header.
 */
#include "editor/look/DrexSimpleLookAndFeel.h"

#include "editor/style/Fonts.h"
#include "editor/style/Palette.h"

namespace Zel {
namespace {

// Colours are written as alpha, red, green and blue: 0xff3c3d41 is opaque with 3c, 3d and 41.
constexpr uint32_t darkButtonColour = 0xff3c3d41;
constexpr uint32_t pressedButtonColour = 0xffc7ced1;
constexpr uint32_t alertBodyColour = 0xff2e3034;
constexpr uint32_t alertFrameColour = 0xff222327;
constexpr uint32_t tableHeaderColour = 0xff424347;
constexpr uint32_t darkTextColour = 0xff202020;
constexpr uint32_t tooltipColour = 0xfffcf9eb;

constexpr const char* defaultTypefaceName = "Arial";

// JUCE draws nothing at all with a typeface that isn't installed.
bool isDefaultTypefaceInstalled() {
    // The typefaces are searched at the first call and the answer is kept, so one installed later
    // counts after a restart.
    static const bool isInstalled = juce::Font::findAllTypefaceNames().contains(defaultTypefaceName);
    return isInstalled;
}

void drawAlertIcon(juce::Graphics& g, juce::MessageBoxIconType type, juce::Rectangle<int> area) {
    const int size = area.getWidth();
    // The margin is also the width of the dark outline. Half of the stroke falls outside the
    // shape, so insetting by the full margin keeps it within the area. An icon of 67 pixels gets
    // 6.
    const float margin = size > 40 ? 6.0f : size > 20 ? 3.0f : 2.0f;
    const auto square = area.toFloat().reduced(margin);

    juce::Path shape;
    juce::Colour colour(255, 89, 89);
    const char* glyph = "!";
    if (type == juce::MessageBoxIconType::WarningIcon) {
        shape.addTriangle({square.getCentreX(), square.getY()}, square.getBottomRight(),
                          square.getBottomLeft());
        shape = shape.createPathWithRoundedCorners(size > 40 ? 5.0f : margin);
    } else {
        // Any type besides warning and info ends up as a question mark, so drawAlertBox holds
        // NoIcon back.
        const bool isInformation = type == juce::MessageBoxIconType::InfoIcon;
        shape.addEllipse(square);
        colour = isInformation ? juce::Colour(106, 178, 201) : juce::Colour(255, 168, 0);
        glyph = isInformation ? "i" : "?";
    }
    g.setColour(juce::Colours::black.withAlpha(0.8f));
    // Stroked before the fill, which then covers the inner half of the line and leaves the outer
    // half as a rim.
    g.strokePath(shape, juce::PathStrokeType(margin));
    g.setColour(colour);
    g.fillPath(shape);

    g.setFont(DrexSimpleLookAndFeel::getDefaultFont(0.9f * square.getHeight(), juce::Font::bold));
    if (size < 20) {
        g.setColour(juce::Colours::black);
        g.drawText(glyph, square.translated(-1.0f, 0.0f), juce::Justification::centred, false);
    }
    g.setColour(juce::Colours::white);
    g.drawText(glyph, square, juce::Justification::centred, false);
}

// The outline of a ticked box, open where the tick leaves it.
juce::Path openTickBox(juce::Rectangle<float> box) {
    juce::Path outline;
    // Starts at 70% of the top edge, runs round the left and bottom and stops halfway up the right
    // side. The gap is the top right corner, where drawTickBox ends its tick.
    outline.startNewSubPath(box.getRelativePoint(0.7f, 0.0f));
    outline.lineTo(box.getTopLeft());
    outline.lineTo(box.getBottomLeft());
    outline.lineTo(box.getBottomRight());
    outline.lineTo(box.getRelativePoint(1.0f, 0.5f));
    return outline.createPathWithRoundedCorners(2.0f);
}

juce::Path progressStripes(int width, int height) {
    const float period = float(height);
    // Moves one pixel every 15 ms and wraps after one period, so the pattern repeats without a
    // jump; a height of 20 takes 300 ms. The height must be positive because it is the divisor,
    // and drawProgressBar returns early when it isn't.
    const float shift = float(juce::Time::getMillisecondCounter() / 15 % uint32_t(height));
    juce::Path stripes;
    // One extra period at the end covers the right edge, since each stripe leans to the left on
    // its way down.
    for (float x = -shift; x < float(width) + period; x += period)
        stripes.addQuadrilateral(x, 0.0f, x + period / 2, 0.0f, x, period, x - period / 2, period);
    return stripes;
}

}  // namespace

DrexSimpleLookAndFeel::DrexSimpleLookAndFeel() {
    using namespace juce;
    setPaletteTint(0.57f, 0.15f);
    // Fonts that ask for JUCE's default sans serif get this typeface, unless getTypefaceForFont
    // finds it missing.
    setDefaultSansSerifTypefaceName(defaultTypefaceName);

    setColour(TextButton::buttonColourId, Colour(darkButtonColour));
    setColour(TextButton::buttonOnColourId, Colour(pressedButtonColour));
    setColour(TextButton::textColourOffId, Colours::lightgrey);
    setColour(TextButton::textColourOnId, Colours::lightgrey);
    setColour(TextEditor::highlightColourId, Colours::grey);
    setColour(TextEditor::highlightedTextColourId, Colours::white);
    setColour(CaretComponent::caretColourId, Colours::lightgrey);
    setColour(TextEditor::outlineColourId, Colours::transparentBlack);
    setColour(TextEditor::focusedOutlineColourId, Colours::transparentBlack);
    setColour(TextEditor::shadowColourId, Colours::transparentWhite);
    setColour(Label::textColourId, Colour(darkTextColour));
    setColour(Label::outlineColourId, Colours::transparentBlack);
    setColour(ComboBox::textColourId, Colour(darkTextColour));
    // drawAlertBox fills the body from the constant itself, so changing this id doesn't change the
    // box it paints.
    setColour(AlertWindow::backgroundColourId, Colour(alertBodyColour));
    setColour(AlertWindow::textColourId, Colours::white);
}

juce::Font DrexSimpleLookAndFeel::getDefaultFont(float height, int styleFlags) {
    if (isDefaultTypefaceInstalled()) return makeFont(defaultTypefaceName, height, styleFlags);
    // The fallback keeps bold and italic. Other style flags, such as underline, are dropped.
    const bool isItalic = styleFlags & juce::Font::italic;
    if (styleFlags & juce::Font::bold)
        return robotoFont(isItalic ? FontStyle::BoldItalic : FontStyle::Bold, height);
    return robotoFont(isItalic ? FontStyle::Italic : FontStyle::Regular, height);
}

juce::Typeface::Ptr DrexSimpleLookAndFeel::getTypefaceForFont(const juce::Font& font) {
    // A font that names the default sans serif is redirected to the fallback with its height and
    // style. Other fonts, and this one when the typeface is installed, take JUCE's usual route.
    if (font.getTypefaceName() == juce::Font::getDefaultSansSerifFontName() && !isDefaultTypefaceInstalled())
        return getDefaultFont(font.getHeight(), font.getStyleFlags()).getTypefacePtr();
    return LookAndFeel_V2::getTypefaceForFont(font);
}

void DrexSimpleLookAndFeel::fillTriangle(juce::Graphics& g, juce::Point<float> a, juce::Point<float> b,
                                         juce::Point<float> c) {
    juce::Path triangle;
    triangle.addTriangle(a, b, c);
    g.fillPath(triangle);
}

// Buttons

void DrexSimpleLookAndFeel::drawScrollbarButton(juce::Graphics& g, juce::ScrollBar&, int width, int height,
                                                int direction, bool, bool, bool isDown) {
    // Up, right, down and left, in fractions of the button's size.
    constexpr juce::Point<float> arrows[4][3] = {{{0.5f, 0.2f}, {0.1f, 0.7f}, {0.9f, 0.7f}},
                                                 {{0.8f, 0.5f}, {0.3f, 0.1f}, {0.3f, 0.9f}},
                                                 {{0.5f, 0.8f}, {0.1f, 0.3f}, {0.9f, 0.3f}},
                                                 {{0.2f, 0.5f}, {0.7f, 0.1f}, {0.7f, 0.9f}}};
    // The mask turns any direction into an index from 0 to 3.
    const auto& corners = arrows[direction & 3];
    const juce::Point size{float(width), float(height)};
    g.fillAll(paletteColour(16));
    g.setColour(isDown ? paletteColour(17).contrasting(0.2f) : paletteColour(17));
    // Multiplying two points works on x and y separately: in a button of 20 by 10 the corner 0.5,
    // 0.2 lands at 10, 2.
    fillTriangle(g, corners[0] * size, corners[1] * size, corners[2] * size);
}

juce::Font DrexSimpleLookAndFeel::getTextButtonFont(juce::TextButton&, int buttonHeight) {
    return robotoFont(FontStyle::Regular, std::min(float(buttonHeight) * 0.6f, 15.0f) - 0.5f);
}

void DrexSimpleLookAndFeel::drawToggleButton(juce::Graphics& g, juce::ToggleButton& button, bool isHovered,
                                             bool isDown) {
    const float height = float(button.getHeight());
    // At a height of 24 the font limit is 15, the box is 16.5 with its top at 3.75, and the text
    // starts at 24.
    const float fontHeight = std::min(height * 0.75f, 15.0f);
    const float boxSize = fontHeight * 1.1f;
    drawTickBox(g, button, 4.0f, (height - boxSize) / 2, boxSize, boxSize, button.getToggleState(),
                button.isEnabled(), isHovered, isDown);

    const auto textArea = button.getLocalBounds().withTrimmedLeft(int(boxSize) + 8).withTrimmedRight(2);
    if (textArea.isEmpty()) return;
    g.setColour(button.findColour(juce::ToggleButton::textColourId));
    // Must follow setColour, since setOpacity alters the current colour.
    if (!button.isEnabled()) g.setOpacity(0.5f);
    g.setFont(robotoFont(FontStyle::Regular, fontHeight - 0.5f));
    g.drawFittedText(button.getButtonText(), textArea, juce::Justification::centredLeft, 10);
}

void DrexSimpleLookAndFeel::drawTickBox(juce::Graphics& g, juce::Component&, float x, float y, float width,
                                        float height, bool isTicked, bool isEnabled, bool, bool) {
    const juce::Rectangle box(x, y, width, height);
    g.setColour(juce::Colours::grey.brighter(0.2f));
    if (!isTicked) {
        g.drawRoundedRectangle(box, 2.0f, 1.0f);
        return;
    }
    g.strokePath(openTickBox(box), juce::PathStrokeType(1.0f));

    juce::Path tick;
    // The points are given in nineteenths of the box. In a box of 19 they are 6, 9 then 9.5, 11.5
    // then 19, 1, so the tick leaves through the gap of openTickBox.
    tick.startNewSubPath(box.getRelativePoint(6.0f / 19, 9.0f / 19));
    tick.lineTo(box.getRelativePoint(9.5f / 19, 11.5f / 19));
    tick.lineTo(box.getRelativePoint(1.0f, 1.0f / 19));
    g.setColour(isEnabled ? juce::Colours::red.darker(0.4f) : juce::Colours::grey);
    g.strokePath(tick, juce::PathStrokeType(3.0f));
}

// Text

juce::Font DrexSimpleLookAndFeel::getLabelFont(juce::Label& label) {
    // Asking for the font also switches the label to a cached image, and the font set on the label
    // is ignored. DrexLookAndFeel::drawLabel reads label.getFont() instead and so bypasses this.
    label.setBufferedToImage(true);
    return robotoFont(FontStyle::Regular, 14.5f);
}

void DrexSimpleLookAndFeel::fillTextEditorBackground(juce::Graphics& g, int, int, juce::TextEditor& editor) {
    g.fillAll(editor.findColour(juce::TextEditor::backgroundColourId));
}

void DrexSimpleLookAndFeel::drawTextEditorOutline(juce::Graphics& g, int width, int height,
                                                  juce::TextEditor& editor) {
    if (!editor.isEnabled()) return;
    // A read-only editor keeps the plain outline even with the focus. The argument true counts
    // focus on a child component as well.
    const bool isEditing = editor.hasKeyboardFocus(true) && !editor.isReadOnly();
    g.setColour(editor.findColour(isEditing ? juce::TextEditor::focusedOutlineColourId
                                            : juce::TextEditor::outlineColourId));
    g.drawRect(0, 0, width, height);
}

void DrexSimpleLookAndFeel::drawBubble(juce::Graphics& g, juce::BubbleComponent&, const juce::Point<float>&,
                                       const juce::Rectangle<float>& body) {
    g.setColour(juce::Colour(tooltipColour));
    g.fillRect(body);
    g.setColour(juce::Colours::black);
    g.drawRect(body);
}

void DrexSimpleLookAndFeel::drawTooltip(juce::Graphics& g, const juce::String& text, int width, int height) {
    g.fillAll(juce::Colour(tooltipColour));
    g.setColour(juce::Colours::black.withAlpha(0.5f));
    g.drawRect(0, 0, width, height);
    g.setColour(juce::Colours::black);
    g.setFont(getDefaultFont(float(height) * 0.7f));
    g.drawFittedText(text, 0, 0, width, height, juce::Justification::centred, 1);
}

// Alerts

void DrexSimpleLookAndFeel::drawAlertBox(juce::Graphics& g, juce::AlertWindow& alert,
                                         const juce::Rectangle<int>& textArea, juce::TextLayout& text) {
    g.fillAll(juce::Colour(alertFrameColour));
    g.setColour(juce::Colour(alertBodyColour));
    // In a window 200 high with buttons the body is 152 high and ends at 154, and the frame colour
    // shows in the strip below. Without buttons the 4 stands for the 2 pixels of frame at top and
    // bottom.
    const int bodyHeight = alert.getHeight() - (alert.getNumButtons() > 0 ? 48 : 4);
    g.fillRoundedRectangle(alert.getLocalBounds().reduced(2).withHeight(bodyHeight).toFloat(), 2.0f);

    const bool hasIcon = alert.getAlertType() != juce::MessageBoxIconType::NoIcon;
    if (hasIcon) {
        // A window 50 or more high allows the full 67 pixels. Extra components or more than two
        // buttons add a limit from the text: one 10 high allows 60.
        int size = std::min(alert.getHeight() + 17, 67);
        if (alert.containsAnyExtraComponents() || alert.getNumButtons() > 2)
            size = std::min(size, textArea.getHeight() + 50);
        drawAlertIcon(g, alert.getAlertType(), {16, 16, size, size});
    }
    // 90 covers the icon's offset of 16, its largest size of 67 and a gap of 7.
    text.draw(g, textArea.withTrimmedLeft(hasIcon ? 90 : 0).toFloat());

    g.setColour(alert.findColour(juce::AlertWindow::outlineColourId));
    g.drawRect(alert.getLocalBounds());
}

juce::Font DrexSimpleLookAndFeel::getAlertWindowTitleFont() {
    return robotoFont(FontStyle::Bold, 21.5f);
}

juce::Font DrexSimpleLookAndFeel::getAlertWindowMessageFont() {
    return robotoFont(FontStyle::Regular, 14.5f);
}

juce::Font DrexSimpleLookAndFeel::getAlertWindowFont() {
    return robotoFont(FontStyle::Regular, 11.5f);
}

// Menus and tables

void DrexSimpleLookAndFeel::drawPopupMenuSectionHeader(juce::Graphics& g, const juce::Rectangle<int>& area,
                                                       const juce::String& name) {
    g.setFont(getPopupMenuFont().withHeight(13.0f));
    g.setColour(juce::Colours::lightgrey);
    g.drawFittedText(name, area.withTrimmedLeft(4).withTrimmedRight(12), juce::Justification::bottomLeft, 1);
}

void DrexSimpleLookAndFeel::drawMenuBarBackground(juce::Graphics& g, int, int, bool,
                                                  juce::MenuBarComponent&) {
    g.fillAll(paletteColour(1));
}

void DrexSimpleLookAndFeel::drawMenuBarItem(juce::Graphics& g, int width, int height, int,
                                            const juce::String& text, bool isHovered, bool isOpen, bool,
                                            juce::MenuBarComponent& bar) {
    if (bar.isEnabled() && (isOpen || isHovered)) g.fillAll(paletteColour(1).darker(0.15f));
    g.setColour(juce::Colours::black.withAlpha(enabledAlpha(bar)));
    g.setFont(robotoFont(FontStyle::Regular, 12.5f));
    g.drawFittedText(text, 0, 0, width, height, juce::Justification::centred, 1);
}

void DrexSimpleLookAndFeel::drawTableHeaderBackground(juce::Graphics& g, juce::TableHeaderComponent&) {
    g.fillAll(juce::Colour(tableHeaderColour));
}

void DrexSimpleLookAndFeel::drawTableHeaderColumn(juce::Graphics& g, juce::TableHeaderComponent&,
                                                  const juce::String& name, int, int width, int height,
                                                  bool isHovered, bool, int) {
    if (isHovered) g.fillAll(juce::Colour(tableHeaderColour).brighter(0.3f));
    g.setColour(juce::Colours::white);
    g.setFont(robotoFont(FontStyle::Bold, 12.5f));
    g.drawFittedText(name, 4, 0, width - 8, height, juce::Justification::centredLeft, 1);
}

// Bars and resizers

void DrexSimpleLookAndFeel::drawProgressBar(juce::Graphics& g, juce::ProgressBar&, int width, int height,
                                            double progress, const juce::String& text) {
    if (height <= 0) return;
    const juce::Colour blue(34, 136, 255);
    auto gradient = juce::ColourGradient::vertical(blue.brighter(0.4f), 0.0f, blue, float(height));
    // The stops at 0.5 and 0.501 nearly touch, which makes a hard edge halfway down: the upper
    // half fades from light to mid blue and the lower half is plain blue.
    gradient.addColour(0.5, blue.brighter(0.2f));
    gradient.addColour(0.501, blue);

    g.fillAll(paletteColour(46));
    g.setGradientFill(gradient);
    // A value outside 0 to 1, which JUCE takes as progress of unknown length, gets moving stripes.
    // At a width of 102 a progress of 0.25 fills 25 pixels, and std::max keeps tiny bars from a
    // negative size.
    if (progress >= 0.0 && progress <= 1.0)
        g.fillRect(1.0f, 1.0f, float(std::max(0, width - 2) * progress), float(std::max(0, height - 2)));
    else
        g.fillPath(progressStripes(width, height));

    if (progress >= 1.0) return;
    g.setColour(juce::Colours::white);
    g.setFont(getDefaultFont(float(height) * 0.6f, juce::Font::bold));
    g.drawText(text, 0, 0, width, height, juce::Justification::centred, false);
}

void DrexSimpleLookAndFeel::drawCornerResizer(juce::Graphics& g, int width, int height, bool, bool) {
    const float right = float(width - 2), bottom = float(height - 2);
    g.setColour(juce::Colour(160, 160, 160));
    // In a corner of 20 by 20 the points are 18, 5 then 5, 18 then 18, 18, which fills the lower
    // right half.
    fillTriangle(g, {right, 5.0f}, {5.0f, bottom}, {right, bottom});
}

void DrexSimpleLookAndFeel::drawStretchableLayoutResizerBar(juce::Graphics& g, int width, int, bool,
                                                            bool isHovered, bool isDragged) {
    g.fillAll(paletteColour(105));
    g.setColour(paletteColour(isHovered || isDragged ? 106 : 95));
    g.fillRect(0, 0, width, 2);
}

}  // namespace Zel
