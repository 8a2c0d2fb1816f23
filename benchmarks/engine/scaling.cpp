// How the engine's cost grows with what it holds: each row has a number of equal things, so that the time and
// memory of each should stay the same.
#include <algorithm>
#include <cstdio>
#include <memory>
#include <string>
#include <vector>

#include "benchmarks/Row.h"
#include "tools/EngineHost.h"
#include "tools/HeapUse.h"

using namespace Zel::H3M;

namespace {

constexpr const char* held = R"(<H3Part Type="VO6"><Op1Sustain>1</Op1Sustain></H3Part>)";

std::string patchOf(const char* part, int32_t count) {
    std::string state = "<H3Patch>";
    for (int32_t i = 0; i < count; ++i) state += part;
    return state + "</H3Patch>";
}

void play(Measurement& row, std::vector<std::unique_ptr<EngineHost>>& hosts) {
    row.play([&](float* left, float* right, int32_t frames) {
        float* outputs[] = {left, right};
        for (auto& host : hosts) host->processBlock(outputs, frames);
    });
}

// Every instance has the same patches, and all their instruments play every note.
void measure(Measurement& row, int32_t instances, int32_t patches, const std::string& state, int32_t notes) {
    const int64_t before = heapUse();
    std::vector<std::unique_ptr<EngineHost>> hosts;
    for (int32_t i = 0; i < instances; ++i) {
        hosts.push_back(std::make_unique<EngineHost>());
        for (int32_t patch = 0; patch < patches; ++patch) hosts.back()->addPatch(state);
        for (int32_t note = 0; note < notes; ++note) hosts.back()->send(0x90, uint8_t(36 + note), 100);
    }
    row.bytes = heapUse() - before;
    play(row, hosts);
}

const bool registered = [] {
    const auto add = [](const char* what, int32_t count, int32_t instances, int32_t patches,
                        const std::string& state, int32_t notes) {
        char name[64];
        std::snprintf(name, sizeof name, "scaling/%s, %d", what, count);
        Row(name, [=](Measurement& row) {
            row.units = count;
            measure(row, instances, patches, state, notes);
        });
    };
    for (const int32_t count : {1, 2, 4, 8, 16, 32, 64}) {
        const int32_t notes = std::min(count, 16);  // as many as an instrument plays
        add("voices", count, 1, 1, patchOf(held, count / notes), notes);
    }
    for (const int32_t count : {1, 10, 50, 100, 200})
        add("parts", count, 1, 1, patchOf(R"(<H3Part Type="Gain"/>)", count), 0);
    for (const int32_t count : {1, 10, 25, 50}) add("patches", count, 1, count, patchOf(held, 1), 1);
    for (const int32_t count : {1, 10, 50, 100}) add("instances", count, count, 1, patchOf(held, 1), 1);
    return true;
}();

}  // namespace
