// The five effect slots in the order of the signal. All effects share one set of dials, which take their
// names from the parameters and hide where an effect has no value. Switches and lists cover the dials that
// don't suit a value.
#include "engine/parameters/SharedTypes.h"
#include "tools/content/pages/Layout.h"

namespace Pages {

namespace {

using Zel::H3M::EffectSlot;
namespace SlotEffects = Zel::H3M::SlotEffects;

constexpr int valueCount = EffectSlot::valueCount;
constexpr int valuesY = titleHeight + buttonHeight + 6, valuesHeight = viewHeight - valuesY - 4;
constexpr int dialsPerRow = 3, dialPitch = 75, dialCount = dialsPerRow * (valuesHeight / dialPitch);

std::string valueWord(int index) {
    return "V" + std::to_string(index + 1);
}

Control onlyForEffects(Control control, int first, int last) {
    return control.onlyFor(first, last, SlotEffects::typeCount, "Choice");
}

enum class Editor { Dial, CentredDial, Switch, List };

Editor editorFor(const SlotEffects::Parameter& parameter) {
    const Zel::H3M::kxParameterType& type = *parameter.type;
    const auto words = type.getStrings();
    // Times and rates that follow the song are one of many note values, and at other times a number.
    if (!parameter.isDynamic && type.getStepCount() == 1 && type.formatValue(0.0f) == "Off")
        return Editor::Switch;
    if (!parameter.isDynamic && !words.empty()) return Editor::List;
    const bool isBipolar = type.toPlain(1.0f) > 0.0f && type.toPlain(0.0f) == -type.toPlain(1.0f);
    const bool isBalance =
        type.getKind() == Zel::H3M::kxParameterType::Kind::Pan || &type == &Zel::H3M::SharedTypes::delayRatio;
    return isBipolar || isBalance ? Editor::CentredDial : Editor::Dial;
}

// Hides what lies below, for the children that take its place.
Definition cover(const std::string& name, int width, int height) {
    Definition cover{Definition::Panels, name, width, height};
    cover.background = Palette::panel;
    cover.click = Definition::Click::Stops;
    return cover;
}

// What lies over the dial of a value. A centred dial only needs another knob.
Definition coverFor(Editor editor) {
    if (editor == Editor::CentredDial) {
        Definition knob = cover("SlotKnob", SmallKnob, SmallKnob);
        addKnob(knob, {}, SmallKnob, Pictures::Origin::Middle);
        return knob;
    }
    const bool isSwitch = editor == Editor::Switch;
    Definition choice = cover(isSwitch ? "SlotSwitch" : "SlotList", dialWidth, SmallKnob + 1 + lineHeight);
    choice.add({isSwitch ? toggle({(dialWidth - toggleWidth) / 2, 6}, "Data")
                         : wordList({2, 2, dialWidth - 4, SmallKnob - 2}, "Data")});
    return choice;
}

// Covers the dials at this place for the effects whose value needs something else. Neighbours in the list of
// effects share a cover.
void addCovers(Definition& slot, Point dialAt, int index) {
    Editor previous = Editor::Dial;
    int first = 0, last = 0;
    const auto addCover = [&] {
        if (previous == Editor::Dial) return;
        const int x = previous == Editor::CentredDial ? (dialWidth - SmallKnob) / 2 : 0;
        slot.add({onlyForEffects(custom(dialAt.translated(x, lineHeight), coverFor(previous))
                                     .map("Data", valueWord(index))
                                     .onlyIfNamed("Data"),
                                 first, last)});
    };
    for (int type = 1; type < SlotEffects::typeCount; ++type) {
        const auto& parameters = SlotEffects::describe()[size_t(type)];
        if (size_t(index) >= parameters.size()) continue;
        const Editor editor = editorFor(parameters[size_t(index)]);
        if (editor != previous) {
            addCover();
            previous = editor;
            first = type;
        }
        last = type;
    }
    addCover();
}

Definition slotRow(Editor editor, int height) {
    constexpr const char* names[] = {"SlotRow", "SlotCentredRow", "SlotSwitchRow", "SlotListRow"};
    const Area bar(contentWidth, height), name = bar.reduced(3, 0).withWidth(100);
    const Area value = bar.reduced(3, 0).withTrimmedLeft(name.getWidth());
    Definition row{Definition::Panels, names[int(editor)], bar.getWidth(), bar.getHeight()};
    if (editor == Editor::Switch || editor == Editor::List) {
        row.add({nameLabel(name, Type::caption, Align::Left, "Data"),
                 editor == Editor::Switch ? toggle({value.getRight() - toggleWidth, 0}, "Data", height)
                                          : list(value.withTrimmedLeft(20), "Data")});
        return row;
    }
    const char* const direction = editor == Editor::CentredDial ? "LeftRight" : "Right";
    row.add({meter({}, Pictures::rowBar(bar.getWidth(), bar.getHeight()), direction, "Data"),
             nameLabel(name, Type::caption, Align::Left, "Data"), dragArea(bar, "Data"),
             number(value, Type::value, Align::Right, "Data")});
    return row;
}

// Covers the dials for an effect that has more values than there are dials.
Definition slotRows(int type) {
    const auto& parameters = SlotEffects::describe()[size_t(type)];
    const int pitch = valuesHeight / int(parameters.size());
    Definition rows =
        cover(std::string(SlotEffects::types[type].name) + "Rows", dialsPerRow * dialWidth, valuesHeight);
    for (int index = 0; index < int(parameters.size()); ++index)
        rows.add({custom({padding - dialX(0), index * pitch},
                         slotRow(editorFor(parameters[size_t(index)]), pitch - 1))
                      .map("Data", valueWord(index))});
    return rows;
}

Definition slot() {
    Definition slot{Definition::Panels, "Slot", columnPitch, viewHeight};
    slot.add({nameLabel(titleArea.withTrimmedLeft(8), Type::title, Align::Left, "Choice"),
              list({padding, titleHeight, contentWidth, buttonHeight}, "Choice")});
    for (int index = 0; index < dialCount; ++index) {
        const Point at(dialX(index % dialsPerRow), valuesY + 2 + index / dialsPerRow * dialPitch);
        slot.add({namedDial(at, valueWord(index)).onlyIfNamed("Data")});
        addCovers(slot, at, index);
    }
    for (int type = 1; type < SlotEffects::typeCount; ++type)
        if (SlotEffects::describe()[size_t(type)].size() > dialCount)
            slot.add({onlyForEffects(custom({dialX(0), valuesY}, slotRows(type)), type, type)});
    return slot;
}

Definition slots() {
    Control each = custom({}, slot()).map("Choice", repeatedParameter(VO6::FxA, VO6::slotSize));
    for (int index = 0; index < valueCount; ++index)
        each.map(valueWord(index), repeatedParameter(VO6::FxA + 1 + index, VO6::slotSize));
    return {Definition::Panels, "Slots", VO6::slotCount * columnPitch, viewHeight, {each}, VO6::slotCount};
}

// Says what an empty slot would process.
Control hint(int slot) {
    const auto busNames = VO6::Types::bus.getStrings();
    const std::string source = slot < VO6::busCount
                                   ? "what is sent to bus " + std::string(busNames[size_t(slot)])
                               : slot == VO6::busCount ? "the sum of the buses"
                                                       : "the output of Master 1";
    return text({slot * columnPitch + padding, valuesY + 12, contentWidth, lineHeight}, Type::caption,
                Align::Centre, "Processes " + source)
        .onlyFor(0, 0, SlotEffects::typeCount, parameter(VO6::FxA + slot * VO6::slotSize));
}

}  // namespace

Definition effectsView() {
    Definition view{Definition::Page, "Effects", viewWidth + gap, viewHeight};
    // The buses run in parallel, so they share a plate; arrows lead on to the master slots.
    view.add({plate({widthOfColumns(VO6::busCount), viewHeight}, Palette::panel)});
    for (int slot = 1; slot < VO6::slotCount; ++slot) {
        const int x = slot * columnPitch;
        if (slot < VO6::busCount)
            view.add({plate({x - gap / 2 - 1, padding, 1, viewHeight - 2 * padding}, Palette::raised)});
        else
            view.add({plate({x, 0, widthOfColumns(1), viewHeight}, Palette::panel),
                      image({x - gap / 2 - 12, 6}, Pictures::flowArrow())});
    }
    for (int slot = 0; slot < VO6::slotCount; ++slot) view.add({hint(slot)});
    view.add({custom({}, slots())});
    for (int bus = 0; bus < VO6::busCount; ++bus)
        view.add(
            {veil({bus * columnPitch, titleHeight, widthOfColumns(1), viewHeight - titleHeight - padding})
                 .onlyFor(0, 0, 2, "Info/Named/Bus " + std::to_string(bus + 1) + " Used")});
    return view;
}

}  // namespace Pages
