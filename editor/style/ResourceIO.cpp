/*
 * Loads resource files by name and keeps both the raw bytes and the decoded images in memory. An
 * image request goes through the byte cache first, so a decoded file is held in both maps. Entries
 * aren't removed or read again, so a file that changes on disk after its first use goes unnoticed.
 */
#include "editor/style/ResourceIO.h"

#include "editor/decoders/ImageDecoders.h"
#include "engine/util/WholeFile.h"
#include "plugin/facade/ContentFolders.h"
#include "plugin/facade/OutsideText.h"
#include "plugin/signals/SingletonDeletedAtShutdown.h"

namespace Zel {

ResourceMissing::ResourceMissing(const juce::String& name)
    : std::runtime_error("Resource missing: " + name.toStdString()) {}

ResourceIO& ResourceIO::getInstance() {
    return SingletonDeletedAtShutdown<ResourceIO>::get();
}

const juce::MemoryBlock& ResourceIO::getResourceData(const juce::String& name) {
    if (const auto cached = resources.find(name); cached != resources.end()) return cached->second;

    const juce::String path = name.replaceCharacter('/', juce::File::getSeparatorChar());
    juce::File file = sharedResourcesFolder().getChildFile(path);
    if (!file.existsAsFile()) file = contentResourcesFolder().getChildFile(path);

    // 64 << 20 is 67,108,864 bytes, or 64 MiB.
    constexpr size_t maxResourceBytes = 64 << 20;
    const std::optional<std::string> bytes = H3M::readWholeFile(pathOf(file), maxResourceBytes);
    // Nothing is stored on failure, so a later request for the same name tries the disk again.
    if (!bytes) throw ResourceMissing(name);
    // The returned reference stays valid when more resources are added, because an unordered_map
    // doesn't move its elements when it grows.
    return resources[name] = {bytes->data(), bytes->size()};
}

juce::Image ResourceIO::getResourceImage(const juce::String& name) {
    if (const auto cached = images.find(name); cached != images.end()) return cached->second;

    const juce::MemoryBlock& bytes = getResourceData(name);
    // A null image from a damaged file is cached as well, so it isn't decoded again.
    return images[name] = decodeImage({bytes.begin(), bytes.getSize()});
}

}  // namespace Zel
