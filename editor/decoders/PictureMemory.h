#pragma once

#include <juce_graphics/juce_graphics.h>

#include <atomic>
#include <memory>

namespace Zel {

// The memory that pictures may take together. They give theirs back with their last copy. Any thread.
class PictureMemory {
public:
    // By default, enough for one large picture.
    explicit PictureMemory(int64_t bytes = 256'000'000)
        : left(std::make_shared<std::atomic<int64_t>>(bytes)) {}

    // A null image if the picture is empty or needs more than is left.
    juce::Image makePicture(juce::Image::PixelFormat format, uint64_t width, uint64_t height) const;

private:
    struct Share;

    std::shared_ptr<std::atomic<int64_t>> left;
};

}  // namespace Zel
