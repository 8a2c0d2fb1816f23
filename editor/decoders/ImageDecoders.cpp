/*
 * Chooses a decoder by the first bytes of the contents alone, and returns a null image when they
 * match none of the three signatures.
 */
#include "editor/decoders/ImageDecoders.h"

namespace Zel {

juce::Image decodeImage(std::string_view contents, const PictureMemory& memory) {
    const std::span bytes(reinterpret_cast<const uint8_t*>(contents.data()), contents.size());
    if (contents.starts_with("\x89PNG")) return decodePng(bytes, memory);
    if (contents.starts_with("\xFF\xD8")) return decodeJpeg(bytes, memory);
    if (contents.starts_with("GIF8")) return decodeGif(bytes, memory);
    return {};
}

}  // namespace Zel
