/*
 * Keeps the preset list and the current preset in step under one lock. Loading, refreshing and
 * restoring all end in setCurrentPreset, which looks the file up in the list as it is then. They
 * call presetsChanged after their own lock has ended, since that may lead into the host.
 */
#include "plugin/facade/AudioPluginInstanceWithPresets.h"

#include <algorithm>

namespace Zel {

// A copy, which stays whole when a refresh replaces the list.
PresetList AudioPluginInstanceWithPresets::getPresetList() const {
    const std::lock_guard lock(messageSide);
    return presets;
}

juce::String AudioPluginInstanceWithPresets::getPresetName(int index) const {
    const std::lock_guard lock(messageSide);
    // This also turns away -1, the index of a current preset that isn't listed.
    return juce::isPositiveAndBelow(index, int(presets.size())) ? presets[size_t(index)].name
                                                                : juce::String();
}

bool AudioPluginInstanceWithPresets::presetFileExists(int index) const {
    const std::lock_guard lock(messageSide);
    return juce::isPositiveAndBelow(index, int(presets.size())) && presets[size_t(index)].file.existsAsFile();
}

AudioPluginInstanceWithPresets::CurrentPreset AudioPluginInstanceWithPresets::getCurrentPreset() const {
    const std::lock_guard lock(messageSide);
    return current;
}

bool AudioPluginInstanceWithPresets::loadPreset(const juce::File& file) {
    {
        const std::lock_guard lock(messageSide);
        // The lock is held through the whole load. As the mutex is recursive, the loader can call
        // locking methods of this object on the same thread.
        setLastLoadResult(loadPresetFile(file, this));
        // A failed load keeps the current preset and announces nothing.
        if (getLastLoadResult() != LoadStatus::Valid) return false;
        setCurrentPreset(file, file.getFileNameWithoutExtension());
    }
    presetsChanged();
    return true;
}

void AudioPluginInstanceWithPresets::refreshPresetList(const juce::File& saved) {
    // Built before the lock is taken, so that other threads needn't wait for the folders to be
    // read.
    PresetList list = buildPresetList(getPluginDescription());
    {
        const std::lock_guard lock(messageSide);
        const auto isSame = [](const PresetListEntry& a, const PresetListEntry& b) {
            return a.file == b.file;
        };
        const bool isNew = !std::equal(list.begin(), list.end(), presets.begin(), presets.end(), isSame);
        // A save goes on even if the list is the same, because the current preset may have
        // changed.
        if (!isNew && saved == juce::File()) return;
        presets = std::move(list);
        // Looked up again, since its index may have moved: a new file listed before it turns 3
        // into 4.
        if (saved == juce::File())
            setCurrentPreset(current.file, current.name);
        else
            setCurrentPreset(saved, saved.getFileNameWithoutExtension());
    }
    presetsChanged();
}

void AudioPluginInstanceWithPresets::restorePreset(const juce::String& name,
                                                   const std::optional<juce::String>& bank) {
    {
        const std::lock_guard lock(messageSide);
        // Without a bank, the first preset of that name wins.
        const auto place = std::find_if(presets.begin(), presets.end(), [&](const PresetListEntry& preset) {
            return preset.name == name && (!bank || preset.bank == *bank);
        });
        // If none is found, the song's name stays, with no file.
        setCurrentPreset(place == presets.end() ? juce::File() : place->file, name);
    }
    presetsChanged();
}

void AudioPluginInstanceWithPresets::setCurrentPreset(const juce::File& file, const juce::String& name) {
    const auto place = std::find_if(presets.begin(), presets.end(),
                                    [&](const PresetListEntry& preset) { return preset.file == file; });
    const bool isListed = place != presets.end();
    // The new value is complete before it is assigned. That matters because refreshPresetList
    // passes the file and name of current itself. A listed preset takes its name from the list.
    current = {file, isListed ? place->name : name, isListed ? int(place - presets.begin()) : -1};
}

}  // namespace Zel
