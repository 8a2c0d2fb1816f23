#include "ui/binding/slots/SimplePropertyBasedElement.h"

#include "ui/binding/core/IndexMapping.h"

namespace Zel {

SimplePropertyBasedElement::SimplePropertyBasedElement() {
    choices.connect(this, [this](const std::vector<juce::String>& texts) {
        count = texts.size();
        notify(ElementChange::Everything);
    });
    selectedIndex.connectOldNew(this, [this](uint64_t previous, uint64_t current) {
        const bool wasValid = previous < count, isNowValid = current < count;
        if (wasValid != isNowValid)
            notify(ElementChange::Validity);
        else if (isNowValid)
            notify(ElementChange::Value);
    });
}

juce::String SimplePropertyBasedElement::getTextForValue(double value) const {
    const double index = std::round(value);
    return index >= 0.0 && index < double(count) ? choices.get()[size_t(index)] : juce::String();
}

void SimplePropertyBasedElement::setValue(double value) {
    if (count > 0 && !std::isnan(value)) selectedIndex.set(truncateToIndex(std::round(value), count));
}

}  // namespace Zel
