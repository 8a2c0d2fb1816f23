/*
 * Assembles the editor's window: a header with the name, view buttons and output, then the chosen
 * view, then the macros. The views lie at the same place, and one shared value decides which of
 * them shows and which button is lit. Smaller definitions refer to words such as "Data", "Used"
 * and "Tint", which the enclosing control maps to real parameters or colours.
 */
#include "tools/content/pages/Layout.h"

namespace Pages {

namespace {

// Down the page, 48 + 520 + 8 + 48 = 624, which leaves 8 below the macros. The margin is (1120 -
// 1094) / 2 = 13.
constexpr int pageWidth = 1120, pageHeight = 632, headerHeight = 48;
constexpr int margin = (pageWidth - viewWidth) / 2;

// Laid out from the right edge: of 434 in width the level starts at 330, the meters at 154 and the
// voices at 66.
Definition output() {
    Definition output{Definition::Panels, "Output", widthOfColumns(2), SmallKnob};
    constexpr int levelWidth = 104, meterWidth = 160;
    const int levelX = output.width - levelWidth, meterX = levelX - 16 - meterWidth;
    output.add({valueLabel({meterX - 88, 10, 80, lineHeight}, Type::caption, Align::Right,
                           "DisplayValue[Voices: %.0f]/Info/Named/Voices")
                    .named("Voices"),
                wideDial({levelX, 0}, levelWidth, SmallKnob, parameter(VO6::Level)).named("Level")});
    for (const auto& [side, y] : {std::pair("Left", 11), std::pair("Right", 19)}) {
        const Handle level = std::string("Info/Named/Output ") + side;
        output.add({meter({meterX, y}, Pictures::outputMeter(meterWidth), "Right", level, "Hold/" + level)});
    }
    return output;
}

Definition macro(int width) {
    return {Definition::Panels,
            "Macro",
            width,
            LargeKnob,
            {wideDial({}, width, LargeKnob, "Data").named("Macro"),
             veil({width, LargeKnob}, Palette::ground).onlyFor(0, 0, 2, "Used")}};
}

// The pitch is rounded down, so the width is multiplied back from it to hold whole macros, and can
// fall a little short of viewWidth.
Definition macros() {
    constexpr int pitch = viewWidth / VO6::macroCount;
    return {Definition::Panels,
            "Macros",
            pitch * VO6::macroCount,
            LargeKnob,
            {custom({}, macro(pitch))
                 .map("Data", repeatedParameter(VO6::Macro1, 1))
                 .map("Used", "Info/Named/Macro {Increment: Base 1} Used")},
            VO6::macroCount};
}

}  // namespace

Definition panel(const std::string& title, int width, int height) {
    return {Definition::Panels,
            title + " panel",
            width,
            height,
            {plate({width, height}, Palette::panel), text(titleArea, Type::title, Align::Left, title)}};
}

// Tabs could only stand side by side, so there is one, and a value of the editor's own chooses the view.
Definition editorPage() {
    // The order here gives each view its number, which the buttons and onlyFor share.
    const Definition views[] = {synthView(), modulationView(), effectsView()};
    const int viewCount = int(std::size(views));
    const Handle chosenView = "Local/" + std::to_string(viewCount) + "/View";
    constexpr int buttonPitch = 108, buttonHeight = 30;

    Definition page{Definition::Page, "Kyt-9", pageWidth, pageHeight};
    page.background = Palette::ground;
    page.add({image({margin + padding, 6}, Pictures::name()),
              custom({margin + 3 * columnPitch, 6}, output()).map("Tint", tint(Palette::Macro)),
              custom({margin + padding, headerHeight + viewHeight + 8}, macros())
                  .map("Tint", tint(Palette::Macro))});
    // Buttons start at 233, 341 and 449 and the last ends at 555, clear of the output at 673.
    for (int index = 0; index < viewCount; ++index) {
        const std::string& name = views[index].name;
        const ButtonFaces faces = Pictures::viewButton(name, buttonPitch - 2, buttonHeight);
        page.add({button({margin + columnPitch + index * buttonPitch, 9}, faces, index, viewCount, chosenView)
                      .named("Show " + name),
                  custom({margin, headerHeight}, views[index])
                      .map("Tint", tint(Palette::Accent))
                      .onlyFor(index, index, viewCount, chosenView)});
    }
    return page;
}

}  // namespace Pages
