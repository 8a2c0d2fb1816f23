/*
 * Draws the scales beside faders: ticks on both sides of the slot and right-aligned labels. A
 * mark's position is a share of the cap's travel, counted from the top, and FaderScale turns it
 * into the height at which the cap's centre stands, so a scale matches its fader when both get the
 * same height and cap height. The threshold, volume and MIDI tables hold fixed shares, while the
 * gain table takes its shares from the slider laws. Font and colour are state of the graphics
 * context, so the order of the calls that set and use them matters.
 */
#include "plugin/signals/SingletonDeletedAtShutdown.h"
#include "ui/touch/look/TouchLookAndFeel.h"
#include "ui/touch/values/SliderLaws.h"

namespace Zel {

namespace {

using ScaleMark = TouchLookAndFeel::ScaleMark;

// These follow the square laws that end at 0 dB and at +6 dB.
constexpr ScaleMark thresholdMarks[] = {{"0", 0.0f},        {"-3", 0.158605f},  {"-9", 0.404338f},
                                        {"-20", 0.683772f}, {"-30", 0.822172f}, {"-inf", 1.0f}};
// Even steps of distance between the labelled marks, not round decibels: 0.497483 and 0.590627 cut
// the gap from 0.404338 to 0.683772 into thirds, and 0.752972 halves the next gap. A moved mark
// needs new ticks around it.
constexpr float thresholdMinorTicks[] = {0.497483f, 0.590627f, 0.752972f, 0.881448f, 0.940724f};
// The labels carry no sign, so "3" occurs above and below "0". A level's share is 1 - 10^((dB - 6)
// / 40); for 0 dB that is 1 - 10^-0.15 = 0.292054.
constexpr ScaleMark volumeMarks[] = {{"6", 0.0f},      {"3", 0.158605f},  {"0", 0.292054f},  {"3", 0.404338f},
                                     {"9", 0.578304f}, {"20", 0.776128f}, {"30", 0.874107f}, {"inf", 1.0f}};
constexpr float volumeMinorTicks[] = {0.052868f, 0.105737f, 0.203088f, 0.247571f, 0.644245f,
                                      0.710186f, 0.825118f, 0.916072f, 0.958036f};
constexpr ScaleMark midiMarks[] = {{"127", 0.0f}, {"96", 0.25f}, {"64", 0.5f}, {"32", 0.75f}, {"0", 1.0f}};
// Eight sections give nine major ticks, as both ends get one.
constexpr int plainScaleSections = 8;
constexpr float markFontHeight = 21.29f;

// Undoes the multiplication by titilliumWebHeightPerPoint that turns points into a font height.
float pointsOf(const juce::Font& font) {
    return font.getHeight() / titilliumWebHeightPerPoint;
}

// The slider law counts a position from the bottom, and a mark counts from the top, hence the
// subtraction from 1.
float faderMarkAt(float decibels) {
    return 1.0f - faderPositionFromGain(gainFromDecibels(decibels));
}

// The entries with false lose their labels in a low box, which leaves +6, 0, -30 and -60. Their
// ticks are drawn at any height.
const ScaleMark gainMarks[] = {{"+6", faderMarkAt(6)},           {"0", faderMarkAt(0)},
                               {"-6", faderMarkAt(-6), false},   {"-12", faderMarkAt(-12), false},
                               {"-18", faderMarkAt(-18), false}, {"-24", faderMarkAt(-24), false},
                               {"-30", faderMarkAt(-30)},        {"-36", faderMarkAt(-36), false},
                               {"-48", faderMarkAt(-48), false}, {"-60", faderMarkAt(-60)}};

struct ScaleFont {
    // Must stay declared before labelWidth, which is measured with it during construction.
    const juce::Font font = titilliumWebFont(FontStyle::Thin, 10.0f * titilliumWebHeightPerPoint);
    const int labelWidth = measureText(font, "-30");
};

// Draws ticks on both sides of a fader's slot, and labels at their height.
struct FaderScale {
    // A reference, so a FaderScale may live no longer than the paint call that made it.
    juce::Graphics& g;
    int width, height, capHeight;

    // The cap's centre can't reach the edges, so half a cap is left free at both ends. With a
    // height of 300 and a cap of 77, the shares 0, 0.5 and 1 give 38.5, 150 and 261.5.
    float yOf(float fromTop) const { return float(height - capHeight) * fromTop + float(capHeight) / 2.0f; }

    void drawMajorTicks(float fromTop, juce::Colour colour = TouchPalette::grey18) const {
        g.setColour(colour);
        drawTicks(std::round(yOf(fromTop)), 3);
    }
    // Sets no colour, unlike drawMajorTicks, and so uses the one that the context holds.
    void drawMinorTicks(float fromTop) const { drawTicks(std::round(yOf(fromTop)), 1); }
    void drawTicks(float y, int sixteenths) const {
        // The slot's surroundings take the middle four sixteenths of the width. At a width of 64,
        // a major tick covers 12 to 24 on the left and 40 to 52 on the right; a minor one covers
        // 20 to 24 and 40 to 44.
        const float sixteenth = float(width) / 16.0f, length = float(sixteenths) * sixteenth;
        g.fillRect(6.0f * sixteenth - length, y, length, 1.0f);
        g.fillRect(10.0f * sixteenth, y, length, 1.0f);
    }

