#pragma once

#include <juce_data_structures/juce_data_structures.h>

namespace Zel {

// The user's settings, in one file for all instances.
class SettingsStore final : public juce::ApplicationProperties {
public:
    SettingsStore() {
        juce::PropertiesFile::Options options;
        options.applicationName = "Kyt-9";
        options.filenameSuffix = "settings";
        options.folderName = "Velmo";
        options.storageFormat = juce::PropertiesFile::storeAsXML;
        options.millisecondsBeforeSaving = 1000;
        setStorageParameters(options);
        getUserSettings();  // opens the file now: opening it lazily isn't safe on several threads
    }
};

}  // namespace Zel
