#pragma once

#include "engine/core/Codes.h"
#include "engine/samples/Sample.h"

namespace Zel::H3M {

// Pitch over time as the maker's programs measured it: 8 bytes for every 256 frames, little-endian, and two
// more of them. Kept with the sample, but nothing plays from it yet.
class PitchAnalysis final : public Sample::Metadata {
public:
    PitchAnalysis(std::span<const uint8_t> bytes, int32_t frames) : Metadata(code("PitA")) {
        const size_t entries = bytes.size() / 8;
        if (entries == size_t(frames) / 256 + 2)
            data.assign(bytes.begin(), bytes.begin() + ptrdiff_t(entries * 8));
    }

    bool isValid() const { return !data.empty(); }
    std::span<const uint8_t> getData() const override { return data; }

private:
    std::vector<uint8_t> data;
};

}  // namespace Zel::H3M
