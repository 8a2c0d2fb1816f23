#include "editor/online/UserSettings.h"

#include "plugin/facade/GuardedXml.h"

namespace Zel {

juce::PropertiesFile& reloadSettings(juce::PropertiesFile& settings) {
    const juce::ScopedLock lock(settings.getLock());
    // A change that couldn't be saved stays in force for this process.
    if (!settings.needsToBeSaved() && !isMalformedXmlFile(settings.getFile())) settings.reload();
    return settings;
}

bool storeSetting(juce::PropertiesFile& settings, juce::StringRef key, const juce::var& value) {
    const juce::ScopedLock lock(settings.getLock());
    reloadSettings(settings).setValue(key, value);
    return settings.saveIfNeeded();
}

}  // namespace Zel
