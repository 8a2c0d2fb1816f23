#pragma once

#include <juce_graphics/juce_graphics.h>

#include <stdexcept>
#include <unordered_map>

namespace Zel {

class ResourceMissing final : public std::runtime_error {
public:
    explicit ResourceMissing(const juce::String& name);
};

// Caches the files of the resource folders for the whole process. Message thread.
class ResourceIO {
public:
    static ResourceIO& getInstance();

    // The name is a relative path with "/" between folders. The machine's shared folder is searched before
    // the content root. Throws ResourceMissing when neither has the file.
    const juce::MemoryBlock& getResourceData(const juce::String& name);
    // The same file, decoded. The image is null if the file is damaged.
    juce::Image getResourceImage(const juce::String& name);

private:
    std::unordered_map<juce::String, juce::MemoryBlock> resources;
    std::unordered_map<juce::String, juce::Image> images;
};

}  // namespace Zel
