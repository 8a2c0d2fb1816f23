// Makes the samples that come with the synthesizer and need no microphone:
//   make_content CONTENT
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <numbers>
#include <string>
#include <vector>

#include "tools/content/AttackSounds.h"

namespace {

constexpr int32_t sampleRate = MadeSound::sampleRate;

// The impulse responses of a rotating horn in its cabinet, one for each of 64 angles:
// what ConvolutionLeslie convolves with.
MadeSound makeRotatingHorn() {
    constexpr int32_t angles = 64, length = 512;
    constexpr float levels[] = {0.31f, 0.28f, 0.32f, 0.13f, 0.05f, 0.24f, 0.5f,  0.77f, 0.97f,
                                0.67f, 0.33f, 0.28f, 0.21f, 0.28f, 0.16f, 0.38f, 0.31f};  // 16 to a turn
    struct Reflection {
        int32_t delay;
        float gain;
    };
    constexpr Reflection reflections[] = {{71, 0.12f},   {103, -0.09f}, {149, 0.08f},
                                          {211, -0.06f}, {283, 0.045f}, {367, -0.03f}};
    MadeSound sound{std::vector<float>(size_t(angles) * length), length};
    for (int32_t k = 0; k < angles; ++k) {
        float* const response = sound.frames.data() + k * length;
        const float towardsUs = 0.5f - 0.5f * std::cos(2.0f * std::numbers::pi_v<float> * float(k) / angles);
        const float position = float(k) * 16.0f / angles;
        const float* level = levels + int32_t(position);
        const float loudness = level[0] + (level[1] - level[0]) * (position - std::floor(position));

        const float delay = 20.0f + 24.0f * (1.0f - towardsUs);  // the nearer, the sooner
        const auto whole = int32_t(delay);
        response[whole] += loudness * (1.0f - (delay - float(whole)));
        response[whole + 1] += loudness * (delay - float(whole));
        for (const Reflection& reflection : reflections) response[reflection.delay] += reflection.gain;

        // A horn has no lows, and turned away it sounds dull.
        const float brightness = 0.25f + 0.45f * towardsUs;
        float dull = 0.0f, low = 0.0f;
        for (int32_t i = 0; i < length; ++i) {
            dull += (response[i] - dull) * brightness;
            low += (dull - low) * 0.08f;  // 580 Hz
            response[i] = 2.0f * (dull - low);
        }
    }
    return sound;
}

std::string chunk(const char* id, const void* data, size_t size) {
    const auto length = uint32_t(size);
    std::string bytes(id, 4);
    bytes.append(reinterpret_cast<const char*>(&length), 4);
    return bytes.append(static_cast<const char*>(data), size);
}

// 32-bit floats, with a 'smpl' chunk for the loop. For little-endian machines.
std::string wavFile(const MadeSound& sound) {
    const struct {
        uint16_t tag = 3, channels = 1;
        uint32_t rate = sampleRate, bytesPerSecond = 4 * sampleRate;
        uint16_t frameBytes = 4, bits = 32;
    } format;
    const uint32_t loop[] = {
        0, 0, 1'000'000'000 / sampleRate,     60, 0, 0, 0, 1, 0, 0,
        0, 0, uint32_t(sound.loopLength - 1), 0,  0};  // one loop, from 0 to its last frame
    std::string chunks = "WAVE" + chunk("fmt ", &format, sizeof format);
    if (sound.loopLength > 0) chunks += chunk("smpl", loop, sizeof loop);
    chunks += chunk("data", sound.frames.data(), sound.frames.size() * sizeof(float));
    return chunk("RIFF", chunks.data(), chunks.size());
}

void write(const std::filesystem::path& path, const std::string& bytes) {
    std::filesystem::create_directories(path.parent_path());
    if (std::ofstream(path, std::ios::binary).write(bytes.data(), std::streamsize(bytes.size()))) return;
    std::fprintf(stderr, "Could not write %s\n", path.c_str());
    std::exit(1);
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 2) {
        std::fprintf(stderr, "Use: make_content FOLDER\n");
        return 2;
    }
    const std::filesystem::path folder = argv[1];
    write(folder / "tonewheels/leslie760.wav", wavFile(makeRotatingHorn()));

    std::string names;
    for (const AttackSound& sound : attackSounds()) {
        write(folder / "Attacks" / (std::string(sound.name) + ".wav"), wavFile(sound.make()));
        names.append(names.empty() ? "" : "|").append(sound.name);
    }
    write(folder / "Attacks/list.txt", names + "\n");
}