    void drawLabel(const ScaleMark& mark, int right, int yOffset,
                   juce::Colour colour = TouchPalette::grey42) const {
        // Half the point size below the mark centres the digits on it roughly. The font must
        // therefore be set before this call.
        const int baseline = int(pointsOf(g.getCurrentFont()) / 2.0f + yOf(mark.fromTop)) + yOffset;
        g.setColour(colour);
        // With this justification, x is the right end of the text. The label is converted as plain
        // ASCII; labels with other characters need drawScaleLabels, which decodes UTF-8.
        g.drawSingleLineText(mark.label, right, baseline, juce::Justification::right);
    }
};

}  // namespace

void TouchLookAndFeel::drawThresholdScale(juce::Graphics& g, int width, int height, int capHeight) {
    const FaderScale scale{g, width, height, capHeight};
    g.setFont(titilliumWebFont(FontStyle::Thin, markFontHeight));
    for (const ScaleMark& mark : thresholdMarks) {
        scale.drawMajorTicks(mark.fromTop);
        scale.drawLabel(mark, width, -2);
    }
    // The last label left its own grey in the context.
    g.setColour(TouchPalette::grey18);
    for (const float fromTop : thresholdMinorTicks) scale.drawTicks(scale.yOf(fromTop), 1);
}

void TouchLookAndFeel::drawFaderMinorTicks(juce::Graphics& g, int width, int height, int capHeight) {
    const FaderScale scale{g, width, height, capHeight};
    // Counts in thirds of a section, 24 in all, and skips the multiples of three, where major
    // ticks belong. That leaves 16 minor ticks, the first at 1/24.
    for (int third = 0; third < 3 * plainScaleSections; ++third)
        if (third % 3 != 0) scale.drawMinorTicks(float(third) / (3 * plainScaleSections));
}

void TouchLookAndFeel::drawPlainFaderScale(juce::Graphics& g, int width, int height, int capHeight) {
    const FaderScale scale{g, width, height, capHeight};
    for (int section = 0; section <= plainScaleSections; ++section)
        scale.drawMajorTicks(float(section) / plainScaleSections);
    // Comes after the major ticks because it relies on the grey18 they leave set.
    drawFaderMinorTicks(g, width, height, capHeight);
}

void TouchLookAndFeel::drawMidiScale(juce::Graphics& g, int width, int height, int capHeight, bool ticks,
                                     float fontHeight, int textX, int textYOffset) {
    const FaderScale scale{g, width, height, capHeight};
    g.setFont(titilliumWebFont(FontStyle::Thin, fontHeight));
    for (const ScaleMark& mark : midiMarks) {
        if (ticks) scale.drawMajorTicks(mark.fromTop);
        scale.drawLabel(mark, textX, textYOffset);
    }
}

void TouchLookAndFeel::drawVolumeScale(juce::Graphics& g, int width, int height, int capHeight, bool ticks,
                                       float fontHeight, int textX, int textYOffset, bool markZero) {
    const FaderScale scale{g, width, height, capHeight};
    g.setFont(titilliumWebFont(FontStyle::Thin, fontHeight));
    for (const ScaleMark& mark : volumeMarks) {
        // Compares the characters; a plain == on the labels would compare pointers.
        const bool marked = markZero && std::string_view(mark.label) == "0";
        if (ticks) scale.drawMajorTicks(mark.fromTop, marked ? TouchPalette::grey42 : TouchPalette::grey18);
        scale.drawLabel(mark, textX, textYOffset - 1, marked ? TouchPalette::white : TouchPalette::grey42);
    }
    if (!ticks) return;
    g.setColour(TouchPalette::grey18);
    for (const float fromTop : volumeMinorTicks) scale.drawMinorTicks(fromTop);
}

void TouchLookAndFeel::drawGainFaderScale(juce::Graphics& g, int width, int height, int capHeight,
                                          bool ticks) {
    // drawScaleLabels sets no colour of its own.
    g.setColour(TouchPalette::grey18);
    // The box starts half a cap down and is as high as the cap's travel, so its labels use the
    // same span as FaderScale::yOf and line up with the ticks.
    drawScaleLabels(g, {width / 8, capHeight / 2, width / 4, height - capHeight},
                    SingletonDeletedAtShutdown<ScaleFont>::get().labelWidth, gainMarks);
    if (!ticks) return;
    const FaderScale scale{g, width, height, capHeight};
    for (const ScaleMark& mark : gainMarks) scale.drawMajorTicks(mark.fromTop);
}

void TouchLookAndFeel::drawScaleLabels(juce::Graphics& g, Rect box, int labelWidth,
                                       std::span<const ScaleMark> marks) {
    const juce::Font& font = SingletonDeletedAtShutdown<ScaleFont>::get().font;
    for (const ScaleMark& mark : marks) {
        // In a low box the labels would crowd each other, so the minor marks are skipped.
        if (box.getHeight() < 150 && !mark.major) continue;
        // The infinity sign is drawn at one and a half times the size of the other labels.
        g.setFont(std::string_view(mark.label) == "-∞" ? font.withHeight(15.0f * titilliumWebHeightPerPoint)
                                                       : font);
        // Uses the normal font for the infinity sign too. In a box 223 high, a share of 0.5 gives
        // 111.5 + 5 - 1, cut to 115.
        const int baseline = int(float(box.getHeight()) * mark.fromTop + pointsOf(font) / 2.0f - 1.0f);
        // The labels end half a label width right of the box's left edge, so that edge is the
        // middle of the widest label. The box's width has no effect.
        g.drawSingleLineText(juce::String::fromUTF8(mark.label), box.getX() + labelWidth / 2,
                             box.getY() + baseline - 1, juce::Justification::right);
    }
}

}  // namespace Zel
