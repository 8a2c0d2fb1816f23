#pragma once

#include "ui/binding/core/ElementInterface.h"

namespace Zel {

// Describes a host parameter for numeric entry, by reading its display texts: one shown as "20 Hz" to
// "20.0 kHz" runs from 20 to 20000 " Hz". It doesn't follow later changes of the parameter.
class PluginNumericInputDisplayData final : public ElementInterface::NumericInputDisplayDataInterface {
public:
    explicit PluginNumericInputDisplayData(const ElementInterface& parameter);

    double getMinimum() const override { return minimum; }
    double getMaximum() const override { return maximum; }
    double getCoarseIncrement() const override { return coarseIncrement; }
    double getFineIncrement() const override { return fineIncrement; }
    int getNumDecimalPlaces() const override { return numDecimalPlaces; }
    juce::String getUnit() const override { return unit; }
    double getValueForText(juce::String text) const override;  // converts s to ms and kHz to Hz

private:
    double minimum, maximum;
    double coarseIncrement, fineIncrement;
    int numDecimalPlaces;
    juce::String unit;
};

}  // namespace Zel
