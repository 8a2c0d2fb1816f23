#include "tools/content/AttackSounds.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr float rate = MadeSound::sampleRate;
constexpr float turn = 2.0f * std::numbers::pi_v<float>;

constexpr AttackSound sounds[] = {
    {"Hammer",
     0.25f,
     {{0.5f, 0.12f, 0.5f}, {0.83f, 0.09f, 0.35f}, {1.9f, 0.06f, 0.15f}},
     {{80.0f, 900.0f, 0.001f, 0.05f, 1.5f}, {1500.0f, 4000.0f, 0.0f, 0.012f, 0.3f}}},
    {"Pick",
     0.15f,
     {{4.0f, 0.08f, 0.25f}, {7.0f, 0.05f, 0.2f}, {11.0f, 0.03f, 0.15f}},
     {{1800.0f, 7000.0f, 0.0005f, 0.02f, 1.0f}, {5000.0f, 12000.0f, 0.0f, 0.006f, 0.5f}}},
    {"Mallet",
     0.3f,
     {{1.0f, 0.25f, 0.5f}, {3.93f, 0.12f, 0.35f}, {9.24f, 0.05f, 0.2f}},
     {{300.0f, 2500.0f, 0.0005f, 0.02f, 0.8f}}},
    {"Tine",
     0.6f,
     {{6.27f, 0.6f, 0.4f}, {17.55f, 0.35f, 0.25f}, {2.0f, 0.3f, 0.15f}},
     {{2500.0f, 9000.0f, 0.0f, 0.01f, 0.5f}}},
    {"Breath", 0.5f, {}, {{450.0f, 1800.0f, 0.06f, 0.4f, 1.0f}, {2500.0f, 7000.0f, 0.03f, 0.25f, 0.35f}}},
    {"Chiff", 0.25f, {{3.0f, 0.15f, 0.3f}, {5.02f, 0.1f, 0.2f}}, {{700.0f, 3200.0f, 0.008f, 0.12f, 0.9f}}},
    {"Scrape",
     0.4f,
     {},
     {{900.0f, 5000.0f, 0.05f, 0.45f, 1.0f, 95.0f}, {200.0f, 900.0f, 0.02f, 0.3f, 0.6f, 47.0f}}},
    {"Click", 0.05f, {{2.0f, 0.02f, 0.3f}}, {{600.0f, 6000.0f, 0.0f, 0.015f, 1.0f}}},
};

float fallen(float seconds, float sixtyDecibels) {
    return std::exp(-6.9f * seconds / sixtyDecibels);
}

void addNoise(std::vector<float>& frames, const AttackSound::Noise& noise) {
    const float openness = 1.0f - std::exp(-turn * noise.highHz / rate);
    const float dullness = 1.0f - std::exp(-turn * noise.lowHz / rate);
    uint32_t random = 1;
    float soft[2] = {}, low[2] = {};
    for (size_t i = 0; i < frames.size(); ++i) {
        random = random * 1664525u + 1013904223u;
        float x = float(int32_t(random)) * 0x1p-31f;
        for (int stage = 0; stage < 2; ++stage) {
            soft[stage] += (x - soft[stage]) * openness;
            low[stage] += (soft[stage] - low[stage]) * dullness;
            x = soft[stage] - low[stage];
        }
        const float time = float(i) / rate;
        float level =
            noise.level * (time < noise.rise ? time / noise.rise : fallen(time - noise.rise, noise.fall));
        if (noise.grainHz > 0.0f) {
            // Grains come faster and faster, as under a finger that slides along a string.
            const float grain = noise.grainHz * time * (1.0f + 2.0f * time);
            level *= std::exp(-5.0f * (grain - std::floor(grain)));
        }
        frames[i] += x * level;
    }
}

}  // namespace

MadeSound AttackSound::make() const {
    constexpr float keyHz = 261.62558f, loudest = 0.9f, fadeSeconds = 0.01f;
    MadeSound sound{std::vector<float>(size_t(seconds * rate))};
    std::vector<float>& frames = sound.frames;
    for (const Mode& mode : modes)
        for (size_t i = 0; mode.level > 0.0f && i < frames.size(); ++i)
            frames[i] += mode.level * fallen(float(i) / rate, mode.seconds) *
                         std::sin(turn * std::fmod(mode.ratio * keyHz * float(i) / rate, 1.0f));
    for (const Noise& noise : noises)
        if (noise.level > 0.0f) addNoise(frames, noise);

    float peak = 0.0f;
    for (const float x : frames) peak = std::max(peak, std::fabs(x));
    for (size_t i = 0; i < frames.size(); ++i) {
        const float left = float(frames.size() - i) / rate;
        frames[i] *= loudest / peak * std::min(left / fadeSeconds, 1.0f);
    }
    return sound;
}

std::span<const AttackSound> attackSounds() {
    return sounds;
}
