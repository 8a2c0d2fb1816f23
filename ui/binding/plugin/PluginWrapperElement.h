#pragma once

#include <optional>

#include "ui/binding/core/NumericDataModelElement.h"
#include "ui/binding/plugin/HostParameterWriter.h"
#include "ui/binding/plugin/PluginWrapperRelay.h"

namespace Zel {

// One host parameter. An edit is shown at once and reaches the processor later; until it has, nothing that
// the processor reports changes the value. Invalid without a facade that has this parameter.
class PluginWrapperElement final : public SimpleBaseNumericDataModelElement,
                                   public TypedSignalListener<void> {
public:
    // Every listener of the facade costs the audio side time for every change. So a model listens once for
    // all its elements, and calls parameterChanged and processorChanged.
    enum class Reports { FromFacade, FromModel };

    PluginWrapperElement(PluginThreadQueues* queues, PluginWrapper* wrapper, int parameterIndex,
                         Reports reports = Reports::FromFacade);
    ~PluginWrapperElement() override;

    // May be null. A facade and its queues have to live for as long as it is set here.
    ConstProperty<PluginWrapper*> wrapper;

    // Message thread.
    void parameterChanged(float value, bool inGesture);
    void processorChanged();

    ValueRange getValueRange() const override;
    double getIncrement(bool coarse) const override;
    double getDefaultValue() const override;
    juce::String getTextForValue(double value) const override;
    juce::String getText() const override;
    double getValueForText(juce::String text) const override;
    juce::StringArray getHierarchicalTextForValue(double value) const override;
    juce::String getName() const override;
    double getValue() const override { return isValid() ? cachedValue : 0.0; }
    void setValue(double value) override;
    void setGestureActive(bool active) override;
    bool isValid() const override;
    bool supportsTextForValue() const override { return isValid() && facade().hasParameterTextMixin(); }
    bool supportsValueForText() const override { return isValid() && facade().hasTextToValueMixin(); }
    std::shared_ptr<NumericInputDisplayDataInterface> getNumericInputDisplayData() const override;

private:
    PluginWrapper& facade() const { return *wrapper.get(); }
    bool isWriting() const { return writer && writer->isWriting(); }

    void connectToFacade();
    void lastWriteDone();
    void showValue(float value);

    PluginThreadQueues* const queues;
    const int parameterIndex;
    const Reports reports;

    float cachedValue = 0.0f;
    mutable std::optional<juce::String> cachedText;  // as last read; only readers are notified of changes
    std::optional<HostParameterWriter> writer;       // while the element is valid
    std::optional<PluginWrapperRelay> relay;         // while it is valid and listens by itself
};

}  // namespace Zel
