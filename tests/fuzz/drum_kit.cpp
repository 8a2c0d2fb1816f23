#include <cmath>
#include <cstdlib>

#include "engine/content/H3File.h"
#include "engine/patch/H3Patch.h"
#include "tests/support/MemoryFile.h"
#include "tools/host/EngineHost.h"

using namespace Zel::H3M;

namespace {

std::string_view input;

// The input is both files of every kit; their lines don't get in each other's way.
std::unique_ptr<H3File> openKitFile(const std::string& path, bool) {
    return path.find(".ads") == path.npos ? nullptr : std::make_unique<MemoryFile>(input);
}

}  // namespace

// Any kit is loaded and played without harm.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    input = {reinterpret_cast<const char*>(data), size};
    h3SetFileOpener(openKitFile);
    EngineHost host(8000.0f, 2, "kits");
    H3Patch* const patch = host.addPatch(R"(<H3Patch><H3Part Type="DrumSynth"/></H3Patch>)");
    host.instance.idle();
    float left[128], right[128];
    for (const float knob : {0.0f, 1.0f}) {
        host.send(0x90, 36, 100);
        host.render(left, right, 128);
        for (const float sample : left)
            if (!std::isfinite(sample)) std::abort();
        for (int32_t index = 8; index < 16; ++index) patch->setPartParameterByIndex(0, index, knob);
    }
    int32_t length = 0;
    for (uint32_t code = 1040; code <= 1050; ++code) patch->getPartDsp(0)->getProperty(code, &length);
    return 0;
}
