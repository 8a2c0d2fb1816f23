// Makes the bank of pure sines that TonewheelOrgan plays:
//   make_tonewheels CONTENT
#include <cmath>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <numbers>
#include <vector>

#include "engine/instruments/classic/organ/TonewheelBank.h"

using Zel::H3M::TonewheelBank;

namespace {

// The lowest wheel turns twice in a loop, which keeps the tuning within 0.6 cents.
void appendLoop(std::vector<int16_t>& file, int32_t group) {
    const auto frames = int32_t(std::lround(2.0 * 44100.0 / (32.703 * std::exp2(group / 12.0))));
    for (int32_t frame = 0; frame < frames; ++frame) {
        for (int32_t wheel = 0; wheel < TonewheelBank::wheelsPerGroup; ++wheel) {
            // Phases that are a golden ratio apart keep the peaks of chords from adding up.
            const double phase = std::numbers::phi * (group * TonewheelBank::wheelsPerGroup + wheel);
            const double cycles = double(2 << wheel) * frame / frames + phase;
            file.push_back(int16_t(std::lround(32767.0 * std::sin(2.0 * std::numbers::pi * cycles))));
        }
    }
}

// For little-endian machines. The speed in the header stays 0, which is the recorded one.
std::vector<int16_t> makeBank() {
    std::vector<int16_t> file(TonewheelBank::headerBytes / 2);
    int32_t starts[TonewheelBank::groupCount], lengths[TonewheelBank::groupCount];
    for (int32_t group = 0; group < TonewheelBank::groupCount; ++group) {
        starts[group] = int32_t(file.size());
        appendLoop(file, group);
        lengths[group] = int32_t(file.size()) - starts[group];
    }
    std::memcpy(&file[TonewheelBank::startsAt / 2], starts, sizeof starts);
    std::memcpy(&file[TonewheelBank::lengthsAt / 2], lengths, sizeof lengths);
    return file;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 2) {
        std::fprintf(stderr, "Use: make_tonewheels FOLDER\n");
        return 2;
    }
    const std::filesystem::path path = std::filesystem::path(argv[1]) / "tonewheels/sines.bank";
    std::filesystem::create_directories(path.parent_path());
    const std::vector<int16_t> bank = makeBank();
    std::ofstream file(path, std::ios::binary);
    if (file.write(reinterpret_cast<const char*>(bank.data()), std::streamsize(2 * bank.size())).flush())
        return 0;
    std::fprintf(stderr, "Could not write %s\n", path.c_str());
    return 1;
}
