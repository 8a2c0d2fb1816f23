/*
 * Declares the look that paints the touch widgets and replaces JUCE's painting of its standard
 * ones. Touch widgets call the drawing methods from their own paint code, while JUCE calls the
 * overrides at the end of the class. The class adds no fields of its own, so one shared object can
 * serve many widgets, and the values and states to draw come in as arguments. Most methods are
 * virtual: a derived look can replace one part, and the combined methods that call it, such as
 * drawFaderCap, then use the new part.
 */
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <span>

#include "ui/touch/values/TouchPalette.h"
#include "ui/touch/values/TouchSliderTypes.h"

namespace Zel {

// Keycap background and text are drawn by separate methods that both take a kind, so a key has to
// pass the same one to both.
enum class KeycapKind { Character, Space, Shift, Alternate, Backspace, DoIt };

// Where a numeric editor shows its name, and how it is drawn.
enum class NumericEditorLayout { NameAbove, NameBelow, NameLeft, ValueOnly };
// Independent of the layout: drawNumericEditorLabels takes one of each.
enum class NumericEditorStyle { Plain, SplitAtPoint, Tile };

// A row that TouchLookAndFeel::drawMenuItemRow and drawMultiLineText can draw.
struct TouchMenuRow : juce::Component {
    // The fields are plain data. Changing one doesn't repaint the row, so the owner has to call
    // repaint() itself.
    juce::String text;
    // Null by default, which stands for a row without an icon and has a width of 0.
    juce::Image icon;
    bool selected = false;
};

// Draws the touch widgets, and JUCE's own widgets where they appear among them. Angles are in radians,
// clockwise from twelve o'clock; a proportion is a value's place in its range, from 0 to 1. Message thread.
class TouchLookAndFeel : public juce::LookAndFeel_V3 {
public:
    using RevealType = Zel::RevealType;
    using Rect = juce::Rectangle<int>;
    using RectF = juce::Rectangle<float>;
    using PointF = juce::Point<float>;

    // The shared instance, which lives until JUCE shuts down.
    static TouchLookAndFeel* getInstance();
    // The component's own look if that is a touch look, and otherwise the shared one.
    static TouchLookAndFeel* getFor(const juce::Component& component);

    // Metrics, in pixels (TouchLookAndFeel.cpp)
    // Nothing here uses these but the height of an item.
    virtual int getMenuItemWidth(const juce::String& text, const juce::Image& image);
    // getMenuHeight has this height built in, so a derived look that overrides one has to override
    // the other.
    virtual int getMenuItemHeight() { return 75; }
    // Rows of 75 pixels with gaps of 2 between them and none after the last: three items give 3 *
    // 75 + 2 * 2 = 229. It expects at least one item, as 0 would give -2.
    virtual int getMenuHeight(int items) { return 77 * items - 2; }
    virtual float getSmallMetric() { return 16.0f; }
    virtual float getLargeMetric() { return 28.0f; }
    virtual std::pair<float, float> getProportionPair() { return {0.5f, 0.75f}; }
    // Sets the font's height, and lowers it until the text fits. A maxWidth of 0 sets no limit.
    virtual void fitFontHeight(juce::Font& font, float height, float maxWidth, const juce::String& text);

    // Labels and texts (Labels.cpp)
    virtual void styleSmallGreyLabel(juce::Label& label, juce::Justification justification);
    virtual void styleBlueGreyLabel(juce::Label& label, juce::Justification justification);
    virtual void styleLargeBlueGreyLabel(juce::Label& label, juce::Justification justification);
    virtual void styleFittedBlueGreyLabel(juce::Label& label, juce::Justification justification);
    virtual void styleThinWhiteLabel(juce::Label& label);
    virtual void styleSemiBoldBlueGreyLabel(juce::Label& label);
    virtual void styleCaptionLabel(juce::Label& label);
    virtual void styleBigValueLabel(juce::Label& label);
    // Draws the texts of both labels. The proportions are their shares of the area.
    void drawNumericEditorLabels(juce::Graphics& g, Rect area, const juce::Label& name,
                                 const juce::Label& value, float nameProportion, float valueProportion,
                                 const juce::String& unit, NumericEditorLayout layout,
                                 NumericEditorStyle style, juce::Colour background);
    // An empty first text isn't shown.
    void drawComboBoxFace(juce::Graphics& g, juce::Colour face, const juce::String& firstText, Rect firstBox,
                          juce::Colour firstColour, const juce::String& secondText, Rect secondBox,
                          juce::Colour secondColour);
    // Draws into half the box's width from leftOffset on; if compact, into the lower part of it.
    void drawComboBoxValueText(juce::Graphics& g, int width, int height, bool compact, int leftOffset,
                               const juce::String& text, juce::Colour colour, const juce::Font& font,
                               juce::Justification justification);

