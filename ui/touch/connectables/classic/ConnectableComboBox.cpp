#include "ui/touch/connectables/classic/ConnectableComboBox.h"

#include "ui/touch/connectables/ItemTexts.h"

namespace Zel {

ConnectableComboBox::ConnectableComboBox(const BoundsData& bounds, const Data& data, PageAssets&,
                                         const ResolvedHandles& handles)
    : ConnectableComponent(data.name, handles, bounds),
      accessor(handles.getElement(data.handleName), this),
      comboBox(accessor.getName(), data.style, data.textStyle.colour, data.textStyle.font.createFont()),
      writer(accessor.getElement()) {
    comboBox.setColour(juce::ComboBox::backgroundColourId, data.backgroundColour);
    comboBox.setTextInset(int(limitCoordinate(data.gap)));
    comboBox.setJustificationType(data.textStyle.justification);
    comboBox.onChange = [this] { writeChoice(); };
    addAndMakeVisible(comboBox);
    refill();
    select();
}

void ConnectableComboBox::handleChange(ElementChange change, const ElementPointer&) {
    using enum ElementChange;
    if (change == Name || change == StringArray || change == FloatArray) return;
    if (change != Value) refill();
    select();
}

void ConnectableComboBox::refill() {
    const juce::StringArray texts = accessor.isValid() ? itemTextsOf(accessor) : juce::StringArray();
    if (texts == itemTexts) return;
    itemTexts = texts;
    comboBox.clear(juce::dontSendNotification);
    for (int index = 0; index < texts.size(); ++index)
        if (texts[index].isNotEmpty()) comboBox.addItem(texts[index], index + 1);
}

void ConnectableComboBox::select() {
    comboBox.setSelectedId(itemTexts.isEmpty() ? 0 : int(accessor.getIndex() + 1),
                           juce::dontSendNotification);
}

void ConnectableComboBox::writeChoice() {
    if (const int id = comboBox.getSelectedId(); id > 0)
        writer.setValue(accessor.indexToValue(unsigned(id - 1)));
}

}  // namespace Zel
