#pragma once

#include <atomic>
#include <mutex>
#include <span>

#include "plugin/facade/PresetFile.h"
#include "plugin/facade/PresetList.h"
#include "plugin/facade/ProcessorMixins.h"

namespace Zel {

// A plug-in whose programs are the presets in its folders.
class AudioPluginInstanceWithPresets : public juce::AudioPluginInstance,
                                       public AudioPluginInstanceWithPresetsWrapper {
public:
    AudioPluginInstanceWithPresets* getInstanceWithPresets() override { return this; }

    int getNumPrograms() override;     // 1 at least: some hosts fail with an empty list
    int getCurrentProgram() override;  // any thread
    // Loads the preset, unless it is the current one: hosts set the program again after they restored a
    // state. Any thread: one that must not block only records the choice, for loadNotedProgram.
    void setCurrentProgram(int index) override;
    const juce::String getProgramName(int index) override;
    void changeProgramName(int, const juce::String&) override {}  // presets are renamed as files

    // For editors: loads the preset even if it is the current one, which discards the edits. Message thread.
    void loadChosenPreset(int index);

    PresetList getPresetList() const;
    bool presetFileExists(int index) const;
    juce::String getPresetName(int index) const;  // empty beyond the list
    // Rescans the folders. The named preset is the current one then; without a name it stays.
    void refreshPresetList(const juce::String& name);
    // After the current preset has been saved.
    void setCurrentPresetNameIfCurrent(const juce::String& name);

    LoadStatus getLastLoadResult() const { return lastLoadResult; }
    void setLastLoadResult(LoadStatus status) { lastLoadResult = status; }

    // Loads the state that a preset holds, but not its place among the programs.
    virtual LoadStatus loadPresetState(std::span<const uint8_t> state) = 0;

protected:
    explicit AudioPluginInstanceWithPresets(const BusesProperties& buses) : AudioPluginInstance(buses) {}

    // The list, the current program or its name has changed. The host may be the caller.
    virtual void programsChanged() = 0;
    // Whether the calling thread may be inside one of the host's real-time process calls.
    virtual bool isRealtimeThread() const = 0;
    // The host has chosen a program on such a thread.
    virtual void programWasNoted() = 0;
    // Loads the program that was noted, if there is one. Message side.
    void loadNotedProgram();
    bool isLoadingNotedProgram() const { return loadsNoted; }  // message side
    // Marks the start of the first block that plays the chosen program. Audio side.
    void noteBlockStart() {
        if (firstBlockAt == 0) firstBlockAt = juce::Time::getMillisecondCounter() | 1;
    }
    void loadProgram(int index);
    // Makes the preset of a restored state the current one, wherever it is in the list by now. Nothing is
    // loaded.
    void restoreProgram(int index, const juce::String& name);

    // Held by all work that is not the audio side's. Some hosts call from a thread of their own while the
    // framework's message thread runs beside it.
    mutable std::recursive_mutex messageSide;

private:
    void chooseProgram(int index);
    bool isRepeatedChoice(int index) const;
    void keepProgram(int index, const juce::String& name);
    int findPreset(const juce::String& name) const;  // -1 for none

    PresetList presets;
    std::atomic<int> presetCount = 0;  // for threads that can't take the mutex
    std::atomic<int> noted = -1;       // a choice that waits for the message side; -1 for none
    bool loadsNoted = false;
    std::atomic<int> current = -1;           // -1 until a preset was chosen
    int lastChoice = -1;                     // of the host; -1 for none since the last state
    int replacedChoice = -1;                 // the one before that state, or before several
    std::atomic<uint32_t> firstBlockAt = 0;  // ms, when the first block after the choice began; 0 before
    juce::String currentName;
    std::atomic<LoadStatus> lastLoadResult = LoadStatus::Valid;
};

}  // namespace Zel
