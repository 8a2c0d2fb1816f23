/*
 * Hands out pictures against a shared budget of bytes. makePicture first reserves the bytes in an
 * atomic counter, then ties a Share to the pixels, whose destructor returns them.
 */
#include "editor/decoders/PictureMemory.h"

namespace Zel {

// Lives as long as the pixels that it belongs to.
struct PictureMemory::Share final : juce::ReferenceCountedObject {
    Share(const PictureMemory& memory, int64_t bytes) : left(memory.left), bytes(bytes) {}
    ~Share() override { left->fetch_add(bytes, std::memory_order_relaxed); }

    // Shared ownership keeps the counter alive for pictures that outlast their PictureMemory.
    const std::shared_ptr<std::atomic<int64_t>> left;
    const int64_t bytes;
};

juce::Image PictureMemory::makePicture(juce::Image::PixelFormat format, uint64_t width,
                                       uint64_t height) const {
    // With this limit the product stays at or below 2^50 bytes, so it can't overflow.
    constexpr uint64_t longestSide = 1 << 24;
    if (width == 0 || height == 0 || width > longestSide || height > longestSide) return {};
    const auto bytes = int64_t(width * height * 4);
    int64_t available = left->load(std::memory_order_relaxed);
    // A failed exchange reloads available, so the check is repeated with the current amount.
    do
        if (available < bytes) return {};
    while (!left->compare_exchange_weak(available, available - bytes, std::memory_order_relaxed));

    const juce::var share(new Share(*this, bytes));
    juce::Image picture(format, int(width), int(height), false, juce::SoftwareImageType());
    picture.getProperties()->set("memory", share);
    return picture;
}

}  // namespace Zel
