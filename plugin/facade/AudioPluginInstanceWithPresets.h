#pragma once

#include <atomic>
#include <mutex>
#include <optional>
#include <span>

#include "plugin/facade/PresetFile.h"
#include "plugin/facade/PresetList.h"
#include "plugin/facade/ProcessorMixins.h"

namespace Zel {

// A plug-in whose sounds are the presets in its folders. It may be called from any thread but the audio side.
class AudioPluginInstanceWithPresets : public juce::AudioPluginInstance,
                                       public AudioPluginInstanceWithPresetsWrapper {
public:
    // What the sound was loaded from or saved as, whether it was edited since or not. Its file identifies it,
    // since another preset may have the same name.
    struct CurrentPreset {
        juce::File file;
        juce::String name;
        int index = -1;  // in the list; -1 when it isn't there
    };

    AudioPluginInstanceWithPresets* getInstanceWithPresets() override { return this; }

    PresetList getPresetList() const;
    juce::String getPresetName(int index) const;  // empty for an index beyond the list
    bool presetFileExists(int index) const;
    CurrentPreset getCurrentPreset() const;

    // Loads it even if it is the current one, which discards the edits. It may lie outside the folders.
    // getLastLoadResult says why one that can't be loaded has changed nothing.
    bool loadPreset(const juce::File& file);
    // Lists the folders again. saved: where the sound has just been saved, which makes that the current
    // preset.
    void refreshPresetList(const juce::File& saved = {});

    LoadStatus getLastLoadResult() const { return lastLoadResult; }
    void setLastLoadResult(LoadStatus status) { lastLoadResult = status; }

    // Loads the state that a preset holds, but doesn't make it the current one.
    virtual LoadStatus loadPresetState(std::span<const uint8_t> state) = 0;

protected:
    explicit AudioPluginInstanceWithPresets(const BusesProperties& buses) : AudioPluginInstance(buses) {}

    // The list or the current preset has changed. The host may be the caller.
    virtual void presetsChanged() = 0;
    // Finds the preset of a song, whose sound is loaded already. Old songs don't name the bank.
    void restorePreset(const juce::String& name, const std::optional<juce::String>& bank);

    // Held by all work that is not the audio side's. Some hosts call from a thread of their own while the
    // framework's message thread runs beside it.
    mutable std::recursive_mutex messageSide;

private:
    void setCurrentPreset(const juce::File& file, const juce::String& name);

    PresetList presets;
    CurrentPreset current;
    std::atomic<LoadStatus> lastLoadResult = LoadStatus::Valid;
};

}  // namespace Zel
