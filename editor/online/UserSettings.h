#pragma once

#include <juce_data_structures/juce_data_structures.h>

namespace Zel {

// Several hosts may have the settings file open, and each saves its whole copy. These functions keep one host
// from undoing what another has stored, such as an opt-out. Any thread.

// Reads the file again unless it is damaged, and returns it.
juce::PropertiesFile& reloadSettings(juce::PropertiesFile& settings);

// Reads the file again, changes one value and saves at once. Returns false if it can't be saved.
bool storeSetting(juce::PropertiesFile& settings, juce::StringRef key, const juce::var& value);

}  // namespace Zel
