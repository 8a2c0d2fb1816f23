#pragma once

#include <juce_core/juce_core.h>

#include <optional>
#include <unordered_map>

namespace Zel {

// Keeps the values of local elements, so that they survive the rebuilding of a page. Message thread.
class LocalStorageInterface {
public:
    virtual ~LocalStorageInterface() = default;
    virtual void setValue(const juce::String& key, int value) = 0;
    virtual std::optional<int> getValue(const juce::String& key) const = 0;
};

// Keeps them in memory only.
class SimpleLocalStorage final : public LocalStorageInterface {
public:
    void setValue(const juce::String& key, int value) override { values[key] = value; }
    std::optional<int> getValue(const juce::String& key) const override {
        const auto found = values.find(key);
        return found == values.end() ? std::nullopt : std::optional(found->second);
    }

private:
    std::unordered_map<juce::String, int> values;
};

}  // namespace Zel
