/*
 * Decodes a JPEG into an RGB image through libjpeg. decodeJpeg reads the header, claims memory for
 * the size found there, and only then lets the library write its rows straight into the image. A
 * failure in any step yields a null image.
 */
#include <csetjmp>
#include <cstdio>

#include "editor/decoders/ImageDecoders.h"

// It needs <cstdio> first.
#include <jpeglib.h>

namespace Zel {

namespace {

// The library reports an error by a jump, which must not pass any destructor. Each step is therefore a
// function of its own without local objects.
class JpegReader {
public:
    JpegReader() {
        info.err = jpeg_std_error(&errors);
        // The library keeps the error handler and this pointer when it creates the decompressor,
        // so both are set beforehand.
        info.client_data = &failure;
        // The handler must not return, and the library's own would end the process.
        errors.error_exit = [](j_common_ptr jpeg) {
            std::longjmp(*static_cast<std::jmp_buf*>(jpeg->client_data), 1);
        };
        errors.output_message = [](j_common_ptr) {};
    }
    // This also works if creation never happened, because info starts zeroed.
    ~JpegReader() { jpeg_destroy_decompress(&info); }

    bool readHeader(std::span<const uint8_t> bytes) {
        if (setjmp(failure)) return false;
        jpeg_create_decompress(&info);
        jpeg_mem_src(&info, bytes.data(), bytes.size());
        return jpeg_read_header(&info, TRUE) == JPEG_HEADER_OK;
    }

    bool readPixels(const juce::Image::BitmapData& pixels) {
        // Each step sets the jump target anew, since a jump into a function that has returned is
        // undefined.
        if (setjmp(failure)) return false;
        // Reading the header resets the output format, so JUCE's byte order is chosen after it and
        // before decompression starts.
        info.out_color_space = juce::PixelRGB::indexB == 0 ? JCS_EXT_BGR : JCS_EXT_RGB;
        jpeg_start_decompress(&info);
        while (info.output_scanline < info.output_height) {
            JSAMPROW line = pixels.getLinePointer(int(info.output_scanline));
            if (jpeg_read_scanlines(&info, &line, 1) != 1) return false;
        }
        return true;
    }

    jpeg_decompress_struct info{};

private:
    jpeg_error_mgr errors{};
    std::jmp_buf failure;
};

}  // namespace

juce::Image decodeJpeg(std::span<const uint8_t> bytes, const PictureMemory& memory) {
    JpegReader jpeg;
    if (!jpeg.readHeader(bytes)) return {};
    juce::Image image = memory.makePicture(juce::Image::RGB, jpeg.info.image_width, jpeg.info.image_height);
    if (!image.isValid()) return {};
    return jpeg.readPixels({image, juce::Image::BitmapData::readWrite}) ? image : juce::Image();
}

}  // namespace Zel