    // Frames and lines (Frames.cpp)
    enum BentEnds { NoEnd, StartEnd, FinishEnd, BothEnds };
    // Numbered clockwise from 0. The enum is unscoped, so a name converts to the int that the
    // corner parameters take. New values belong at the end, or the numbers of the others shift.
    enum Corner { TopLeft, TopRight, BottomRight, BottomLeft };

    virtual void drawFocusHighlight(juce::Graphics& g, juce::Colour fill, juce::Colour frame, Rect area,
                                    float inset, float thickness);
    virtual void drawAccentOutline(juce::Graphics& g, Rect area);
    virtual void drawUnderline(juce::Graphics& g, bool active, RectF area, juce::Colour colour);
    // Strokes a line whose ends curve away, and leaves its path in `path`. With bendUp the line lies above
    // its ends. A vertical line's ends bend to the left if the direction is 2, and otherwise to the right.
    virtual void createHorizontalBentLine(juce::Path& path, juce::Graphics& g, juce::Colour colour,
                                          float thickness, PointF from, PointF to, bool bendUp, int bentEnds,
                                          float startBend, float endBend);
    // Takes whole pixels and hands back no path; createHorizontalBentLine is the one to call when
    // the path is needed afterwards.
    virtual void drawHorizontalBentLine(juce::Graphics& g, juce::Colour colour, float thickness, int x1,
                                        int y1, int x2, int y2, bool bendUp, int bentEnds, float startBend,
                                        float endBend);
    virtual void createVerticalBentLine(juce::Path& path, juce::Graphics& g, juce::Colour colour,
                                        float thickness, PointF from, PointF to, int direction, int bentEnds,
                                        float startBend, float endBend);
    // The counterpart of createVerticalBentLine for whole pixels, again without a path for the
    // caller.
    virtual void drawVerticalBentLine(juce::Graphics& g, juce::Colour colour, float thickness, int x1, int y1,
                                      int x2, int y2, int direction, int bentEnds, float startBend,
                                      float endBend);
    virtual void drawFrame(juce::Graphics& g, RectF area, float thickness, float cornerSize,
                           juce::Colour colour);
    virtual void drawFrameWithLabelTab(juce::Graphics& g, RectF area, float tabHeight, int corner,
                                       const juce::String& label, float thickness, float cornerSize,
                                       juce::Colour frame, juce::Colour tab, juce::Colour text);
    // A number of 0 gets no badge.
    virtual void drawFrameWithBadges(juce::Graphics& g, RectF area, float badgeSize, int firstNumber,
                                     int secondNumber, float thickness, float cornerSize, juce::Colour frame,
                                     juce::Colour badge, juce::Colour text);
    virtual void drawCornerBadge(juce::Graphics& g, RectF area, float size, int number, int corner,
                                 float cornerSize, juce::Colour badge, juce::Colour text);

    // Fader scales (Scales.cpp)
    struct ScaleMark {
        // Not owned, so the text must live as long as the mark. String literals do.
        const char* label;  // UTF-8
        // 0 is where the cap's centre stands at the top of its travel, and 1 where it stands at
        // the bottom.
        float fromTop;      // the share of the cap's travel
        // Read by drawScaleLabels when its box is low. It doesn't affect ticks, and a mark written
        // with two values is major.
        bool major = true;
    };

