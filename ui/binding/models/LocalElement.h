#pragma once

#include "ui/binding/core/SimpleDataModel.h"
#include "ui/binding/models/LocalStorage.h"

namespace Zel {

// An index that belongs to the editor and to no parameter, such as the selected page of a tab strip. It is
// mirrored in a storage, and is invalid without one.
class LocalElement final : public SimpleBaseNumericDataModelElement, public TypedSignalListener<void> {
public:
    LocalElement(juce::String key, uint32_t count, int defaultValue);
    ~LocalElement() override;

    ConstProperty<std::shared_ptr<LocalStorageInterface>> storage;

    ValueRange getValueRange() const override { return {0.0, double(count - 1)}; }
    double getDefaultValue() const override { return defaultValue; }
    double getValue() const override { return value; }
    void setValue(double newValue) override;
    bool isValid() const override { return storage.get() != nullptr; }
    bool supportsTextForValue() const override { return true; }

private:
    void storageChanged(const std::shared_ptr<LocalStorageInterface>& previous,
                        const std::shared_ptr<LocalStorageInterface>& current);

    const juce::String key;
    const uint32_t count;
    const int defaultValue;
    int value;
};

struct LocalDataModelIndex {
    juce::String name;
    int32_t count;

    auto fields() const { return std::tie(name, count); }
    bool operator==(const LocalDataModelIndex&) const = default;
};

// Hands out local elements, all on the same storage.
class LocalDataModel final : public SimpleDataModel<LocalDataModelIndex> {
public:
    ConstProperty<std::shared_ptr<LocalStorageInterface>> storage;

private:
    ElementPointer createElement(const LocalDataModelIndex& index) override;
};

}  // namespace Zel
