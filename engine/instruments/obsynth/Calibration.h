#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// The component tolerances that make each voice a little different from the others.
namespace Zel::H3M::OBSynth::Calibration {

// Rows of an envelope are those of the first plus its number. The last attack and the first decay share one.
enum Row : int32_t {
    pitch,
    pan,
    phase,
    pulseWidth,
    cutoff,
    glide,
    lfoRate,
    delay = 6,  // the first envelope has none
    attack = 10,
    decay = 12,
    sustain = 15,
    release = 18,
    rowCount = 21
};
inline constexpr size_t slotCount = 32;

// Evenly spread from -1 to 1. Presets rely on these values.
inline constexpr auto table = [] {
    std::array<std::array<float, slotCount>, rowCount> values{};
    uint32_t state = 20801;
    for (auto& row : values) {
        for (float& value : row) {
            state = state * 1664525u + 1013904223u;
            value = float(state >> 8) * 0x1p-23f - 1.0f;
        }
    }
    constexpr float firstPitches[] = {-0.111f, -0.310f, 0.714f, 0.114f};
    constexpr float firstPans[] = {-0.200f, 0.100f, -0.249f, -0.075f};
    for (size_t slot = 0; slot < 4; ++slot) {
        values[pitch][slot] = firstPitches[slot];
        values[pan][slot] = firstPans[slot];
    }
    return values;
}();

}  // namespace Zel::H3M::OBSynth::Calibration
