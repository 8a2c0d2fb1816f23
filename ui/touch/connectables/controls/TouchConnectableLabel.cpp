/*
 * Fills a JUCE label with text taken from an element or from the record. Construction and later
 * element changes both end in refresh(), which asks getOriginalText() for the raw text and then
 * applies the letter case.
 */
#include "ui/touch/connectables/controls/TouchConnectableLabel.h"

namespace Zel {

TouchConnectableLabel::TouchConnectableLabel(const BoundsData& bounds, const Data& data, PageAssets&,
                                             const ResolvedHandles& handles)
    : ConnectableComponent(data.name, handles, bounds),
      fixedText(data.text),
      textCase(data.textStyle.textCase),
      type(data.type),
      accessor(handles.getElement(data.handleName), this) {
    label.setInterceptsMouseClicks(false, false);
    label.setFont(data.textStyle.font.createFont());
    label.setColour(juce::Label::textColourId, data.textStyle.colour);
    label.setJustificationType(data.textStyle.justification);
    addAndMakeVisible(label);
    // The first text is set here, before the element has reported any change.
    refresh();
}

void TouchConnectableLabel::refresh() {
    juce::String text = getOriginalText();
    if (textCase == TextStyleData::Case::UpperCase) text = text.toUpperCase();
    if (textCase == TextStyleData::Case::LowerCase) text = text.toLowerCase();
    label.setText(text, juce::dontSendNotification);
}

// The validity test runs again on each refresh, so a fixed text comes and goes with its element.
juce::String TouchConnectableLabel::getOriginalText() const {
    if (type == Data::LabelType::Name) return accessor.getName();
    if (type == Data::LabelType::Value) return accessor.getText();
    return type == Data::LabelType::Text && accessor.isValid() ? fixedText : juce::String();
}

}  // namespace Zel
