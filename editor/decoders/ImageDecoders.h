#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "editor/decoders/PictureMemory.h"

namespace Zel {

// JUCE's own decoders crash on damaged files, and believe any size that a header claims. These return a null
// image instead. Any thread.
juce::Image decodeImage(std::string_view contents,  // any of the three formats
                        const PictureMemory& memory = PictureMemory());
juce::Image decodePng(std::span<const uint8_t> bytes, const PictureMemory& memory);
juce::Image decodeJpeg(std::span<const uint8_t> bytes, const PictureMemory& memory);
juce::Image decodeGif(std::span<const uint8_t> bytes, const PictureMemory& memory);  // its first picture

}  // namespace Zel