    // Here and in the scales below, height and capHeight have to be those given to drawFaderCap,
    // or the marks won't meet the cap's index line. The labels end at the right edge of the width.
    virtual void drawThresholdScale(juce::Graphics& g, int width, int height, int capHeight);
    // Draws in the colour that is set, so a caller that uses it alone has to choose one first. The
    // places of the major ticks stay empty.
    virtual void drawFaderMinorTicks(juce::Graphics& g, int width, int height, int capHeight);
    // Calls drawFaderMinorTicks, so overriding that method changes this scale too. It draws no
    // labels and needs no font.
    virtual void drawPlainFaderScale(juce::Graphics& g, int width, int height, int capHeight);
    // The labels are drawn whether or not there are ticks. Their right ends are at textX, and a
    // positive textYOffset moves them down. The method sets its own font and leaves it set.
    virtual void drawMidiScale(juce::Graphics& g, int width, int height, int capHeight, bool ticks,
                               float fontHeight, int textX, int textYOffset);
    // Places its text as drawMidiScale does, but one pixel higher. With markZero the 0 dB label
    // turns white, and its tick, if there are ticks, gets a lighter grey than the others.
    virtual void drawVolumeScale(juce::Graphics& g, int width, int height, int capHeight, bool ticks,
                                 float fontHeight, int textX, int textYOffset, bool markZero);
    // Labels and ticks share one grey. The labels depend on the free travel: with a cap of 77, a
    // height below 227 leaves less than 150 pixels, and just four of the ten labels remain.
    virtual void drawGainFaderScale(juce::Graphics& g, int width, int height, int capHeight, bool ticks);
    // A box lower than 150 pixels shows only the major marks.
    void drawScaleLabels(juce::Graphics& g, Rect box, int labelWidth, std::span<const ScaleMark> marks);

    // Bars, thumbs and fader caps (Sliders.cpp)
    virtual void drawBar(juce::Graphics& g, Rect area, double proportion, bool vertical, bool bipolar,
                         juce::Colour background, juce::Colour outline, juce::Colour value);
    // The fill starts at the left, at the middle if bipolar, or at the right end if filledToEnd.
    // It paints the whole width and height black first, so it has to come before anything else in
    // the widget.
    virtual void drawHorizontalBarSlider(juce::Graphics& g, int width, int height, double proportion,
                                         bool bipolar, bool filledToEnd);
    // Draws the track and then the thumb without scaling it. Callers that need something between
    // the two, such as a revealed image, can call the next two methods themselves.
    virtual void drawTrackAndThumb(juce::Graphics& g, Rect area, const juce::Image& thumb, bool vertical,
                                   double proportion);
    // The thumb is measured here, not drawn: the track is shortened by the thumb's length, so that
    // its ends are where the thumb's centre stops.
    virtual void drawSliderTrack(juce::Graphics& g, Rect area, const juce::Image& thumb, bool vertical);
    // The area is that of the whole slider, not of the thumb. It has to be the one given to
    // drawSliderTrack for the two to line up.
    virtual void drawSliderThumb(juce::Graphics& g, Rect area, const juce::Image& thumb, bool vertical,
                                 double proportion, juce::RectanglePlacement placement);
    // Shows the part of a picture that the value uncovers, such as a lit track. The thumb is
    // measured, not drawn, so that the uncovered part ends under its centre. The picture should be
    // as long as the area along the slider, because both are cut at the same number of pixels.
    virtual void drawRevealedImage(juce::Graphics& g, Rect area, const juce::Image& thumb,
                                   const juce::Image& revealed, bool vertical, RevealType type,
                                   double proportion, juce::RectanglePlacement placement);
    // Calls the next two methods in turn, the slot before the cap, so that the cap covers the
    // upper end of the red fill.
    virtual void drawFaderCap(juce::Graphics& g, int width, int height, int slotWidth, double proportion,
                              const juce::Image& cap);
    // Needs the cap for its height, which sets where the slot begins and ends. A cap higher than
    // the widget leaves a slot one pixel long.
    virtual void drawFaderSlot(juce::Graphics& g, int width, int height, int slotWidth, double proportion,
                               const juce::Image& cap);
    // Centres the cap across the width and keeps its original size. The proportion must be the one
    // given to drawFaderSlot, or the index line leaves the end of the fill.
    virtual void drawFaderCapImage(juce::Graphics& g, int width, int height, int slotWidth, double proportion,
                                   const juce::Image& cap);

    // Knobs (Knobs.cpp)
    virtual void drawRingSegment(juce::Graphics& g, PointF centre, float outerRadius, float innerRadius,
                                 float fromAngle, float toAngle, juce::Colour colour);
    virtual void drawKnobBody(juce::Graphics& g, PointF centre, float radius, float ringInnerRadius,
                              float hubRadius);
    virtual void drawKnobOverlayDial(juce::Graphics& g, int size, PointF centre, float firstInset,
                                     float secondInset);
    virtual void drawArcGauge(juce::Graphics& g, int width, float proportion);

