#pragma once

#include <juce_graphics/juce_graphics.h>

#include <cstdint>
#include <vector>

namespace Zel {

class JsonArchive;
class PageAssets;

// What a page file says about one control: how it looks and which handles it binds. Records are plain values.
// Each has a function `load`, which fills a new record from the "data" object that the archive has entered,
// and throws like the archive.
struct ComponentDataBase {
    virtual ~ComponentDataBase() = default;

    // Starts loading the pictures that the record names, relative to the folder.
    virtual void registerAssets(PageAssets& assets, const juce::File& folder) const {}
    // The handles as the file gives them, before any remapping.
    virtual std::vector<juce::String> getHandleNames() const = 0;

    juce::String name;

protected:
    explicit ComponentDataBase(juce::String name) : name(std::move(name)) {}
    ComponentDataBase(const ComponentDataBase&) = default;
    ComponentDataBase& operator=(const ComponentDataBase&) = default;
};

}  // namespace Zel
