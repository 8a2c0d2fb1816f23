#pragma once

#include <unordered_map>

#include "ui/assets/AssetsCache.h"

namespace Zel {

// The pictures of one component tree by name, while it is being built. Adding one starts its decoding. The
// first registration of a name wins, with its folder and frame count; an empty name registers nothing.
class PageAssets {
public:
    explicit PageAssets(std::shared_ptr<AssetsCacheInterface> cache) : cache(std::move(cache)) {}

    void addImage(const juce::String& name, const juce::File& folder);
    // A negative count means no frames.
    void addFilmStrip(int numFrames, const juce::String& name, const juce::File& folder);

    // Waits for the picture. Null for a name that isn't registered and for a file that didn't load.
    juce::Image findImage(const juce::String& name) const;
    // Never waits. Null for a name that isn't registered.
    std::shared_ptr<FilmStripPainter::SharedInterface> findPainter(const juce::String& name) const;

private:
    const std::shared_ptr<AssetsCacheInterface> cache;
    std::unordered_map<juce::String, std::shared_ptr<FutureImage>> images;
    std::unordered_map<juce::String, std::shared_ptr<FilmStripPainter::SharedInterface>> painters;
};

}  // namespace Zel
