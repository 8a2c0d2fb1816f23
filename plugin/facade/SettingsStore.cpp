#include "plugin/facade/SettingsStore.h"

#include "plugin/facade/GuardedXml.h"

namespace Zel {

SettingsStore::SettingsStore() {
    juce::PropertiesFile::Options options;
    options.applicationName = "Kyt-9";
    options.filenameSuffix = "settings";
    options.folderName = "Velmo";
    options.storageFormat = juce::PropertiesFile::storeAsXML;
    options.millisecondsBeforeSaving = 1000;
    setStorageParameters(options);

    // JUCE can't open a settings file without parsing it, so a damaged one has to be out of the way.
    const juce::File file = options.getDefaultFile();
    if (isMalformedXmlFile(file)) file.moveFileTo(file.withFileExtension("damaged"));
    getUserSettings();  // opens the file now: opening it lazily isn't safe on several threads
}

}  // namespace Zel
