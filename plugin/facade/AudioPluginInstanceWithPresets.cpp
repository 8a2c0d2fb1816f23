#include "plugin/facade/AudioPluginInstanceWithPresets.h"

#include <algorithm>

namespace Zel {

int AudioPluginInstanceWithPresets::getNumPrograms() {
    const std::lock_guard lock(messageSide);
    return std::max(1, int(presets.size()));
}

int AudioPluginInstanceWithPresets::getCurrentProgram() {
    const std::lock_guard lock(messageSide);
    return std::max(0, current);
}

void AudioPluginInstanceWithPresets::setCurrentProgram(int index) {
    {
        const std::lock_guard lock(messageSide);
        if (index == current || !juce::isPositiveAndBelow(index, int(presets.size()))) return;
        const PresetListEntry& preset = presets[size_t(index)];
        setLastLoadResult(loadPresetFile(preset.file, this));
        if (getLastLoadResult() != LoadStatus::Valid) return;
        current = index;
        currentName = preset.name;
    }
    programsChanged();
}

const juce::String AudioPluginInstanceWithPresets::getProgramName(int index) {
    const std::lock_guard lock(messageSide);
    return index == current ? currentName : getPresetName(index);
}

bool AudioPluginInstanceWithPresets::presetFileExists(int index) const {
    const std::lock_guard lock(messageSide);
    return juce::isPositiveAndBelow(index, int(presets.size())) && presets[size_t(index)].file.existsAsFile();
}

juce::String AudioPluginInstanceWithPresets::getPresetName(int index) const {
    const std::lock_guard lock(messageSide);
    return juce::isPositiveAndBelow(index, int(presets.size())) ? presets[size_t(index)].name
                                                                : juce::String();
}

int AudioPluginInstanceWithPresets::findPreset(const juce::String& name) const {
    const auto place = std::find_if(presets.begin(), presets.end(),
                                    [&](const PresetListEntry& preset) { return preset.name == name; });
    return place == presets.end() ? -1 : int(place - presets.begin());
}

void AudioPluginInstanceWithPresets::refreshPresetList(const juce::String& name) {
    PresetList list = buildPresetList(getPluginDescription());
    {
        const std::lock_guard lock(messageSide);
        const auto isSame = [](const PresetListEntry& a, const PresetListEntry& b) {
            return a.file == b.file;
        };
        if (std::equal(list.begin(), list.end(), presets.begin(), presets.end(), isSame) && name.isEmpty())
            return;
        presets = std::move(list);
        if (name.isNotEmpty() || current >= 0) restoreProgram(current, name.isEmpty() ? currentName : name);
    }
    programsChanged();
}

void AudioPluginInstanceWithPresets::setCurrentPresetNameIfCurrent(const juce::String& name) {
    {
        const std::lock_guard lock(messageSide);
        if (getPresetName(current) != name) return;
        currentName = name;
    }
    programsChanged();
}

void AudioPluginInstanceWithPresets::restoreProgram(int index, const juce::String& name) {
    const std::lock_guard lock(messageSide);
    currentName = name;
    const int found = findPreset(name);
    current = found >= 0 ? found : juce::jlimit(0, std::max(0, int(presets.size()) - 1), index);
}

}  // namespace Zel
