/*
 * Builds the compound controls of the pages from simpler parts such as images, knobs, labels and
 * buttons. Each function fills a Definition, whose parts refer to words such as "Data", "Caption"
 * or "Tint", and returns a Control that places it and maps words to handles. One definition can
 * thus serve many parameters. Definitions are told apart by name, so whatever changes the
 * contents, such as size, kind or tint, has to show in the name.
 */
#include "tools/content/pages/Controls.h"

namespace Pages {

namespace {

using Pictures::Origin;
using std::to_string;

// Each size of a control is a definition of its own.
std::string sizedName(const std::string& name, int width, int height) {
    // For example, "List" at 90 by 18 becomes "List 90x18".
    return name + " " + to_string(width) + "x" + to_string(height);
}

// Only the position of the area is used here; the size must already be in the definition. That is
// taken by value, so setting the click leaves the caller's copy alone.
Control menuList(Definition list, Area area, const Handle& data) {
    list.click = Definition::Click::OpensMenu;
    return custom(area.getPosition(), list).named("List").map("Data", data);
}

// The words are Caption and Data.
Definition dialDefinition(KnobSize size, DialKind kind, int width) {
    // Indexed by the number of the kind, so the order must match that of DialKind.
    constexpr const char* names[] = {"Dial", "CentredDial", "SteppedDial", "CentredSteppedDial",
                                     "ListedDial"};
    const bool isCentred = kind == DialKind::Centred || kind == DialKind::CentredStepped;
    const bool isStepped = kind == DialKind::Stepped || kind == DialKind::CentredStepped;
    // Stacks caption, knob and value, with 1 pixel between knob and value. The bottom of the value
    // then gives the height: 2 * lineHeight + size + 1.
    const Area caption(width, lineHeight), value = caption.withY(lineHeight + size + 1);

    Definition dial{Definition::Controls, sizedName(names[int(kind)], width, size), width, value.getBottom()};
    dial.add({nameLabel(caption, Type::caption, Align::Centre, "Caption")});
    addKnob(dial, {(width - size) / 2, lineHeight}, size, isCentred ? Origin::Middle : Origin::Start);
    // A listed dial shows its value as a menu list, 7 pixels narrower on each side; the other
    // kinds show a label or a number over the full width.
    dial.add({kind == DialKind::Listed ? list(value.reduced(7, 0), "Data")
              : isStepped              ? valueLabel(value, Type::value, Align::Centre, "Data")
                                       : number(value, Type::value, Align::Centre, "Data")});
    return dial;
}

}  // namespace

Handle tint(int index) {
    return constant("Tint", to_string(index), Palette::tintCount);
}

// Unlike tint, this passes on an expression instead of a number: a first index of 2 gives
// "{Increment: Base 2}".
Handle repeatedTint(int firstIndex) {
    return constant("Tint", "{Increment: Base " + to_string(firstIndex) + "}", Palette::tintCount);
}

// Puts ring and knob at the same position. The ring follows "Tint", which the dials below leave
// unmapped, so whoever places a dial has to map it; the knob follows "Data".
void addKnob(Definition& definition, Point position, KnobSize size, Origin origin) {
    definition.add({image(position, Pictures::knobRing(size), "Tint"),
                    knob(position, Pictures::knob(size, origin), "Data")});
}

int choiceCount(const Zel::H3M::kxParameterType& type) {
    // The step count is one less than the number of choices: 3 steps lie between 4 choices.
    return type.getStepCount() + 1;
}

Control dial(Point position, KnobSize size, DialKind kind, const std::string& caption, const Handle& data,
             int width) {
    return custom(position, dialDefinition(size, kind, width))
        .named(caption)
        .map("Caption", constant(caption))
        .map("Data", data);
}

// The same handle fills both words, so the caption follows the parameter instead of a fixed text.
// The definition is the one that dial makes for a small plain knob of the usual width.
Control namedDial(Point position, const Handle& data) {
    return custom(position, dialDefinition(SmallKnob, DialKind::Plain, dialWidth))
        .map("Caption", data)
        .map("Data", data);
}

Control wideDial(Point position, int width, KnobSize size, const Handle& data) {
    // The value starts at half the knob's height and the name ends there, so the pair is centred
    // beside the knob. At width 120 and size 40, both start at x 44 and are 76 wide.
    const Area value(size + 4, size / 2, width - size - 4, lineHeight);
    Definition dial{Definition::Controls, sizedName("WideDial", width, size), width, size};
    dial.add({nameLabel(value.translated(0, -lineHeight), Type::caption, Align::Left, "Data"),
              number(value, Type::choice, Align::Left, "Data")});
    addKnob(dial, {}, size, Origin::Start);
    return custom(position, dial).map("Data", data);
}

Control list(Area area, const Handle& data) {
    const int width = area.getWidth(), height = area.getHeight();
    // Lists lower than a button get smaller type, centred text and a tighter margin.
    const bool isLow = height < buttonHeight;
    const int margin = isLow ? 4 : 7;
    const Picture arrow = Pictures::listArrow();
    const Point arrowAt(width - margin - arrow.width, (height - arrow.height) / 2);

    return menuList({Definition::Controls,
                     sizedName("List", width, height),
                     width,
                     height,
                     {plate({width, height}, Palette::raised), image(arrowAt, arrow),
                      valueLabel({margin, 0, arrowAt.x - margin, height}, isLow ? Type::value : Type::choice,
                                 isLow ? Align::Centre : Align::Left, "Data")}},
                    area, data);
}

// Has the arrow below the word instead of beside it, which leaves the full width to the text.
Control wordList(Area area, const Handle& data) {
    const int width = area.getWidth(), height = area.getHeight();
    const Picture arrow = Pictures::listArrow();
    return menuList({Definition::Controls,
                     sizedName("WordList", width, height),
                     width,
                     height,
                     {plate({width, height}, Palette::raised),
                      valueLabel({0, 3, width, lineHeight}, Type::value, Align::Centre, "Data"),
                      image({(width - arrow.width) / 2, height - arrow.height - 5}, arrow)}},
                    area, data);
}

Control toggle(Point position, const Handle& data, int height) {
    return button(position, Pictures::switchButton(toggleWidth, height), 1, 1, data).named("Switch");
}

Control buttonRow(const std::string& name, Area area, const Zel::H3M::kxParameterType& type,
                  const FaceMaker& makeFaces, const Handle& data) {
    constexpr int gap = 2;
    // The last button has no gap after it, so one gap is added before dividing. A width of 100
    // with 3 choices gives a pitch of 34: buttons 32 wide at 0, 34 and 68, ending at 100. A
    // remainder stays empty at the right.
    const int count = choiceCount(type), pitch = (area.getWidth() + gap) / count;
    Definition row{Definition::Controls, name, area.getWidth(), area.getHeight()};
    for (int index = 0; index < count; ++index) {
        const std::string choice(type.getStrings()[size_t(index)]);
        const ButtonFaces faces = makeFaces(choice, pitch - gap, area.getHeight());
        // All buttons share "Data" and differ in their index, which must follow the order of the
        // type's strings.
        row.add({button({index * pitch, 0}, faces, index, count, "Data").named(choice)});
    }
    return custom(area.getPosition(), row).map("Data", data);
}

Control choices(const std::string& name, Area area, const Zel::H3M::kxParameterType& type, int tintIndex,
                const Handle& data) {
    const auto makeFaces = [=](const std::string& choice, int width, int height) {
        return Pictures::choiceButton(choice, width, height, tintIndex);
    };
    // The tint is part of the faces and therefore of the name. Size and choices aren't added, so
    // the caller's name has to distinguish them.
    return buttonRow(name + to_string(tintIndex), area, type, makeFaces, data);
}

Control adsr(Point position, int tintIndex, int attackIndex) {
    constexpr const char* stages[] = {"Attack", "Decay", "Sustain", "Release"};
    constexpr int stageWidth = 50;
    const Area display(4 * stageWidth, 82);

    // Holds nothing tinted, so one definition serves the envelopes of every tint.
    Definition numbers{Definition::Controls, "AdsrNumbers", display.getWidth(), 2 * lineHeight - 1};
    for (int index = 0; index < 4; ++index) {
        const Area caption(index * stageWidth, 0, stageWidth, lineHeight);
        const char* const stage = stages[index];
        // The number overlaps its caption by 1 pixel, hence the height of 2 * lineHeight - 1.
        numbers.add({text(caption, Type::caption, Align::Centre, stage),
                     number(caption.withY(lineHeight - 1), Type::value, Align::Centre, stage).named(stage)});
    }
    const Point numbersAt(0, display.getBottom() + 3);
    Control result = custom(position, {Definition::Controls,
                                       "Adsr" + to_string(tintIndex),
                                       numbers.width,
                                       numbersAt.y + numbers.height,
                                       {plate(display, Palette::well),
                                        envelope(display.reduced(2), Palette::tints[size_t(tintIndex)]),
                                        custom(numbersAt, numbers)}});
    // The four parameters must be consecutive and in the order of stages: with attack at 40,
    // release is 43.
    for (int index = 0; index < 4; ++index) result.map(stages[index], parameter(attackIndex + index));
    return result;
}

Control veil(Area area, juce::Colour ground) {
    const std::string name = ground == Palette::panel ? "Veil" : "GroundVeil";
    Definition veil{Definition::Controls, name, area.getWidth(), area.getHeight()};
    // At 60% opacity, what lies beneath stays visible but faded towards the ground colour.
    veil.background = ground.withAlpha(0.6f);
    return custom(area.getPosition(), veil);
}

}  // namespace Pages
