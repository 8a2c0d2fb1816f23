#pragma once

#include <map>
#include <memory>

#include "editor/decoders/PictureMemory.h"
#include "ui/assets/FilmStripPainter.h"
#include "ui/assets/FutureObject.h"
#include "ui/assets/LoadingThreads.h"

namespace Zel {

using FutureImage = FutureObject<juce::Image>;
using FutureFilmStrip = FutureObject<std::shared_ptr<FilmStripPainter::SharedInterface>>;

// Turns files into pictures that are being decoded. The futures are never null; for a file that doesn't load
// their values are. One thread at a time may ask.
class AssetsCacheInterface {
public:
    virtual ~AssetsCacheInterface() = default;
    virtual std::shared_ptr<FutureImage> getImage(const juce::File& file) = 0;
    virtual std::shared_ptr<FutureFilmStrip> getFilmStripPainter(const juce::File& file, int numFrames) = 0;
};

// Starts decoding in the background at every request.
class AssetsCacheNonCaching final : public AssetsCacheInterface {
public:
    explicit AssetsCacheNonCaching(const PictureMemory& memory = PictureMemory()) : memory(memory) {}

    std::shared_ptr<FutureImage> getImage(const juce::File& file) override;
    std::shared_ptr<FutureFilmStrip> getFilmStripPainter(const juce::File& file, int numFrames) override;

private:
    const PictureMemory memory;
    LoadingThreads threads;
};

// Decodes a file once for as long as anybody holds its future. A strip keeps the frame count of the request
// that loaded it.
class AssetsCache final : public AssetsCacheInterface {
public:
    // A picture that no longer fits into the memory counts as one that doesn't load.
    explicit AssetsCache(const PictureMemory& memory = PictureMemory()) : loader(memory) {}

    std::shared_ptr<FutureImage> getImage(const juce::File& file) override;
    std::shared_ptr<FutureFilmStrip> getFilmStripPainter(const juce::File& file, int numFrames) override;

private:
    AssetsCacheNonCaching loader;
    std::map<juce::File, std::weak_ptr<FutureImage>> images;
    std::map<juce::File, std::weak_ptr<FutureFilmStrip>> filmStrips;
};

}  // namespace Zel
