#pragma once

#include "plugin/facade/ProcessorMixins.h"
#include "ui/binding/core/NumericDataModelElement.h"

namespace Zel {

// One entry of the processor's information table, such as a meter: a number, a text, a list of texts or an
// array of floats. It can't be written, and is invalid while the table has no such entry.
class ExtendedPluginInstanceElement final : public SimpleBaseNumericDataModelElement {
public:
    explicit ExtendedPluginInstanceElement(int entryIndex) : entryIndex(entryIndex) {}

    // Reads the entry again. The table may be null; otherwise it has to live until the next update.
    void update(AudioPluginInstanceExtendedInformation* table);

    ValueRange getValueRange() const override { return entry.range; }
    juce::String getTextForValue(double value) const override;
    juce::String getText() const override { return isNumber() ? juce::String(entry.value) : entry.text; }
    double getValueForText(juce::String text) const override;
    juce::String getName() const override { return entry.name; }
    double getValue() const override { return entry.value; }
    bool isValid() const override { return entry.kind != Kind::None; }
    bool isWritable() const override { return false; }
    bool supportsTextForValue() const override { return isNumber(); }
    bool supportsValueForText() const override { return isNumber(); }
    const juce::StringArray* getStringArray() const override;
    std::span<const float> getFloatArray() const override;

private:
    enum class Kind { None, Number, Text, StringList, FloatArray };

    // What doesn't belong to its kind is empty.
    struct Entry {
        Kind kind = Kind::None;
        juce::String name;
        float value = 0.0f;
        ValueRange range;
        juce::String text;
        juce::StringArray strings;
    };

    Entry readEntry() const;
    bool isNumber() const { return entry.kind == Kind::Number; }

    const int entryIndex;
    AudioPluginInstanceExtendedInformation* information = nullptr;
    Entry entry;
};

}  // namespace Zel
