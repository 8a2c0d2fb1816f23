/*
 * Decodes a PNG through libpng's simplified interface. decodePng reads the header, claims an image
 * of that size, asks for JUCE's pixel layout and has the rows written straight into the image.
 */
#include <png.h>

#include "editor/decoders/ImageDecoders.h"

namespace Zel {

namespace {

struct PngReader : png_image {
    // The version must be set before reading begins, or libpng refuses the structure.
    PngReader() : png_image{} { version = PNG_IMAGE_VERSION; }
    ~PngReader() { png_image_free(this); }
};

void premultiplyAlpha(const juce::Image::BitmapData& pixels) {
    for (int y = 0; y < pixels.height; ++y)
        for (int x = 0; x < pixels.width; ++x)
            reinterpret_cast<juce::PixelARGB*>(pixels.getPixelPointer(x, y))->premultiply();
}

}  // namespace

juce::Image decodePng(std::span<const uint8_t> bytes, const PictureMemory& memory) {
    PngReader png;
    if (!png_image_begin_read_from_memory(&png, bytes.data(), bytes.size())) return {};

    const bool hasAlpha = png.format & PNG_FORMAT_FLAG_ALPHA;
    juce::Image image =
        memory.makePicture(hasAlpha ? juce::Image::ARGB : juce::Image::RGB, png.width, png.height);
    if (!image.isValid()) return {};
    // The layout names the bytes in memory order: blue first if indexB is 0.
    if (hasAlpha)
        png.format = juce::PixelARGB::indexB == 0 ? PNG_FORMAT_BGRA : PNG_FORMAT_ARGB;
    else
        png.format = juce::PixelRGB::indexB == 0 ? PNG_FORMAT_BGR : PNG_FORMAT_RGB;
    // Samples of 16 bits without colour information count as sRGB, not as linear.
    png.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;

    const juce::Image::BitmapData pixels(image, juce::Image::BitmapData::readWrite);
    if (!png_image_finish_read(&png, nullptr, pixels.data, pixels.lineStride, nullptr)) return {};
    // libpng delivers plain alpha here, while JUCE's ARGB pixels hold colours already multiplied
    // by it.
    if (hasAlpha) premultiplyAlpha(pixels);
    return image;
}

}  // namespace Zel
