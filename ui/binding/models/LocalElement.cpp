#include "ui/binding/models/LocalElement.h"

#include <utility>

#include "ui/binding/core/IndexMapping.h"

namespace Zel {

LocalElement::LocalElement(juce::String key, uint32_t count, int defaultValue)
    : key(std::move(key)), count(count), defaultValue(defaultValue), value(defaultValue) {
    storage.connectOldNew(this, &LocalElement::storageChanged);
}

LocalElement::~LocalElement() {
    if (const auto current = storage.get()) current->setValue(key, value);
}

void LocalElement::setValue(double newValue) {
    if (std::isnan(newValue)) return;
    value = int(roundToIndex(getValueRange().clamp(newValue)));
    if (const auto current = storage.get()) current->setValue(key, value);
    notify(ElementChange::Value);
}

void LocalElement::storageChanged(const std::shared_ptr<LocalStorageInterface>& previous,
                                  const std::shared_ptr<LocalStorageInterface>& current) {
    if (previous) previous->setValue(key, value);
    const int stored = current ? current->getValue(key).value_or(defaultValue) : defaultValue;
    value = uint32_t(stored) < count ? stored : defaultValue;
    notify(previous && current ? ElementChange::Value : ElementChange::Validity);
}

ElementPointer LocalDataModel::createElement(const LocalDataModelIndex& index) {
    const auto element =
        std::make_shared<LocalElement>(index.name + " - " + juce::String(index.count), index.count, 0);
    storage.connect(element->storage);
    element->storage.set(storage.get());
    return element;
}

}  // namespace Zel
