#include "editor/decoders/ImageDecoders.h"

// Any file is a picture or refused.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Zel::decodeImage({reinterpret_cast<const char*>(data), size});
    return 0;
}
