#include "ui/binding/plugin/PluginWrapperElement.h"

#include <cmath>
#include <utility>

#include "ui/binding/plugin/PluginNumericInputDisplayData.h"

namespace Zel {

PluginWrapperElement::PluginWrapperElement(PluginThreadQueues* queues, PluginWrapper* wrapper,
                                           int parameterIndex, Reports reports)
    : wrapper(wrapper), queues(queues), parameterIndex(parameterIndex), reports(reports) {
    this->wrapper.connectAndCall(this, &PluginWrapperElement::connectToFacade);
}

PluginWrapperElement::~PluginWrapperElement() {
    relay.reset();  // before the writer, whose last write would be reported to it
}

void PluginWrapperElement::connectToFacade() {
    relay.reset();
    writer.reset();
    if (isValid()) writer.emplace(queues, facade(), parameterIndex, [this] { lastWriteDone(); });
    if (isValid() && reports == Reports::FromFacade) {
        const auto report = [this](int index, float value, bool inGesture) {
            if (index == parameterIndex) parameterChanged(value, inGesture);
        };
        const auto refresh = [this] { processorChanged(); };
        relay.emplace(queues, facade(), PluginWrapperRelay::Callbacks{report, refresh, refresh});
    }
    processorChanged();
}

// Writing

void PluginWrapperElement::setValue(double value) {
    if (!writer || std::isnan(value)) return;
    cachedValue = float(value);
    writer->write(cachedValue);
    notify(ElementChange::Value);
}

void PluginWrapperElement::setGestureActive(bool active) {
    if (writer) writer->setGestureActive(active);
}

void PluginWrapperElement::lastWriteDone() {
    // The processor may have corrected the value, but a control doesn't move under the user's hand.
    showValue(writer->isInGesture() ? cachedValue : facade().getParameter(parameterIndex));
}

// Changes from elsewhere

void PluginWrapperElement::parameterChanged(float value, bool inGesture) {
    if (inGesture) {
        if (!isWriting()) showValue(value);
        return;
    }
    if (!isWriting()) cachedValue = value;
    cachedText.reset();
    notify(ElementChange::Everything);
}

void PluginWrapperElement::processorChanged() {
    parameterChanged(isValid() ? facade().getParameter(parameterIndex) : 0.0f, false);
}

void PluginWrapperElement::showValue(float value) {
    const ElementPointer self = weak_from_this().lock();  // listeners may release this element
    if (std::exchange(cachedValue, value) != value) notify(ElementChange::Value);
    if (!cachedText || *cachedText == getTextForValue(cachedValue)) return;
    cachedText.reset();
    notify(ElementChange::Text);
}

// Reading

bool PluginWrapperElement::isValid() const {
    return wrapper.get() && parameterIndex >= 0 && parameterIndex < facade().getNumParameters();
}

ValueRange PluginWrapperElement::getValueRange() const {
    if (!isValid()) return {};
    return {facade().getParameterMinimum(parameterIndex), facade().getParameterMaximum(parameterIndex)};
}

double PluginWrapperElement::getIncrement(bool coarse) const {
    if (!isValid()) return 1.0;
    const int steps = facade().getParameterNumSteps(parameterIndex);
    const bool isStepped = steps >= 2 && steps != juce::AudioProcessor::getDefaultNumParameterSteps();
    const double fine = isStepped ? 1.0 / (steps - 1) : 0.001;
    const bool isShortList = isStepped && steps <= 32;
    return coarse && !isShortList ? 10.0 * fine : fine;
}

double PluginWrapperElement::getDefaultValue() const {
    return isValid() ? facade().getParameterDefaultValue(parameterIndex) : 0.0;
}

juce::String PluginWrapperElement::getTextForValue(double value) const {
    return isValid() ? facade().textForValue(parameterIndex, float(value)) : juce::String();
}

// That of the value that is shown: the processor may not have it yet.
juce::String PluginWrapperElement::getText() const {
    cachedText = getTextForValue(cachedValue);
    return *cachedText;
}

double PluginWrapperElement::getValueForText(juce::String text) const {
    return isValid() ? facade().valueForText(parameterIndex, text) : 0.0;
}

juce::StringArray PluginWrapperElement::getHierarchicalTextForValue(double value) const {
    return isValid() ? facade().displayText(parameterIndex, float(value)) : juce::StringArray();
}

juce::String PluginWrapperElement::getName() const {
    return isValid() ? facade().getParameterName(parameterIndex) : juce::String();
}

auto PluginWrapperElement::getNumericInputDisplayData() const
    -> std::shared_ptr<NumericInputDisplayDataInterface> {
    return isValid() ? std::make_shared<PluginNumericInputDisplayData>(*this) : nullptr;
}

}  // namespace Zel
