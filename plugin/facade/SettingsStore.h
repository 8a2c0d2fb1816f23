#pragma once

#include <juce_data_structures/juce_data_structures.h>

namespace Zel {

// The user's settings, in one file for all instances. A damaged file is renamed to "Kyt-9.damaged"; where
// that can't be done, the settings stay in memory.
class SettingsStore final : public juce::ApplicationProperties {
public:
    SettingsStore();
    ~SettingsStore() { saveIfNeeded(); }

    // Writes changes that storeSetting hasn't made or couldn't save. Returns false if they can't be saved.
    bool saveIfNeeded();
};

// Several hosts may have the file open. These functions keep one host from undoing what another has stored,
// such as an opt-out, and a full disk from emptying the file. JUCE's own reading and saving does neither, and
// hangs on some texts. Any thread.

// Reads the file again unless it is damaged, and returns it.
juce::PropertiesFile& reloadSettings(juce::PropertiesFile& settings);

// Reads the file again, changes one value and saves at once. Returns false if it can't be saved: then the
// change holds for this process.
bool storeSetting(juce::PropertiesFile& settings, juce::StringRef key, const juce::var& value);

}  // namespace Zel
