/*
 * Hands out futures for pictures and strips, each paired with a background job that fills it. The
 * non-caching class makes a new future per request; the caching one remembers futures weakly by
 * file and asks its own non-caching loader when none is alive.
 */
#include "ui/assets/AssetsCache.h"

#include "ui/assets/ImageFiles.h"

namespace Zel {

namespace {

// The job holds the future weakly, so a picture that nobody wants any more isn't decoded.
template <class Loader>
auto startLoading(LoadingThreads& threads, Loader loader) {
    auto future = makeFuture(std::move(loader));
    threads.add([weakFuture = std::weak_ptr(future)] {
        // The locked pointer keeps the future alive while it decodes. A caller that asks meanwhile
        // waits inside get() instead of decoding again.
        if (const auto wanted = weakFuture.lock()) wanted->get();
    });
    return future;
}

template <class Future, class Request>
std::shared_ptr<Future> shareOrRequest(std::weak_ptr<Future>& entry, Request request) {
    std::shared_ptr<Future> future = entry.lock();
    // An entry that operator[] has just created is empty and one whose holders are gone has
    // expired; both request anew.
    if (!future) entry = future = request();
    return future;
}

}  // namespace

std::shared_ptr<FutureImage> AssetsCacheNonCaching::getImage(const juce::File& file) {
    // The loader copies the memory setting, because the future may outlive this object.
    return startLoading(threads, [file, memory = memory] { return loadImageAsset(file, memory); });
}

std::shared_ptr<FutureFilmStrip> AssetsCacheNonCaching::getFilmStripPainter(const juce::File& file,
                                                                            int numFrames) {
    return startLoading(threads,
                        [=, memory = memory] { return loadFilmStripAsset(file, numFrames, memory); });
}

std::shared_ptr<FutureImage> AssetsCache::getImage(const juce::File& file) {
    return shareOrRequest(images[file], [&] { return loader.getImage(file); });
}

std::shared_ptr<FutureFilmStrip> AssetsCache::getFilmStripPainter(const juce::File& file, int numFrames) {
    return shareOrRequest(filmStrips[file], [&] { return loader.getFilmStripPainter(file, numFrames); });
}

}  // namespace Zel
