#include "plugin/facade/SettingsStore.h"

#include <mutex>
#include <optional>

#include "engine/util/WholeFile.h"
#include "plugin/facade/GuardedXml.h"
#include "plugin/facade/OutsideText.h"

namespace Zel {

namespace {

constexpr size_t maxSettingsBytes = 1 << 20;

// Nothing for a file that is missing or damaged.
std::unique_ptr<juce::XmlElement> readSettings(const juce::File& file) {
    const std::optional<std::string> bytes = H3M::readWholeFile(pathOf(file), maxSettingsBytes);
    auto root = bytes ? parseGuardedXml(*bytes) : nullptr;
    return root && root->hasTagName("PROPERTIES") ? std::move(root) : nullptr;
}

void reload(juce::PropertiesFile& settings) {
    if (settings.needsToBeSaved()) return;  // a change that couldn't be saved stays in force
    if (const auto root = readSettings(settings.getFile()))
        for (const juce::XmlElement* value : root->getChildWithTagNameIterator("VALUE"))
            settings.getAllProperties().set(value->getStringAttribute("name"),
                                            value->getStringAttribute("val"));
}

bool save(juce::PropertiesFile& settings) {
    juce::XmlElement root("PROPERTIES");
    const juce::StringPairArray& values = settings.getAllProperties();
    for (const juce::String& name : values.getAllKeys()) {
        juce::XmlElement* const value = root.createNewChildElement("VALUE");
        value->setAttribute("name", name);
        value->setAttribute("val", values[name]);
    }
    const juce::File& file = settings.getFile();
    if (!file.getParentDirectory().createDirectory() ||
        !H3M::replaceWholeFile(pathOf(file), root.toString().toStdString()))
        return false;
    settings.setNeedsToBeSaved(false);
    return true;
}

// Held from reading to writing. A process that doesn't let go is waited for for a second.
class FileLock {
public:
    explicit FileLock(const juce::File& file)
        : inThisProcess(mutex), betweenProcesses("Kyt-9 " + juce::String::toHexString(file.hashCode64())) {
        isLocked = betweenProcesses.enter(1000);
    }
    ~FileLock() {
        if (isLocked) betweenProcesses.exit();
    }

private:
    static std::mutex mutex;  // the system knows only one owner in each process

    const std::lock_guard<std::mutex> inThisProcess;
    juce::InterProcessLock betweenProcesses;
    bool isLocked;
};
std::mutex FileLock::mutex;

}  // namespace

SettingsStore::SettingsStore() {
    juce::PropertiesFile::Options options;
    options.applicationName = "Kyt-9";
    options.filenameSuffix = "settings";
    options.folderName = "Velmo";
    options.storageFormat = juce::PropertiesFile::storeAsXML;
    options.doNotSave = true;  // the functions below do

    // JUCE can't open a settings file without parsing it, so a damaged one has to be out of the way.
    const juce::File file = options.getDefaultFile();
    const bool isDamaged = file.exists() && !readSettings(file);
    if (isDamaged && !file.moveFileTo(file.withFileExtension("damaged")) && file.exists())
        options.folderName = "/dev/null";  // where no file can be
    setStorageParameters(options);
    getUserSettings();  // opens the file now: opening it lazily isn't safe on several threads
}

bool SettingsStore::saveIfNeeded() {
    juce::PropertiesFile& settings = *getUserSettings();
    const juce::ScopedLock lock(settings.getLock());
    if (!settings.needsToBeSaved()) return true;
    const FileLock fileLock(settings.getFile());
    return save(settings);
}

juce::PropertiesFile& reloadSettings(juce::PropertiesFile& settings) {
    const juce::ScopedLock lock(settings.getLock());
    reload(settings);
    return settings;
}

bool storeSetting(juce::PropertiesFile& settings, juce::StringRef key, const juce::var& value) {
    const juce::ScopedLock lock(settings.getLock());
    const FileLock fileLock(settings.getFile());
    reload(settings);
    settings.setValue(key, value);
    return save(settings);
}

}  // namespace Zel
