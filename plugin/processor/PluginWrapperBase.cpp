#include "plugin/processor/PluginWrapperBase.h"

#include <iterator>
#include <map>

#include "editor/generic/DrexGenericAudioProcessorEditor.h"
#include "engine/instruments/fm/VO6Parameters.h"
#include "plugin/facade/OutsideText.h"
#include "ui/pages/PluginWrapperScriptedUIEditor.h"

namespace Zel {

using AudioSide = PluginThreadQueues::AudioSide;

PluginWrapperBase::PluginWrapperBase(const OnlineConfiguration& configuration)
    : onlineConfiguration(configuration),
      installedPage(std::make_unique<InstalledPage>(InstalledPage::load())) {
    refreshPresetList();
    host.listPrograms(getPresetList());
    if (host.hasProgram(0)) loadPreset(host.getProgram(0).file);
    host.forgetChanges();
    didPresetsChange = false;
    audioSideThread.start();
    startTimerHz(20);
}

PluginWrapperBase::~PluginWrapperBase() {
    stopTimer();
    audioSideThread.stop();
    queues.stop();
    settings->saveIfNeeded();
}

// Audio side

void PluginWrapperBase::processBlock(juce::AudioBuffer<float>& audio, juce::MidiBuffer& midi) {
    play(audio, midi);
    fadeTo(1.0f, audio);
}

void PluginWrapperBase::processBlockBypassed(juce::AudioBuffer<float>& audio, juce::MidiBuffer& midi) {
    play(audio, midi);
    fadeTo(0.0f, audio);
}

void PluginWrapperBase::fadeTo(float gain, juce::AudioBuffer<float>& audio) {
    if (std::exchange(isFirstBlock, false)) bypassGain.setCurrentAndTargetValue(gain);
    bypassGain.setTargetValue(gain);
    bypassGain.applyGain(audio, audio.getNumSamples());
}

void PluginWrapperBase::play(juce::AudioBuffer<float>& audio, juce::MidiBuffer& midi) {
    audioSideThread.blockStarted();
    host.blockStarted();
    const bool isOffline = isNonRealtime();
    if (isOffline) idleInTime(audio.getNumSamples());
    const AudioSide audioSide = isOffline ? AudioSide(queues) : AudioSide(queues, std::try_to_lock);
    if (!audioSide) {
        // Another thread stands in, and may not run again for long: this block is silent.
        audio.clear();
        if (!delay(midi)) notesEndDue = true;
        return;
    }
    serviceAudioSide();
    if (notesEndDue.exchange(false, std::memory_order_relaxed)) silenceNotes();
    render(audio, midi);
}

bool PluginWrapperBase::serviceAudioSide() {
    const bool hadCalls = queues.serviceAudioSide();
    const auto lock = engine.lockAudioSide();
    const bool hadValues = parameters.deliver([this](int index, float value) {
        if (H3M::VO6::choosesContent(index)) framesToIdle = 0;
        facade.parameterWasSet(index, value);
    });
    return hadCalls || hadValues;
}

// In an offline render the message thread would come too late with effects and samples, and each time at
// another moment of the song. So what it does 20 times a second is done here, and at once after a choice: the
// notes of this block need what it has chosen.
void PluginWrapperBase::idleInTime(int frames) {
    loadWaitingProgram();
    {
        const AudioSide audioSide(queues);
        serviceAudioSide();
    }
    framesToIdle -= frames;
    if (framesToIdle > 0) return;
    framesToIdle = int(getSampleRate() / 20.0);
    const std::lock_guard lock(messageSide);
    engine.idle();
}

// Hosts have several audio threads, and choose a program on one before its first block arrives here. So every
// thread counts as one, except the message thread and the one that made the plug-in.
bool PluginWrapperBase::isRealtimeThread() const {
    const juce::Thread::ThreadID thread = juce::Thread::getCurrentThreadId();
    return isPrepared && !isNonRealtime() && thread != creatingThread && thread != messageThread;
}

// Message side

void PluginWrapperBase::prepareToPlay(double sampleRate, int blockSize) {
    const std::lock_guard lock(messageSide);
    loadWaitingProgram();
    const AudioSide audioSide(queues);
    serviceAudioSide();
    prepareEngine(sampleRate, blockSize);
    bypassGain.reset(sampleRate, 0.005);
    isFirstBlock = true;
    framesToIdle = 0;
    isPrepared = true;
}

void PluginWrapperBase::releaseResources() {
    const std::lock_guard lock(messageSide);
    isPrepared = false;
}

void PluginWrapperBase::timerCallback() {
    messageThread = juce::Thread::getCurrentThreadId();
    std::vector<int32_t> engineChanges;
    {
        const std::lock_guard lock(messageSide);
        loadWaitingProgram();
        if (!isNonRealtime() || !host.hasBlocks()) engine.idle();
        parameters.followEngine();
        engineChanges = parameters.takeEngineChanges();
        updateInformation(*patch, getCurrentPreset().name);
    }
    for (const int32_t index : engineChanges) facade.engineChanged(index);
    if (parameters.didInfoChange.exchange(false, std::memory_order_relaxed)) {
        host.descriptionsChanged();
        facade.layoutChanged();
    }
    using Change = HostParameters::Change;
    if (const Change change = parameters.lastChange.exchange(Change::None); change != Change::None)
        facade.presetModified.set(change == Change::Edit);
    if (didPresetsChange.exchange(false)) facade.programsChanged();
    host.report();
}

void PluginWrapperBase::addListener(juce::AudioProcessorListener* listener) {
    const auto quiet = host.holdReports();
    host.listenerIsAdded(*listener, std::exchange(componentHandlerOfHost, nullptr));
    AudioProcessor::addListener(listener);
}

void PluginWrapperBase::removeListener(juce::AudioProcessorListener* listener) {
    const auto quiet = host.holdReports();
    host.listenerIsRemoved(*listener);
    AudioProcessor::removeListener(listener);
}

EditorServices PluginWrapperBase::getEditorServices() {
    return {facade, queues, *settings, updateChecker, analytics->getSession(), onlineConfiguration};
}

juce::AudioProcessorEditor* PluginWrapperBase::createEditor() {
    updateChecker.clearUpdateInfo();
    if (!std::exchange(hasOpenedEditor, true)) updateChecker.checkForUpdates(false);
    if (auto editor = PluginWrapperScriptedUIEditor::create(getEditorServices(), *installedPage))
        return editor.release();
    return new DrexGenericAudioProcessorEditor(facade);
}

juce::String PluginWrapperBase::getParameterGroupName(int index) {
    if (!juce::isPositiveAndBelow(index, parameters.size())) return {};
    const std::lock_guard lock(messageSide);
    const uint32_t group = parameters.getInfo(index).group;
    return group < std::size(H3M::VO6::groupNames) ? H3M::VO6::groupNames[group] : "";
}

bool PluginWrapperBase::shouldBeHidden(int index) {
    const std::lock_guard lock(messageSide);
    return juce::isPositiveAndBelow(index, parameters.size()) && parameters.isHidden(index);
}

juce::String PluginWrapperBase::getPresentName(int index) {
    const std::lock_guard lock(messageSide);
    return parameters.isHidden(index) ? juce::String()
                                      : juce::String::fromUTF8(parameters.getInfo(index).name);
}

int PluginWrapperBase::getPresentNumSteps(int index) {
    const std::lock_guard lock(messageSide);
    return parameters.getNumSteps(index);
}

float PluginWrapperBase::getPresentDefault(int index) {
    const std::lock_guard lock(messageSide);
    return parameters.getInfo(index).defaultValue;
}

// Programs

void PluginWrapperBase::setCurrentProgram(int program) {
    if (!host.hasProgram(program)) return;
    if (isRealtimeThread()) {
        parameters.markEdits();
        host.waitingProgram = program;
        return;
    }
    const std::lock_guard lock(messageSide);
    loadWaitingProgram();
    chooseProgram(program);
}

void PluginWrapperBase::loadWaitingProgram() {
    if (host.waitingProgram == HostLink::noProgram) return;
    const std::lock_guard lock(messageSide);
    int program = host.waitingProgram;
    if (program == HostLink::noProgram || isLoadingWaitingProgram) return;
    const juce::ScopedValueSetter loading(isLoadingWaitingProgram, true);
    chooseProgram(program);
    host.waitingProgram.compare_exchange_strong(program, HostLink::noProgram);  // a newer one waits on
}

void PluginWrapperBase::chooseProgram(int program) {
    if (host.isEchoOfProgram(program)) return;
    host.programWasChosen(program);
    if (!loadPreset(host.getProgram(program).file)) host.programFailed();
}

const juce::String PluginWrapperBase::getProgramName(int program) {
    return host.hasProgram(program) ? host.getProgram(program).name : getCurrentPreset().name;
}

void PluginWrapperBase::presetsChanged() {
    const std::lock_guard lock(messageSide);
    host.setCurrentProgram(host.findProgram(getCurrentPreset().file));
    didPresetsChange = true;
}

// State

void PluginWrapperBase::getStateInformation(juce::MemoryBlock& state) {
    const std::lock_guard lock(messageSide);
    loadWaitingProgram();
    settle();
    parameters.followEngine();
    SessionState session;
    const CurrentPreset preset = getCurrentPreset();
    session.program = std::max(0, getCurrentProgram());
    session.presetName = preset.name.toStdString();
    session.presetBank =
        preset.index < 0 ? std::string() : getPresetList()[size_t(preset.index)].bank.toStdString();
    const HostParameters::Change change = parameters.lastChange;  // since the timer has shown the last one
    session.isPresetModified = change == HostParameters::Change::None
                                   ? facade.presetModified.get()
                                   : change == HostParameters::Change::Edit;
    std::vector<float> values(size_t(parameters.size()));
    for (int32_t index = 0; index < parameters.size(); ++index) values[size_t(index)] = parameters.get(index);
    for (int32_t index = 0; index < parameters.size(); ++index) {
        session.values.emplace_back(parameters.getKey(index), values[size_t(index)]);
        if (const std::string_view choice = parameters.getChoice(index, values); !choice.empty())
            session.choices.emplace_back(parameters.getKey(index), choice);
    }
    const std::vector<uint8_t> bytes = writeSessionState(session, name, version);
    state.replaceAll(bytes.data(), bytes.size());
}

void PluginWrapperBase::setStateInformation(const void* data, int size) {
    const std::lock_guard lock(messageSide);
    loadWaitingProgram();  // it came first, so the state replaces it
    const SessionStateResult result =
        readSessionState({static_cast<const uint8_t*>(data), size_t(std::max(size, 0))}, name, version);
    setLastLoadResult(applyState(result, false));
    if (getLastLoadResult() != LoadStatus::Valid) return;
    const SessionState& session = result.state;
    if (session.isPresetModified) parameters.lastChange = HostParameters::Change::Edit;
    restorePreset(decodeText(session.presetName),
                  session.presetBank ? std::optional(decodeText(*session.presetBank)) : std::nullopt);
    // The wrapper sets the present program again, which must be one of those that the host knows.
    if (getCurrentProgram() == HostLink::noProgram)
        host.setCurrentProgram(juce::jlimit(0, getNumPrograms() - 1, session.program));
}

LoadStatus PluginWrapperBase::loadPresetState(std::span<const uint8_t> state) {
    const std::lock_guard lock(messageSide);
    loadWaitingProgram();  // it came first, so this preset replaces it
    return applyState(readSessionState(state, name, version), true);
}

// Parameters that the state doesn't know, as those of later versions, get their defaults.
LoadStatus PluginWrapperBase::applyState(const SessionStateResult& result, bool notifyHost) {
    if (result.status != LoadStatus::Valid) return result.status;
    std::vector<float> values;
    values.reserve(size_t(parameters.size()));
    for (int32_t index = 0; index < parameters.size(); ++index)
        values.push_back(parameters.getDefault(index));
    for (const auto& [key, value] : result.state.values) {
        const int32_t index = parameters.find(key);
        if (index < 0) return LoadStatus::ParameterMismatch;
        values[size_t(index)] = value;
    }
    std::map<int32_t, std::string_view> choices;  // in the order of parameters
    for (const auto& [key, name] : result.state.choices) choices[parameters.find(key)] = name;
    for (const auto& [index, name] : choices)
        if (index >= 0) values[size_t(index)] = parameters.findChoice(index, name, values);
    using MarkedEdits = HostParameters::MarkedEdits;
    parameters.setAll(std::move(values), notifyHost,
                      isLoadingWaitingProgram ? MarkedEdits::Follow : MarkedEdits::Replaced);
    settle();
    // Builds the effects, which the next block needs together with the values.
    if (isPrepared && !isNonRealtime()) engine.idle();
    return LoadStatus::Valid;
}

// While the host has the plug-in suspended, posted values take effect at once.
void PluginWrapperBase::settle() {
    if (isPrepared) return;
    {
        const AudioSide audioSide(queues);
        serviceAudioSide();
    }
    engine.idle();
}

}  // namespace Zel
