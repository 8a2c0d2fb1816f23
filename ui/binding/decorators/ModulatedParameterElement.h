#pragma once

#include "ui/binding/decorators/ReadOnlyElement.h"

namespace Zel {

// Describes the span that a modulated parameter sweeps: its ranges are that span, unclamped and possibly
// downwards, and its value and texts are those of the modulation amount. It is valid only while it has
// listeners. The elements of the mode and of the used part of the span (from, to) may be null.
class ModulatedParameterElement final : public CombiningElement {
public:
    ModulatedParameterElement(ElementPointer parameter, ElementPointer amount, ElementPointer mode,
                              ElementPointer from, ElementPointer to);

    ValueRange getDisplayRange() const override { return span; }
    ValueRange getValueRange() const override { return span; }
    bool isValid() const override { return valid; }
    bool supportsTextForValue() const override { return false; }
    bool supportsValueForText() const override { return false; }
    std::shared_ptr<NumericInputDisplayDataInterface> getNumericInputDisplayData() const override {
        return nullptr;
    }

private:
    void sourceChanged(ElementChange change) override;
    void subscriptionChanged() override { update(); }

    void update();
    ValueRange fullSweep() const;

    const ElementPointer parameterElement, amountElement, modeElement, fromElement, toElement;
    bool valid = false;
    ValueRange span;
};

}  // namespace Zel
