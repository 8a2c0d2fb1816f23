/*
 * Keeps a page's pictures by name. Adding asks the cache for a future at once; findImage waits for
 * its value, while findPainter hands out a DeferredPainter that waits only when it is used.
 */
#include "ui/assets/PageAssets.h"

#include "ui/assets/DeferredPainter.h"
#include "ui/assets/NamedFiles.h"

namespace Zel {

void PageAssets::addImage(const juce::String& name, const juce::File& folder) {
    // Checked before the cache is asked, so a repeated name requests nothing.
    if (name.isEmpty() || images.contains(name)) return;
    images.emplace(name, cache->getImage(resolveFileName(folder, name)));
}

void PageAssets::addFilmStrip(int numFrames, const juce::String& name, const juce::File& folder) {
    if (name.isEmpty() || painters.contains(name)) return;
    // DeferredPainter reports this count without looking at the loaded strip, so a negative one
    // must be clamped here already.
    numFrames = std::max(numFrames, 0);
    auto future = cache->getFilmStripPainter(resolveFileName(folder, name), numFrames);
    painters.emplace(name, std::make_shared<DeferredPainter>(std::move(future), numFrames));
}

juce::Image PageAssets::findImage(const juce::String& name) const {
    const auto found = images.find(name);
    return found == images.end() ? juce::Image() : found->second->get();
}

std::shared_ptr<FilmStripPainter::SharedInterface> PageAssets::findPainter(const juce::String& name) const {
    const auto found = painters.find(name);
    return found == painters.end() ? nullptr : found->second;
}

}  // namespace Zel
