#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Zel::H3M {

// A sequence as a preset file keeps it: one line for each parameter, "Param 1: 1.000000".
struct SequencerPreset {
    static constexpr int32_t size = 178;
    static constexpr float missing = -1.0f;

    std::array<float, size> values;  // 0..1, or missing

    // Lines that say nothing about a parameter of the sequence are skipped.
    static SequencerPreset fromText(std::string_view text);
    std::string toText() const;

    // Message thread. Writing creates the folders, and leaves an existing file as it is when it fails.
    static std::optional<SequencerPreset> read(const std::string& path);
    bool write(const std::string& path) const;
};

}  // namespace Zel::H3M
