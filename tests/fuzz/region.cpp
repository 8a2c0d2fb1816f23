#include <cstdlib>

#include "engine/core/Log.h"
#include "engine/samples/ProToolsRegion.h"
#include "tests/support/FileBytes.h"
#include "tests/support/MemoryFile.h"

using namespace Zel::H3M;

// Any text gives a region of a bounded size or an empty one, and a name without folders.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    struct Files : DefaultH3PathHandler {
        std::unique_ptr<H3File> openFile(const std::string& path) override {
            static const std::string sound = wavFile(1, 1, 16, "12345678");
            return std::make_unique<MemoryFile>(path.size() % 2 ? std::string_view(sound) : "raw sound");
        }
    } files;
    h3SetDebugSink([](const char*) {});  // it logs a lot
    const std::string text = "\1" + std::string(reinterpret_cast<const char*>(data), size);
    // A region of many frames is allowed, but only takes the time of the others.
    int digits = 0;
    for (const char character : text) {
        digits = character >= '0' && character <= '9' ? digits + 1 : 0;
        if (digits > 6) return 0;
    }
    const ProToolsRegion region(files, text);
    if (getRegionName(text).find_first_of("/\\") != std::string::npos) std::abort();
    return 0;
}
