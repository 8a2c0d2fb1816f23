// The LFOs, and below them the modulation rows, which read like sentences.
#include "tools/content/pages/Layout.h"

namespace Pages {

namespace {

using Zel::H3M::LfoSettings;

// The gap is added before dividing because each LFO's plate is one gap narrower than its pitch, so
// the last plate ends at the view's right edge if the division leaves no remainder.
constexpr int lfoPitch = (viewWidth + gap) / VO6::lfoCount, lfoHeight = 144;
constexpr int rowPitch = 41;
// The columns of a row.
constexpr int listWidth = 160, sourceX = 40, viaX = 236, destinationX = 440;
// The number starts at 632 + 368 + 8 = 1008 and gets the 79 that are left before the padding.
constexpr int barX = 632, barWidth = 368, numberX = barX + barWidth + 8;

// Binds nothing itself: its words, such as "Rate" and "Shape", get their parameters in lfos(), so
// one definition serves every LFO.
Definition lfo() {
    constexpr int shapeWidth = 200, settingsX = 410, settingsWidth = 127, dialsY = titleHeight + 8;
    // This is 144 - 7 - 24 = 113, which leaves the picture of the shape 113 - 34 - 4 = 75 in
    // height.
    constexpr int listY = lfoHeight - padding - buttonHeight;
    const Area syncCaption(settingsX - 2, titleHeight, settingsWidth, lineHeight);
    return {Definition::Panels,
            "Lfo",
            lfoPitch,
            lfoHeight,
            {plate({lfoPitch - gap, lfoHeight}, Palette::panel),
             nameLabel(titleArea, Type::title, Align::Left, "Title"),
             image({padding, titleHeight}, Pictures::lfoShapes(shapeWidth, listY - titleHeight - 4), "Shape"),
             list({padding, listY, shapeWidth, buttonHeight}, "Shape"),
             dial({226, dialsY}, LargeKnob, DialKind::Plain, "Rate", "Rate"),
             dial({302, dialsY}, LargeKnob, DialKind::Centred, "Fade", "Fade", 92),
             text(syncCaption, Type::caption, Align::Left, "Sync"),
             toggle({settingsX, syncCaption.getBottom() + 2}, "Sync"),
             text(syncCaption.withY(listY - lineHeight - 2), Type::caption, Align::Left, "Trigger"),
             list({settingsX, listY, settingsWidth, buttonHeight}, "Trigger")}};
}

// One child is repeated, and each repetition moves on by lfoSize parameters. This needs the
// settings of all LFOs to lie in the same order, one block after another.
Definition lfos() {
    const auto ofEach = [](int offset) { return repeatedParameter(VO6::Lfo1 + offset, VO6::lfoSize); };
    const Control each = custom({}, lfo())
                             .map("Title", constant("LFO {Increment: Base 1}"))
                             .map("Sync", ofEach(LfoSettings::Sync))
                             .map("Rate", ofEach(LfoSettings::Rate))
                             .map("Shape", ofEach(LfoSettings::Shape))
                             .map("Trigger", ofEach(LfoSettings::Trigger))
                             .map("Fade", ofEach(LfoSettings::Fade));
    return {Definition::Panels, "Lfos", VO6::lfoCount * lfoPitch, lfoHeight, {each}, VO6::lfoCount};
}

Definition modRow() {
    // (41 - 24) / 2 + 1 = 9, one below the middle, as the dividing line takes the top pixel of the
    // row.
    constexpr int top = (rowPitch - buttonHeight) / 2 + 1;
    const auto cell = [](int x, int width) { return Area(x, top, width, buttonHeight); };
    const Point barAt(barX, top + 4);

    Definition row{Definition::Panels, "ModRow", viewWidth, rowPitch};
    row.add({plate({padding, 0, viewWidth - 2 * padding, 1}, Palette::well),
             nameLabel(cell(padding, 24), Type::title.in(Palette::caption), Align::Centre, "Number"),
             text(cell(sourceX + listWidth, viaX - sourceX - listWidth),
                  {"Roboto", "Regular", 20.0f, Palette::accent}, Align::Centre, "×"),
             list(cell(viaX, listWidth), "Via"), image({destinationX - 34, top}, Pictures::flowArrow()),
             list(cell(destinationX, listWidth), "Destination"),
             meter(barAt, Pictures::depthBar(barWidth, Palette::Accent), "LeftRight", "Depth")});
    // A row that leads to an operator has that operator's colour.
    for (int index = 0; index < Zel::H3M::OperatorBank::operatorCount; ++index) {
        // These meters lie exactly over the accented one and show only for their own destination.
        // The destinations from ToOperator1 on must therefore be consecutive and in the order of
        // the operators, whose index also picks the tint.
        const int destination = VO6::ToOperator1 + index;
        row.add({meter(barAt, Pictures::depthBar(barWidth, index), "LeftRight", "Depth")
                     .onlyFor(destination, destination, VO6::destinationCount, "Destination")});
    }
    // The veil comes after the controls it dims and starts at 200, where the source list ends. The
    // source itself stays bright, so that a row without one still invites a choice.
    row.add({dragArea(cell(barX, barWidth), "Depth"),
             number(cell(numberX, viewWidth - padding - numberX), Type::choice, Align::Centre, "Depth"),
             veil(cell(sourceX + listWidth, viewWidth - padding - sourceX - listWidth))
                 .onlyFor(VO6::NoSource, VO6::NoSource, VO6::sourceCount, "Source"),
             list(cell(sourceX, listWidth), "Source")});
    return row;
}

// Rows are counted up from the bottom edge, and the titles get what remains above. Of the height
// of 370, eight rows would leave 370 - 3 - 8 * 41 = 39, just below the titles, which end at 36.
Definition matrix() {
    Definition result{Definition::Panels, "Matrix", viewWidth, viewHeight - lfoHeight - gap};
    result.add({plate({result.width, result.height}, Palette::panel)});
    for (const auto& [x, title] : {std::pair(sourceX, "Source"), std::pair(viaX, "Via"),
                                   std::pair(destinationX, "Destination"), std::pair(barX, "Depth")})
        result.add({text(titleArea.withX(x - 2).withWidth(listWidth).translated(0, 2), Type::title,
                         Align::Left, title)});
    for (int index = 0; index < VO6::modulationCount; ++index) {
        // The row's parameters are a block of modulationSize, and ModSource and the others are
        // offsets into it.
        const int first = VO6::Mod1 + index * VO6::modulationSize;
        result.add({custom({0, result.height - 3 - (VO6::modulationCount - index) * rowPitch}, modRow())
                        .map("Number", constant(std::to_string(index + 1)))
                        .map("Source", parameter(first + VO6::ModSource))
                        .map("Via", parameter(first + VO6::ModVia))
                        .map("Destination", parameter(first + VO6::ModDestination))
                        .map("Depth", parameter(first + VO6::ModDepth))});
    }
    return result;
}

}  // namespace

// The matrix starts at 144 + 6 = 150 and is 370 high, so both parts fill the view's 520. The page
// is one gap wider than the view because the last LFO's pitch includes an empty gap.
Definition modulationView() {
    return {Definition::Page,
            "Modulation",
            viewWidth + gap,
            viewHeight,
            {custom({}, lfos()), custom({0, lfoHeight + gap}, matrix())}};
}

}  // namespace Pages
