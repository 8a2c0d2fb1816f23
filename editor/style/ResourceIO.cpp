#include "editor/style/ResourceIO.h"

#include "editor/decoders/ImageDecoders.h"
#include "plugin/facade/ContentFolders.h"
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

    juce::MemoryBlock bytes;
    if (!file.loadFileAsData(bytes)) throw ResourceMissing(name);
    return resources[name] = std::move(bytes);
}

juce::Image ResourceIO::getResourceImage(const juce::String& name) {
    if (const auto cached = images.find(name); cached != images.end()) return cached->second;

    const juce::MemoryBlock& bytes = getResourceData(name);
    return images[name] = decodeImage({bytes.begin(), bytes.getSize()});
}

}  // namespace Zel
