#include "ui/touch/connectables/controls/TouchConnectableComboBox.h"

#include "ui/touch/connectables/ItemTexts.h"

namespace Zel {

namespace {

juce::String dashIfEmpty(const juce::String& text) {
    return text.isEmpty() ? "-" : text;
}

TouchComboBoxBase::Options menulessOptions() {
    TouchComboBoxBase::Options options;
    options.menuViaSignal = true;
    return options;
}

}  // namespace

TouchConnectableComboBox::TouchConnectableComboBox(const BoundsData& bounds, const Data& data, PageAssets&,
                                                   const ResolvedHandles& handles)
    : TargettableConnectableComponent(data.name, handles, bounds),
      accessor(handles.getElement(data.handleName), this),
      comboBox(menuLauncher, menulessOptions()),
      writer(accessor.getElement()) {
    comboBox.setStyle(TouchComboBoxBase::Style::ValueOnly);
    comboBox.setTextColour(data.textStyle.colour);
    retitle();
    refill();
    select();
    comboBox.userValueChanged.connect(
        &writer, [this](unsigned index) { writer.setValue(accessor.indexToValue(index)); });
    comboBox.gestureActive.connect(&writer, &ElementWriter::setGestureActive);
    addAndMakeVisible(comboBox);
    attachTouchTarget(comboBox);
}

void TouchConnectableComboBox::handleChange(ElementChange change, const ElementPointer&) {
    using enum ElementChange;
    if (change == Name || change == Validity || change == Everything) retitle();
    if (change == Name || change == StringArray || change == FloatArray) return;
    if (change != Value) refill();
    select();
}

void TouchConnectableComboBox::retitle() {
    const juce::String title = accessor.getName().toUpperCase();
    if (title != comboBox.getMenu()->root->name) comboBox.setHeaderText(title);
}

void TouchConnectableComboBox::refill() {
    const juce::StringArray texts = itemTextsOf(accessor);
    if (texts == itemTexts) return;
    itemTexts = texts;
    comboBox.clearItems();
    for (int index = 0; index < texts.size(); ++index) comboBox.setItem(index, dashIfEmpty(texts[index]));
}

void TouchConnectableComboBox::select() {
    if (!accessor.supportsTextForValue()) return;
    comboBox.setValue(accessor.getIndex());
    comboBox.setSelectedText(dashIfEmpty(accessor.getText()));
}

}  // namespace Zel