    // Rows of lists and menus (Rows.cpp). The backgrounds leave the colour set that suits the row's text.
    virtual void drawRowBackground(juce::Graphics& g, Rect area, bool highlighted);
    virtual void drawShiftedRowBackground(juce::Graphics& g, Rect area, bool highlighted, bool shiftRight);
    virtual void drawItemHighlight(juce::Graphics& g, Rect area, bool highlighted);
    virtual void drawItemBackground(juce::Graphics& g, Rect area, bool highlighted, int left, int extraWidth,
                                    bool rightEdge);
    virtual void drawItemTopBar(juce::Graphics& g, Rect area, bool active);
    virtual void drawItemTick(juce::Graphics& g, Rect area, bool ticked);
    virtual void drawItemIconAndText(juce::Graphics& g, Rect area, float iconPosition, float textPosition,
                                     const juce::Image& icon, const juce::String& text);
    virtual void drawItemText(juce::Graphics& g, Rect area, const juce::String& text);
    virtual void drawListHeader(juce::Graphics& g, Rect area, int textX, int height,
                                const juce::String& text);
    // Takes the component rather than an area, as the two methods below take a whole row, so the
    // size comes from the component itself.
    virtual void drawBottomDivider(juce::Graphics& g, juce::Component& component);
    virtual void drawMenuItemRow(juce::Graphics& g, TouchMenuRow& row);
    virtual void drawMultiLineText(juce::Graphics& g, TouchMenuRow& row);

    // Panels and backgrounds (Panels.cpp)
    virtual void drawInsetPanel(juce::Graphics& g, Rect area);
    virtual void fillContentBackground(juce::Graphics& g, Rect area);
    virtual void fillAccent(juce::Graphics& g, int width, int height);
    virtual void drawOverlayTitlebar(juce::Graphics& g, Rect bounds, const juce::Image& icon,
                                     const juce::String& title, const juce::String& subtitle, int textWidth,
                                     bool iconOnly);
    virtual void drawMessagePanel(RectF area, juce::Graphics& g, const juce::String& title,
                                  const juce::String& text);
    virtual void drawToggleTile(juce::Graphics& g, Rect area, bool on);
    // The kind is one of BackgroundStyle. Some kinds have a detail in the second colour.
    void drawImageComponentBackground(juce::Graphics& g, int kind, Rect area, juce::Colour colour,
                                      juce::Colour secondColour);

    // On-screen keyboards (Keys.cpp)
    virtual void drawKeycapBackground(RectF area, juce::Graphics& g, bool pressed, KeycapKind kind);
    virtual void drawKeycapText(RectF area, juce::Graphics& g, const juce::String& text, bool enabled,
                                KeycapKind kind);
    virtual void drawShiftSymbol(Rect area, juce::Graphics& g, bool enabled, bool filled, bool locked);
    virtual void drawAlphaNumericKeyboardBackground(RectF area, juce::Graphics& g);
    virtual void drawNumericKeyboardBackground(RectF area, juce::Graphics& g);
    // The text and the image of such a button have methods of their own, to be called after this
    // one so that the background doesn't cover them.
    virtual void drawKeyboardButtonBackground(RectF area, juce::Graphics& g, bool pressed);
    virtual void drawKeyboardButtonText(RectF area, juce::Graphics& g, const juce::String& text);
    virtual void drawKeyboardButtonImage(Rect area, juce::Graphics& g, const juce::Image& image);
    virtual void drawApplyButton(RectF area, juce::Graphics& g, const juce::String& text, bool pressed);
    virtual void drawDoItButton(RectF area, juce::Graphics& g, const juce::String& text, bool pressed);

