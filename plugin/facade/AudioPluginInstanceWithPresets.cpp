#include "plugin/facade/AudioPluginInstanceWithPresets.h"

#include <algorithm>

namespace Zel {

int AudioPluginInstanceWithPresets::getNumPrograms() {
    return std::max(1, presetCount.load());
}

int AudioPluginInstanceWithPresets::getCurrentProgram() {
    const int choice = noted;
    return choice >= 0 ? choice : std::max(0, current.load());
}

void AudioPluginInstanceWithPresets::setCurrentProgram(int index) {
    if (!juce::isPositiveAndBelow(index, presetCount.load())) return;
    if (isRealtimeThread()) {
        programWasNoted();
        noted = index;
        return;
    }
    const std::lock_guard lock(messageSide);
    loadNotedProgram();
    chooseProgram(index);
}

void AudioPluginInstanceWithPresets::loadChosenPreset(int index) {
    const std::lock_guard lock(messageSide);
    loadNotedProgram();  // it came first, so this choice replaces it
    loadProgram(index);
}

void AudioPluginInstanceWithPresets::loadNotedProgram() {
    if (noted < 0) return;
    const std::lock_guard lock(messageSide);
    int choice = noted;
    if (choice < 0) return;  // another thread has loaded it meanwhile
    const juce::ScopedValueSetter loading(loadsNoted, true);
    chooseProgram(choice);
    noted.compare_exchange_strong(choice, -1);  // a newer choice waits for the next call
}

void AudioPluginInstanceWithPresets::chooseProgram(int index) {
    if (index == current || isRepeatedChoice(index)) return;
    lastChoice = index;
    replacedChoice = -1;
    firstBlockAt = 0;
    loadProgram(index);
}

// Hosts that expose the program as a parameter choose it again after their next block, some more than once. A
// state that has replaced it by then stays.
bool AudioPluginInstanceWithPresets::isRepeatedChoice(int index) const {
    constexpr int32_t longestDelay = 500;  // ms
    const uint32_t firstBlock = firstBlockAt;
    return index == replacedChoice && firstBlock != 0 &&
           int32_t(juce::Time::getMillisecondCounter() - firstBlock) < longestDelay;
}

void AudioPluginInstanceWithPresets::loadProgram(int index) {
    {
        const std::lock_guard lock(messageSide);
        if (!juce::isPositiveAndBelow(index, int(presets.size()))) return;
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

PresetList AudioPluginInstanceWithPresets::getPresetList() const {
    const std::lock_guard lock(messageSide);
    return presets;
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
        presetCount = int(presets.size());
        if (name.isNotEmpty() || current >= 0) keepProgram(current, name.isEmpty() ? currentName : name);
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
    keepProgram(index, name);
    if (lastChoice >= 0) replacedChoice = std::exchange(lastChoice, -1);
}

void AudioPluginInstanceWithPresets::keepProgram(int index, const juce::String& name) {
    currentName = name;
    const int found = findPreset(name);
    current = found >= 0 ? found : juce::jlimit(0, std::max(0, int(presets.size()) - 1), index);
}

}  // namespace Zel
