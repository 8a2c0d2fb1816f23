#pragma once

#include "editor/analytics/RQ58Analytics.h"
#include "editor/shell/EditorServices.h"
#include "editor/update/PluginWrapperUpdateChecker.h"
#include "plugin/facade/PluginWrapper.h"
#include "plugin/facade/SettingsStore.h"
#include "plugin/processor/HostParameters.h"
#include "plugin/processor/PluginInformation.h"
#include "plugin/processor/SessionState.h"
#include "plugin/processor/Vo6Synth.h"
#include "plugin/threads/AudioSideThread.h"

namespace Zel {

struct InstalledPage;

// The plug-in as hosts load it: the instrument with its parameters, state and threads.
//
// Three sides meet here. The audio side plays and sets the engine's parameters. The message side does
// everything else with the engine, under its mutex. The host and the editor read and post values from any
// thread.
//
// HostLink knows what the host was told, and which of its calls are meant.
class PluginWrapperBase final : public Vo6Synth,
                                public AudioPluginInstanceExtendedParameterText,
                                public AudioPluginInstanceExtendedParameterTextToValue,
                                public AudioPluginInstanceExtendedParameters,
                                public AudioPluginInstanceExtendedParameterShouldBeHidden,
                                public AudioPluginInstanceExtendedPresentDescription,
                                public PluginInformation,
                                public juce::VST3ClientExtensions,
                                private juce::Timer {
public:
    explicit PluginWrapperBase(const OnlineConfiguration& configuration = OnlineConfiguration::ofThisBuild());
    ~PluginWrapperBase() override;

    PluginWrapper& getFacade() { return facade; }
    PluginThreadQueues& getQueues() { return queues; }
    SettingsStore& getSettings() { return *settings; }
    EditorServices getEditorServices();

    // Playing

    void prepareToPlay(double sampleRate, int blockSize) override;
    void releaseResources() override;
    void reset() override { notesEndDue = true; }
    void processBlock(juce::AudioBuffer<float>& audio, juce::MidiBuffer& midi) override;
    using AudioProcessor::processBlock;
    // Still handles notes, or they would hang afterwards.
    void processBlockBypassed(juce::AudioBuffer<float>& audio, juce::MidiBuffer& midi) override;
    using AudioProcessor::processBlockBypassed;

    // Programs: those that the host lists. Editors choose from getPresetList.

    int getNumPrograms() override { return host.getNumPrograms(); }
    int getCurrentProgram() override { return host.getCurrentProgram(); }  // any thread
    // Loads the preset, unless the host only repeats itself. Any thread: one that must not block leaves the
    // choice to the message side.
    void setCurrentProgram(int program) override;
    const juce::String getProgramName(int program) override;
    void changeProgramName(int, const juce::String&) override {}  // presets are renamed as files

    // State

    void getStateInformation(juce::MemoryBlock& state) override;
    void setStateInformation(const void* data, int size) override;  // getLastLoadResult returns the result
    LoadStatus loadPresetState(std::span<const uint8_t> state) override;

    // Parameters

    juce::String getTextForValue(int index, float value) override { return parameters.getText(index, value); }
    float getValueForText(int index, const juce::String& text) override {
        return parameters.parseText(index, text);
    }
    juce::String getParameterGroupName(int index) override;
    juce::juce_wchar getParameterSubMenuCharacter(int) override { return 0; }
    bool shouldBeHidden(int index) override;
    juce::String getPresentName(int index) override;
    int getPresentNumSteps(int index) override;
    float getPresentDefault(int index) override;

    bool hasEditor() const override { return true; }
    juce::AudioProcessorEditor* createEditor() override;

    // Hosts may open and close a plug-in from another thread than the one that notifies them. A new listener
    // is not notified while it still reads the parameters, and one that is removed is first notified that the
    // gestures have ended.
    void addListener(juce::AudioProcessorListener* listener) override;
    void removeListener(juce::AudioProcessorListener* listener) override;
    // Comes before its listener.
    void setIComponentHandler(Steinberg::FUnknown* handler) override { componentHandlerOfHost = handler; }

private:
    void play(juce::AudioBuffer<float>& audio, juce::MidiBuffer& midi);
    void fadeTo(float gain, juce::AudioBuffer<float>& audio);
    bool serviceAudioSide();
    void idleInTime(int frames);
    void settle();
    void timerCallback() override;
    void presetsChanged() override;
    bool isRealtimeThread() const;
    void loadWaitingProgram();
    void chooseProgram(int program);
    LoadStatus applyState(const SessionStateResult& result, bool notifyHost);

    HostLink host{*this, HostParameters::count(*patch)};
    Steinberg::FUnknown* componentHandlerOfHost = nullptr;  // only for addListener
    HostParameters parameters{*this, *patch, messageSide, host};
    PluginThreadQueues queues;
    PluginWrapper facade{this, &queues};
    const juce::SharedResourcePointer<SettingsStore> settings;
    const OnlineConfiguration onlineConfiguration;
    PluginWrapperUpdateChecker updateChecker{*settings, onlineConfiguration, version};
    const std::unique_ptr<RQ58Analytics> analytics =
        RQ58Analytics::create(*settings->getUserSettings(), getPluginDescription(), onlineConfiguration);
    const std::unique_ptr<const InstalledPage> installedPage;  // shared by all editors
    bool hasOpenedEditor = false;                              // message thread

    const juce::Thread::ThreadID creatingThread = juce::Thread::getCurrentThreadId();
    // The timer writes it: JUCE's own way of asking takes a mutex.
    std::atomic<juce::Thread::ThreadID> messageThread = nullptr;
    std::atomic<bool> isPrepared = false;        // the message side writes
    std::atomic<bool> didPresetsChange = false;  // since editors were notified
    bool isLoadingWaitingProgram = false;        // message side
    std::atomic<bool> notesEndDue = false;
    std::atomic<int> framesToIdle = 0;             // while rendering offline
    juce::SmoothedValue<float> bypassGain = 1.0f;  // 0 while bypassed; audio side
    bool isFirstBlock = true;                      // since it was prepared: nothing sounds that could click

    AudioSideThread audioSideThread{[this] {
        const PluginThreadQueues::AudioSide audioSide(queues, std::try_to_lock);
        return audioSide && serviceAudioSide();
    }};
};

}  // namespace Zel
