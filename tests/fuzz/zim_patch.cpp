#include <cstdlib>

#include "second_family/ZimPatch.h"

// Any bytes are read without harm, and a text that was written reads back to the same text.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Zel::ZimPatch patch("0", "", "", '/', "");
    patch.parseText({reinterpret_cast<const char*>(data), size});
    const std::string written = patch.writeText();
    patch.parseText(written);
    if (patch.writeText() != written) std::abort();
    return 0;
}
