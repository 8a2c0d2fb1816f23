#pragma once

#include <atomic>
#include <memory>
#include <set>
#include <vector>

#include "plugin/facade/PluginWrapperListener.h"
#include "plugin/facade/ProcessorMixins.h"
#include "plugin/signals/Notifier.h"
#include "plugin/signals/Property.h"
#include "plugin/threads/ThreadEnqueuer.h"

namespace Zel {

// The plug-in as an editor sees it. Without a processor, or with an index beyond its parameters, everything
// returns 0, false, an empty text or null, and does nothing.
class PluginWrapper : private ThreadEnqueuer, private juce::MultiTimer {
public:
    // The processor outlives it.
    PluginWrapper(juce::AudioPluginInstance* processor, PluginThreadQueues* queues);
    ~PluginWrapper() override;

    bool hasProcessor() const { return processor != nullptr; }
    std::shared_ptr<juce::AudioPluginInstance> getProcessor() const { return processor; }
    juce::PluginDescription getPluginDescription() const;
    AudioPluginInstanceWithPresets* getInstanceWithPresets() const;  // null if its programs aren't presets

    // These are the presets, if the plug-in has some.
    int getNumPrograms() const;
    int getCurrentProgram() const;  // -1 for a preset that isn't listed, which has a name nevertheless
    juce::String getProgramName(int index) const;
    void setCurrentProgram(int index);

    int getNumParameters() const;
    float getParameter(int index) const;
    float getParameterMinimum(int index) const { return 0.0f; }
    float getParameterMaximum(int index) const { return find(index) ? 1.0f : 0.0f; }
    // These three follow the effect in a slot. A value that it doesn't have has an empty name.
    float getParameterDefaultValue(int index) const;
    int getParameterNumSteps(int index) const;  // 2147483647 for a continuous one
    juce::String getParameterName(int index) const;

    juce::String textForValue(int index, float value) const;
    juce::String getParameterText(int index) const { return textForValue(index, getParameter(index)); }
    juce::StringArray displayText(int index, float value) const;  // a sub-menu first, if there is one
    float valueForText(int index, const juce::String& text) const;
    bool hasParameterTextMixin() const;
    bool hasTextToValueMixin() const;

    void setParameterNotifyingHost(int index, float value);  // message thread
    // From any thread; returns at once.
    void setParameterNotifyingHostLater(int index, float value);

    // While the user holds a control the host records what it does. Message thread.
    void beginGesture(int index);
    void endGestureLater(int index);  // 150 ms later, unless it is held again

    void addListener(PluginWrapperListener* listener) { listeners.addListener(listener); }
    void removeListener(PluginWrapperListener* listener) { listeners.removeListener(listener); }

    // Whether the preset was edited since it was loaded or saved.
    ConstProperty<bool, void, LockingPolicies::RecursiveMutexLocking> presetModified;

    // For the processor.

    // The engine has a new value from the host or from here. Audio side.
    void parameterWasSet(int index, float value);
    // Message thread.
    void engineChanged(int index);  // by itself, as to the default of a chosen effect
    void layoutChanged();
    void programsChanged();

private:
    struct Parameter {
        std::atomic<bool> inGesture = false;
        std::atomic<float> reported = -1.0f;  // a value that listeners have seen but the engine hasn't yet
    };

    juce::AudioProcessorParameter* find(int index) const;
    void timerCallback(int index) override;

    const std::shared_ptr<juce::AudioPluginInstance> processor;
    std::vector<Parameter> parameters;
    Notifier<PluginWrapperListener, LockingPolicies::SpinLockLocking> listeners;
};

using SimplePluginWrapper = PluginWrapper;  // the only kind there is

// Whether a list of these parameters has no place for one: others, and those without effect at present.
bool parameterShouldBeHidden(int index, const PluginWrapper& wrapper, const std::set<int>& indices);

}  // namespace Zel
