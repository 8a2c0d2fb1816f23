#pragma once

#include <functional>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "ui/binding/core/IndexMapping.h"
#include "ui/binding/core/NumericDataModel.h"

namespace Zel {

// A list of words, such as "begin, set, end".
class EventLog {
public:
    void add(const std::string& event) { text += text.empty() ? event : ", " + event; }
    std::string take() { return std::exchange(text, {}); }

private:
    std::string text;
};

// An element whose properties a test sets directly, and which logs what is written to it.
class TestElement final : public NumericDataModelElement {
public:
    // Makes a valid, writable element.
    static std::shared_ptr<TestElement> make(double value = 0.0, ValueRange range = {0.0, 1.0}) {
        auto element = std::make_shared<TestElement>();
        element->value = value;
        element->range = range;
        return element;
    }
    // Makes one whose values 0, 1, 2 and so on have these texts. A "|" in a text separates menu levels.
    static std::shared_ptr<TestElement> makeChoice(juce::StringArray texts, double value = 0.0) {
        auto element = make(value, {0.0, texts.size() - 1.0});
        element->fineIncrement = element->coarseIncrement = 1.0;
        element->textForValue = [texts](double v) { return texts[int(roundToIndex(v))]; };
        return element;
    }

    double value = 0.0;
    ValueRange range{0.0, 1.0};
    std::optional<ValueRange> displayRange;  // the value range unless set
    double fineIncrement = 0.01, coarseIncrement = 0.1, defaultValue = 0.0;
    juce::String name = "Test";
    bool valid = true, writable = true, renamable = false;
    // Setting one of these to null withdraws the support for it.
    std::function<juce::String(double)> textForValue = [](double v) { return juce::String(v, 2); };
    std::function<double(const juce::String&)> valueForText = &juce::String::getDoubleValue;
    std::shared_ptr<NumericInputDisplayDataInterface> numericInputData;
    std::shared_ptr<NameSetterDataInterface> nameSetterData;
    std::optional<juce::StringArray> strings;
    std::vector<float> floats;

    // Changes from elsewhere, which aren't logged. After setting a member directly, call notify.
    using NumericDataModelElement::notify;
    void changeValue(double newValue) { change(value, newValue, ElementChange::Value); }
    void automate(double newValue) { change(value, newValue, ElementChange::Everything); }  // as a host does
    void changeRange(ValueRange newRange) { change(range, newRange, ElementChange::Range); }
    void changeValidity(bool isNowValid) { change(valid, isNowValid, ElementChange::Validity); }

    // Returns and clears the log of "begin", "set", "end" and "rename". One edit reads "begin, set, end".
    std::string takeLog() { return log.take(); }
    std::vector<double> writes;  // every value given to setValue
    bool gestureActive = false;

    void setValue(double newValue) override {
        log.add("set");
        writes.push_back(newValue);
        changeValue(newValue);
    }
    void setGestureActive(bool active) override {
        log.add(active ? "begin" : "end");
        gestureActive = active;
    }
    void setName(juce::String newName) override {
        log.add("rename");
        change(name, newName, ElementChange::Name);
    }

    ValueRange getDisplayRange() const override { return displayRange.value_or(range); }
    ValueRange getValueRange() const override { return range; }
    double getIncrement(bool coarse) const override { return coarse ? coarseIncrement : fineIncrement; }
    double getDefaultValue() const override { return defaultValue; }
    juce::String getTextForValue(double v) const override { return textForValue ? textForValue(v) : ""; }
    double getValueForText(juce::String text) const override { return valueForText ? valueForText(text) : 0; }
    juce::StringArray getHierarchicalTextForValue(double v) const override {
        const juce::String text = getTextForValue(v);
        return text.isEmpty() ? juce::StringArray(text) : juce::StringArray::fromTokens(text, "|", "");
    }
    juce::String getName() const override { return name; }
    double getValue() const override { return value; }
    bool isValid() const override { return valid; }
    bool isWritable() const override { return writable; }
    bool supportsTextForValue() const override { return bool(textForValue); }
    bool supportsValueForText() const override { return bool(valueForText); }
    std::shared_ptr<NumericInputDisplayDataInterface> getNumericInputDisplayData() const override {
        return numericInputData;
    }
    bool supportsRenaming() const override { return renamable; }
    std::shared_ptr<NameSetterDataInterface> getNameSetterData() const override { return nameSetterData; }
    const juce::StringArray* getStringArray() const override { return strings ? &*strings : nullptr; }
    std::span<const float> getFloatArray() const override { return floats; }

private:
    template <class T>
    void change(T& member, const T& newValue, ElementChange kind) {
        member = newValue;
        notify(kind);
    }

    EventLog log;
};

// A model of test elements. Handles that haven't been added resolve to null.
class TestDataModel final : public NumericDataModel<juce::String> {
public:
    std::shared_ptr<TestElement> add(const juce::String& handle,
                                     std::shared_ptr<TestElement> element = TestElement::make()) {
        return elements[handle] = std::move(element);
    }
    ElementPointer getElement(const juce::String& handle) override {
        const auto found = elements.find(handle);
        return found == elements.end() ? nullptr : found->second;
    }

private:
    std::map<juce::String, std::shared_ptr<TestElement>> elements;
};

// Logs the notifications that it receives: "value", "range", "text", "name", "validity", "strings", "floats"
// and, for elementChanged, "all".
class RecordingListener final : public ElementChangeListener {
public:
    RecordingListener() = default;
    explicit RecordingListener(const ElementPointer& element) { element->addListener(this); }

    std::string takeLog() { return log.take(); }  // returns and clears it

    const NumericDataModelElement* lastSender = nullptr;
    std::function<void()> onChange;  // called after each notification

private:
    void handleChange(ElementChange change, const ElementPointer& element) override {
        static constexpr const char* words[] = {"value",    "range",   "text",   "name",
                                                "validity", "strings", "floats", "all"};
        log.add(words[size_t(change)]);
        lastSender = element.get();
        if (const auto callback = onChange) callback();
    }

    EventLog log;
};

}  // namespace Zel
