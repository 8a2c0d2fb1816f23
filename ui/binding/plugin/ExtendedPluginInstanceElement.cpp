#include "ui/binding/plugin/ExtendedPluginInstanceElement.h"

#include <utility>

namespace Zel {

void ExtendedPluginInstanceElement::update(AudioPluginInstanceExtendedInformation* table) {
    const ElementPointer self = shared_from_this();  // listeners may release this element
    information = table;
    const Entry previous = std::exchange(entry, readEntry());
    if (entry.kind != previous.kind) return notify(ElementChange::Everything);
    if (entry.name != previous.name) notify(ElementChange::Name);
    if (entry.range != previous.range) notify(ElementChange::Range);
    if (entry.value != previous.value) notify(ElementChange::Value);
    if (entry.text != previous.text) notify(ElementChange::Text);
    if (entry.kind == Kind::StringList) notify(ElementChange::StringArray);
    if (entry.kind == Kind::FloatArray) notify(ElementChange::FloatArray);
}

ExtendedPluginInstanceElement::Entry ExtendedPluginInstanceElement::readEntry() const {
    if (!information || entryIndex < 0 || entryIndex >= information->getNumInfos()) return {};
    Entry read;
    read.name = information->getInfoName(entryIndex);
    switch (information->getInfoType(entryIndex)) {
        case AudioPluginInstanceExtendedInformation::Number:
            read.kind = Kind::Number;
            read.value = information->getInfoValue(entryIndex);
            std::tie(read.range.start, read.range.end) = information->getInfoRange(entryIndex);
            return read;
        case AudioPluginInstanceExtendedInformation::Text:
            read.kind = Kind::Text;
            read.text = information->getInfoText(entryIndex);
            return read;
        case AudioPluginInstanceExtendedInformation::StringList:
            read.kind = Kind::StringList;
            read.strings = information->getInfoStrings(entryIndex);
            return read;
        case AudioPluginInstanceExtendedInformation::FloatArray:
            read.kind = Kind::FloatArray;
            return read;
    }
    return {};
}

juce::String ExtendedPluginInstanceElement::getTextForValue(double value) const {
    return isNumber() ? juce::String(value) : juce::String();
}

double ExtendedPluginInstanceElement::getValueForText(juce::String text) const {
    return isNumber() ? text.getDoubleValue() : 0.0;
}

const juce::StringArray* ExtendedPluginInstanceElement::getStringArray() const {
    return entry.kind == Kind::StringList ? &entry.strings : nullptr;
}

std::span<const float> ExtendedPluginInstanceElement::getFloatArray() const {
    if (entry.kind != Kind::FloatArray) return {};
    const auto [floats, count] = information->getInfoFloats(entryIndex);
    return {floats, size_t(count)};
}

}  // namespace Zel
