#pragma once

#include <juce_graphics/juce_graphics.h>

#include <cstdint>
#include <span>
#include <string_view>

namespace Zel {

// JUCE's own decoders crash on damaged files, and believe any size that a header claims. These return a null
// image instead. Any thread.
juce::Image decodeImage(std::string_view contents);  // any of the three formats
juce::Image decodePng(std::span<const uint8_t> bytes);
juce::Image decodeJpeg(std::span<const uint8_t> bytes);
juce::Image decodeGif(std::span<const uint8_t> bytes);  // its first picture

inline bool isAcceptableImageSize(uint64_t width, uint64_t height) {
    return width * height > 0 && width * height <= 64'000'000;
}

}  // namespace Zel
