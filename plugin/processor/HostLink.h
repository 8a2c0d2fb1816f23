#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

#include <atomic>
#include <limits>
#include <memory>
#include <mutex>

#include "plugin/facade/PresetList.h"

namespace Zel {

class ComponentHandler;

// The plug-in's side of its conversation with the host: the only place that notifies the host, that knows
// what it was told, and that says whether a call of the host is its wish or an echo.
//
// Hosts are told of changes later, by a timer: one that is called while it sets a program, a state or a value
// may hold a lock that it would take again. They send back what they are told, often with one of their next
// blocks; when another sound was loaded meanwhile, that would corrupt it.
class HostLink {
public:
    HostLink(juce::AudioProcessor& plugin, int32_t parameterCount);
    ~HostLink();

    // What the host is to be told.
    void valueChanged(int32_t parameter) { lastReports[size_t(parameter)].isOutdated = true; }  // any thread
    void descriptionsChanged();  // names, ranges or texts; any thread but the audio side
    void forgetChanges();        // it asks for everything when it is ready

    // Tells it, unless it still reads what the plug-in offers or renders offline: what it sends back would
    // come at another moment of the song each time. Message thread, without the engine's lock: the host may
    // wait for another thread that needs it.
    void report();
    // While this is held, nothing is reported. A host may have stopped the thread that reports until its own
    // call returns: then that goes on after a second.
    [[nodiscard]] std::unique_lock<std::recursive_timed_mutex> holdReports();
    // While reports are held. The handler is by what a VST3 host is called; others have none.
    void listenerIsAdded(juce::AudioProcessorListener& listener, Steinberg::FUnknown* handlerOfHost);
    void listenerIsRemoved(juce::AudioProcessorListener& listener);
    // Whether a new listener still reads what the plug-in offers. Any thread.
    bool isBeingRead() const;

    // Whether the host only sends back a value that it was told. Any thread.
    bool isEcho(int32_t parameter, float value);
    // A musician takes hold of the control in the editor: what it is set to from now on is meant.
    void gestureBegins(int32_t parameter) {
        lastReports[size_t(parameter)].value = std::numeric_limits<float>::quiet_NaN();
    }
    void stateIsLoading() { stateLoadedAt = now(); }  // at the start and the end

    void blockStarted();  // audio
    // Whether the host plays or renders at present.
    bool hasBlocks() const { return now() - lastBlock < 2000; }

    // Programs. Hosts list them once, so these stay as they are while the list of presets changes.

    void listPrograms(const PresetList& presets);                             // before the host asks
    int getNumPrograms() const { return std::max(1, int(programs.size())); }  // some fail with an empty list
    bool hasProgram(int program) const { return juce::isPositiveAndBelow(program, int(programs.size())); }
    const PresetListEntry& getProgram(int program) const { return programs[size_t(program)]; }
    int findProgram(const juce::File& preset) const;  // noProgram if it isn't one

    // The wrapper loads what the host asks for only if it differs from the current program. So while the
    // sound is a preset that the host doesn't list, it can ask for any.
    static constexpr int noProgram = -1;
    int getCurrentProgram() const;              // any thread
    void setCurrentProgram(int program);        // the sound is that of this program now
    bool isEchoOfProgram(int program) const;    // message side
    void programWasChosen(int program);         // it was a wish
    void programFailed() { programChanged(); }  // the host shows one that could not be loaded

    // A program that is chosen on an audio thread waits here for the message side.
    std::atomic<int> waitingProgram = noProgram;

private:
    static uint32_t now() { return juce::Time::getMillisecondCounter(); }
    void programChanged();
    bool isEchoOfReport(int32_t parameter, float value);

    juce::AudioProcessor& plugin;
    std::recursive_timed_mutex reporting;
    const std::unique_ptr<ComponentHandler> componentHandler;
    std::atomic<uint32_t> listenerCameAt = 0;  // this and all times in milliseconds

    std::mutex changing;  // guards `changes`
    juce::AudioProcessorListener::ChangeDetails changes;

    // The last value of a parameter that the host was told.
    struct Report {
        std::atomic<float> value = std::numeric_limits<float>::quiet_NaN();
        std::atomic<uint32_t> time = 0;
        std::atomic<uint32_t> block = 0;       // how many had started
        std::atomic<uint32_t> lateEchoAt = 0;  // 0 for none
        std::atomic<bool> isOutdated = false;  // the host is to be told the present value
    };
    const std::unique_ptr<Report[]> lastReports;
    std::atomic<uint32_t> stateLoadedAt = 0;
    std::atomic<uint32_t> lastBlock = 0;
    std::atomic<uint32_t> blocks = 0;  // how many have started

    PresetList programs;
    std::atomic<int> currentProgram = 0;
    int lastChoice = noProgram;              // of the host, while its sound is there; message side
    int replacedChoice = noProgram;          // the one before another sound was loaded; message side
    uint32_t blockOfChoice = 0;              // what `blocks` was then; message side
    std::atomic<uint32_t> firstBlockAt = 0;  // when the first block after the choice began; 0 before
};

}  // namespace Zel
