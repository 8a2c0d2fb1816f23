/*
 * Shows one processor to its listeners as programs, parameters and gestures. Abilities beyond
 * JUCE's own come from mixins, which are looked up by cast on each use, with a plain fallback
 * where the processor lacks one. A value set here is noted in the parameter's reported field, so
 * that parameterWasSet can recognise its echo and stay quiet. A gesture runs from beginGesture
 * through endGestureLater to timerCallback, which ends it after a pause.
 */
#include "plugin/facade/PluginWrapper.h"

#include "plugin/facade/AudioPluginInstanceWithPresets.h"

namespace Zel {

namespace {

// Null both when there is no processor and when it lacks the mixin, so callers need one test for
// the two.
template <class Mixin>
Mixin* as(const std::shared_ptr<juce::AudioPluginInstance>& processor) {
    return dynamic_cast<Mixin*>(processor.get());
}

}  // namespace

// The host's wrapper owns the processor.
PluginWrapper::PluginWrapper(juce::AudioPluginInstance* processor, PluginThreadQueues* queues)
    : ThreadEnqueuer(queues),
      processor(processor, [](juce::AudioPluginInstance*) {}),
      parameters(processor ? size_t(processor->getParameters().size()) : 0) {}

PluginWrapper::~PluginWrapper() {
    // Queued calls hold a pointer to this wrapper, so they go first.
    cancelCalls();
    // A running timer means a gesture whose end is still due. Ending it now gives the host the end
    // that belongs to its beginning, and listeners hear of it before wrapperDeleted.
    for (int index = 0; index < getNumParameters(); ++index)
        if (isTimerRunning(index)) timerCallback(index);
    listeners.notify(&PluginWrapperListener::wrapperDeleted, this);
}

juce::PluginDescription PluginWrapper::getPluginDescription() const {
    return processor ? processor->getPluginDescription() : juce::PluginDescription();
}

AudioPluginInstanceWithPresets* PluginWrapper::getInstanceWithPresets() const {
    auto* const presets = as<AudioPluginInstanceWithPresetsWrapper>(processor);
    return presets ? presets->getInstanceWithPresets() : nullptr;
}

// Programs

int PluginWrapper::getNumPrograms() const {
    if (const auto* const presets = getInstanceWithPresets()) return int(presets->getPresetList().size());
    return processor ? processor->getNumPrograms() : 0;
}
int PluginWrapper::getCurrentProgram() const {
    // This is -1 when the current preset isn't in the list.
    if (const auto* const presets = getInstanceWithPresets()) return presets->getCurrentPreset().index;
    return processor ? processor->getCurrentProgram() : 0;
}
juce::String PluginWrapper::getProgramName(int index) const {
    const auto* const presets = getInstanceWithPresets();
    if (!presets) return processor ? processor->getProgramName(index) : juce::String();
    // Taken as one copy, so index and name belong together. For -1 this gives the name of a
    // current preset that isn't listed.
    const AudioPluginInstanceWithPresets::CurrentPreset current = presets->getCurrentPreset();
    return index == current.index ? current.name : presets->getPresetName(index);
}
void PluginWrapper::setCurrentProgram(int index) {
    if (auto* const presets = getInstanceWithPresets()) {
        // The check and the lookup use the same copy, even if a refresh replaces the list in
        // between.
        const PresetList list = presets->getPresetList();
        if (juce::isPositiveAndBelow(index, int(list.size()))) presets->loadPreset(list[size_t(index)].file);
    } else if (processor) {
        processor->setCurrentProgram(index);
    }
}

// Parameters

juce::AudioProcessorParameter* PluginWrapper::find(int index) const {
    // JUCE's array gives null for an index out of range, so the null checks of the callers cover
    // bad indices too.
    return processor ? processor->getParameters()[index] : nullptr;
}
int PluginWrapper::getNumParameters() const {
    // Fixed when the wrapper is made, as is the room for the state of each parameter.
    return int(parameters.size());
}
float PluginWrapper::getParameter(int index) const {
    const auto* const parameter = find(index);
    return parameter ? parameter->getValue() : 0.0f;
}
float PluginWrapper::getParameterDefaultValue(int index) const {
    const auto* const parameter = find(index);
    if (!parameter) return 0.0f;
    // Asked after the index is known to be good, so the mixin gets no index without a parameter.
    auto* const present = as<AudioPluginInstanceExtendedPresentDescription>(processor);
    return present ? present->getPresentDefault(index) : parameter->getDefaultValue();
}
int PluginWrapper::getParameterNumSteps(int index) const {
    const auto* const parameter = find(index);
    if (!parameter) return 0;
    auto* const present = as<AudioPluginInstanceExtendedPresentDescription>(processor);
    return present ? present->getPresentNumSteps(index) : parameter->getNumSteps();
}
juce::String PluginWrapper::getParameterName(int index) const {
    const auto* const parameter = find(index);
    if (!parameter) return {};
    auto* const present = as<AudioPluginInstanceExtendedPresentDescription>(processor);
    return present ? present->getPresentName(index) : parameter->getName(1024);
}

bool PluginWrapper::hasParameterTextMixin() const {
    return as<AudioPluginInstanceExtendedParameterText>(processor) != nullptr;
}
bool PluginWrapper::hasTextToValueMixin() const {
    return as<AudioPluginInstanceExtendedParameterTextToValue>(processor) != nullptr;
}

juce::String PluginWrapper::textForValue(int index, float value) const {
    auto* const texts = as<AudioPluginInstanceExtendedParameterText>(processor);
    // Without the mixin the text is empty, even for a parameter that exists.
    return texts && find(index) ? texts->getTextForValue(index, value) : juce::String();
}

juce::StringArray PluginWrapper::displayText(int index, float value) const {
    if (!find(index)) return {};
    if (auto* const texts = as<AudioPluginInstanceExtendedParameterHierarchicalText>(processor))
        return texts->getHierarchicalText(index, value);
    // One level, which may be an empty text; an index without a parameter gives no levels at all.
    return {textForValue(index, value)};
}

float PluginWrapper::valueForText(int index, const juce::String& text) const {
    if (!find(index)) return 0.0f;
    auto* const texts = as<AudioPluginInstanceExtendedParameterTextToValue>(processor);
    // Without the mixin the text is read as a value from 0 to 1, so "0.25" gives 0.25, "50" is
    // limited to 1 and a word gives 0.
    return juce::jlimit(0.0f, 1.0f, texts ? texts->getValueForText(index, text) : text.getFloatValue());
}

// Setting

void PluginWrapper::setParameterNotifyingHost(int index, float value) {
    auto* const parameter = find(index);
    if (!parameter) return;
    // Must come before setValueNotifyingHost, which can lead to parameterWasSet before it returns.
    // The listeners are told directly in the next line.
    parameters[size_t(index)].reported = value;
    listeners.notify(&PluginWrapperListener::parameterChangedInGesture, this, index, value, value);
    parameter->setValueNotifyingHost(value);
}

void PluginWrapper::setParameterNotifyingHostLater(int index, float value) {
    // Index and value are copied into the call, and the index is checked when it runs.
    callOnMessageThread([this, index, value] { setParameterNotifyingHost(index, value); });
}

void PluginWrapper::parameterWasSet(int index, float value) {
    // The index must be valid, as it isn't checked here. After 0.7 was set through this wrapper, a
    // report of 0.7 clears the note and ends here, while 0.3 clears it and is passed on. The mark
    // -1 lies outside the range of values, 0 to 1.
    Parameter& parameter = parameters[size_t(index)];
    // Usually nothing was reported, and a load is cheaper than an exchange.
    if (parameter.reported != -1.0f && parameter.reported.exchange(-1.0f) == value) return;
    listeners.notify(parameter.inGesture ? &PluginWrapperListener::parameterChangedInGesture
                                         : &PluginWrapperListener::parameterChanged,
                     this, index, value, value);
}

void PluginWrapper::beginGesture(int index) {
    auto* const parameter = find(index);
    if (!parameter) return;
    // A new touch during the pause continues the old gesture: the timer stops, inGesture is still
    // true, and the host hears of no second beginning.
    stopTimer(index);
    if (parameters[size_t(index)].inGesture.exchange(true)) return;
    parameter->beginChangeGesture();
    listeners.notify(&PluginWrapperListener::gestureBegan, this, index);
}

void PluginWrapper::endGestureLater(int index) {
    // Starting again restarts the wait. With touches that end at 0, 100 and 200 ms, the gesture
    // ends at about 350 ms. Without a gesture nothing starts, so the host gets no end without a
    // beginning.
    if (find(index) && parameters[size_t(index)].inGesture) startTimer(index, 150);
}

void PluginWrapper::timerCallback(int index) {
    // JUCE's timers repeat until they are stopped.
    stopTimer(index);
    parameters[size_t(index)].inGesture = false;
    // Not checked for null: the timer was started for an index that endGestureLater had found.
    find(index)->endChangeGesture();
    listeners.notify(&PluginWrapperListener::gestureEnded, this, index);
}

// Notifications from the processor

void PluginWrapper::engineChanged(int index) {
    // Reads the value back from the parameter and leaves the reported field alone, so this reaches
    // the listeners even when the value is one set here.
    const float value = getParameter(index);
    listeners.notify(&PluginWrapperListener::parameterChanged, this, index, value, value);
}

void PluginWrapper::layoutChanged() {
    listeners.notify(&PluginWrapperListener::processorLayoutChanged, this);
}

void PluginWrapper::programsChanged() {
    listeners.notify(&PluginWrapperListener::processorChanged, this);
}

bool parameterShouldBeHidden(int index, const PluginWrapper& wrapper, const std::set<int>& indices) {
    auto* const hiding = as<AudioPluginInstanceExtendedParameterShouldBeHidden>(wrapper.getProcessor());
    // The processor can hide more than the set leaves out, but can't bring back what isn't in it.
    return !indices.contains(index) || (hiding && hiding->shouldBeHidden(index));
}

}  // namespace Zel
