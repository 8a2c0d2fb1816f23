#pragma once

#include "ui/binding/decorators/ReadOnlyElement.h"

namespace Zel {

// Shows the larger or the smaller of two elements, with that element's texts; a tie or a NaN selects the
// first. It is valid only while it has listeners and the two agree in ranges, fine step and default.
class MaxMinElement final : public CombiningElement {
public:
    MaxMinElement(ElementPointer first, ElementPointer second, bool isMax);

    double getValue() const override { return result; }
    bool isValid() const override { return compatible; }
    bool supportsTextForValue() const override;
    bool supportsValueForText() const override;
    NumericDataModelElement* getUnderlyingElement(int) override { return this; }

private:
    void sourceChanged(ElementChange change) override;
    void subscriptionChanged() override { updateAll(); }

    void updateAll();
    bool updateCompatibility();  // returns whether it has changed
    bool select();  // sets the inner element, and returns whether there is a new result to report

    const ElementPointer first, second;
    const bool isMax;
    bool compatible = false;
    double result = 0.0;
};

}  // namespace Zel