    // JUCE's own widgets (JuceWidgets.cpp)
    void drawScrollbar(juce::Graphics& g, juce::ScrollBar&, int x, int y, int width, int height,
                       bool vertical, int thumbStart, int thumbSize, bool isMouseOver,
                       bool isMouseDown) override;
    // JUCE's text buttons call this first and drawButtonText after it, so the text lies on top.
    void drawButtonBackground(juce::Graphics& g, juce::Button& button, const juce::Colour&, bool highlighted,
                              bool down) override;
    void drawButtonText(juce::Graphics& g, juce::TextButton& button, bool highlighted, bool down) override;
    void fillTextEditorBackground(juce::Graphics& g, int width, int height, juce::TextEditor&) override;
    // JUCE calls this after it has painted the editor's contents. The empty body leaves editors
    // without an outline, focused or not.
    void drawTextEditorOutline(juce::Graphics&, int, int, juce::TextEditor&) override {}
    // The text editor that asks for the caret takes ownership of it, so each call has to return a
    // new object.
    juce::CaretComponent* createCaretComponent(juce::Component* keyFocusOwner) override;
    void drawTreeviewPlusMinusBox(juce::Graphics& g, const RectF& area, juce::Colour, bool isOpen,
                                  bool isMouseOver) override;
    // Makes JUCE draw the lines that connect the nodes of a tree, besides the boxes drawn above.
    bool areLinesDrawnForTreeView(juce::TreeView&) override { return true; }
    void drawBubble(juce::Graphics& g, juce::BubbleComponent&, const PointF& tip, const RectF& body) override;
    // The empty body stops JUCE from painting a background, outline or arrow for its combo boxes.
    // The box's text is in a child label, which still paints itself.
    void drawComboBox(juce::Graphics&, int, int, bool, int, int, int, int, juce::ComboBox&) override {}
    // An overload for callers that have no combo box at hand. JUCE calls the one below, which
    // passes on to it, so both give the same font.
    juce::Font getComboBoxFont();
    juce::Font getComboBoxFont(juce::ComboBox&) override { return getComboBoxFont(); }
    // JUCE leaves the label's place inside the box to the look, so this has to set the label's
    // bounds.
    void positionComboBoxText(juce::ComboBox& box, juce::Label& label) override;
    void drawTableHeaderBackground(juce::Graphics& g, juce::TableHeaderComponent& header) override;
    // JUCE calls this for one column at a time, with the origin at the column's corner. The flags
    // are bits of TableHeaderComponent's column flags, which also tell the direction of sorting.
    void drawTableHeaderColumn(juce::Graphics& g, juce::TableHeaderComponent& header,
                               const juce::String& name, int columnId, int width, int height,
                               bool isMouseOver, bool isMouseDown, int columnFlags) override;
    // JUCE also passes values outside 0 to 1, which stand for work of unknown length, so the
    // progress can't be used as a share of the width without a check.
    void drawProgressBar(juce::Graphics& g, juce::ProgressBar&, int width, int height, double progress,
                         const juce::String& text) override;
    // These three colours are virtual, so that a derived look can recolour the progress bar
    // without drawing it anew.
    virtual juce::Colour getProgressBarBackgroundColour() { return TouchPalette::grey09; }
    virtual juce::Colour getProgressBarFillColour() { return TouchPalette::red; }
    virtual juce::Colour getProgressBarTextColour() { return TouchPalette::white; }

    // JUCE's popup menus (PopupMenus.cpp)
    void drawPopupMenuBackground(juce::Graphics& g, int width, int height) override;
    // The icon and the text colour are pointers because both are optional; null means that the
    // item has none. A separator comes through this method too, with isSeparator set.
    void drawPopupMenuItem(juce::Graphics& g, const Rect& area, bool isSeparator, bool isActive,
                           bool isHighlighted, bool isTicked, bool hasSubMenu, const juce::String& text,
                           const juce::String& shortcutKeyText, const juce::Drawable* icon,
                           const juce::Colour* textColour) override;
    juce::Font getPopupMenuFont() override;
    // JUCE draws these arrows at the ends of a menu that is too long for the screen and has to
    // scroll.
    void drawPopupMenuUpDownArrow(juce::Graphics& g, int width, int height, bool isUpArrow) override;
    // JUCE calls this for each item to lay out the menu before it draws it, so the size has to
    // leave room for what drawPopupMenuItem paints. The results go back through the last two
    // arguments. A standardHeight of 0 means that the menu asks for no particular height.
    void getIdealPopupMenuItemSize(const juce::String& text, bool isSeparator, int standardHeight,
                                   int& idealWidth, int& idealHeight) override;
};

}  // namespace Zel
