// The five effect slots in the order of the signal. All effects share one set of controls, which take their
// names from the parameters and hide where an effect has no value.
#include "tools/content/pages/Layout.h"

namespace Pages {

namespace {

constexpr int valueCount = Zel::H3M::EffectSlot::valueCount;
constexpr int valuesY = titleHeight + buttonHeight + 6, valuesHeight = viewHeight - valuesY - 4;
constexpr int dialsPerRow = 3, dialPitch = 75, dialCount = dialsPerRow * (valuesHeight / dialPitch);
constexpr int slotRowPitch = valuesHeight / valueCount;

std::string valueWord(int index) {
    return "V" + std::to_string(index + 1);
}

Definition slotRow() {
    const Area bar(contentWidth, slotRowPitch - 1), words = bar.reduced(3, 0);
    return {
        Definition::Panels,
        "SlotRow",
        bar.getWidth(),
        bar.getHeight(),
        {meter({}, Pictures::rowBar(bar.getWidth(), bar.getHeight()), "Right", "Data"),
         nameLabel(words.withWidth(100), Type::caption, Align::Left, "Data"),
         valueLabel(words.withTrimmedLeft(100), Type::value, Align::Right, "Data"), dragArea(bar, "Data")}};
}

// Covers the dials for an effect that has more values than there are dials.
Definition slotRows() {
    Definition rows{Definition::Panels, "SlotRows", dialsPerRow * dialWidth, valuesHeight};
    rows.background = Palette::panel;
    rows.click = Definition::Click::Stops;
    for (int index = 0; index < valueCount; ++index)
        rows.add({custom({padding - dialX(0), index * slotRowPitch}, slotRow())
                      .map("Data", valueWord(index))
                      .onlyIfNamed("Data")});
    return rows;
}

Definition slot() {
    Definition slot{Definition::Panels, "Slot", columnPitch, viewHeight};
    slot.add({nameLabel(titleArea.withTrimmedLeft(8), Type::title, Align::Left, "Choice"),
              list({padding, titleHeight, contentWidth, buttonHeight}, "Choice")});
    for (int index = 0; index < dialCount; ++index)
        slot.add({namedDial({dialX(index % dialsPerRow), valuesY + 2 + index / dialsPerRow * dialPitch},
                            valueWord(index))
                      .onlyIfNamed("Data")});
    slot.add({custom({dialX(0), valuesY}, slotRows()).onlyIfNamed(valueWord(dialCount))});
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
        .onlyFor(0, 0, Zel::H3M::SlotEffects::typeCount, parameter(VO6::FxA + slot * VO6::slotSize));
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
    return view;
}

}  // namespace Pages
