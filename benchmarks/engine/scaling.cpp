// How the engine's cost grows with what it holds. Each row has a number of equal things: the time and the
// memory of one should stay the same.
#include <algorithm>
#include <string>

#include "benchmarks/Row.h"
#include "tools/host/EngineHost.h"
#include "tools/host/HeapUse.h"

using namespace Zel::H3M;

namespace {

constexpr const char* held = R"(<H3Part Type="VO6"><Op1Sustain>1</Op1Sustain></H3Part>)";

std::string patchOf(const char* part, int32_t count) {
    std::string state = "<H3Patch>";
    for (int32_t i = 0; i < count; ++i) state += part;
    return state + "</H3Patch>";
}

// Each patch has all the parts, and all instruments play every note.
void measure(Measurement& row, int32_t patches, const std::string& state, int32_t notes) {
    const int64_t before = heapUse();
    EngineHost host;
    for (int32_t patch = 0; patch < patches; ++patch) host.addPatch(state);
    row.bytes = heapUse() - before;
    for (int32_t note = 0; note < notes; ++note) host.send(0x90, uint8_t(36 + note), 100);
    row.play([&](float* left, float* right, int32_t frames) {
        float* outputs[] = {left, right};
        host.processBlock(outputs, frames);
    });
}

const bool registered = [] {
    const auto add = [](const std::string& what, int32_t count, int32_t patches, const std::string& state,
                        int32_t notes) {
        Row("scaling/" + what + ", " + std::to_string(count), [=](Measurement& row) {
            row.units = count;
            measure(row, patches, state, notes);
        });
    };
    for (const int32_t count : {1, 2, 4, 8, 16, 32, 64}) {
        const int32_t notes = std::min(count, 16);  // as many as an instrument plays
        add("voices", count, 1, patchOf(held, count / notes), notes);
    }
    for (const int32_t count : {1, 10, 50, 100, 200})
        add("parts", count, 1, patchOf(R"(<H3Part Type="Gain"/>)", count), 0);
    for (const int32_t count : {1, 10, 25, 50}) add("patches", count, count, patchOf(held, 1), 1);
    return true;
}();

}  // namespace
