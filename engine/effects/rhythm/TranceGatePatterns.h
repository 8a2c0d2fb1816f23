#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <span>

#include "engine/parameters/SteppedTypes.h"

namespace Zel::H3M {

// The patterns of a TranceGate, which an editor changes while they play. As data, a pattern is its length and
// five bytes for each step; 75 is neutral and 150 the most.
class TranceGatePatterns {
public:
    static constexpr int32_t patternCount = 32;
    static constexpr int32_t stepCount = 32;  // a pattern has room for so many
    static const kxParameterTypeString names;

    struct Step {
        int32_t index;                            // in the pattern
        float gate, cutoff, damping, level, pan;  // 0 to 1
    };
    using Bytes = std::array<uint8_t, 1 + 5 * stepCount>;

    TranceGatePatterns() { restoreAll(); }

    // Message thread
    void restore(int32_t pattern);  // to the factory pattern
    void restoreAll();
    bool set(int32_t pattern, std::span<const uint8_t> bytes);  // rejects impossible lengths
    void markEdited(int32_t pattern) { edited[pattern] = true; }
    bool isEdited(int32_t pattern) const { return edited[pattern]; }
    const void* getBytes(int32_t pattern) const { return patterns[pattern].data(); }

    // Any thread
    int32_t getLength(int32_t pattern) const { return patterns[pattern][0].load(std::memory_order_relaxed); }
    Step getStep(int32_t pattern, int64_t number) const;  // the pattern repeats for ever, both ways

private:
    void write(int32_t pattern, std::span<const uint8_t> bytes);

    // Each byte is atomic by itself: a step that plays while an editor writes it may be half new.
    std::array<std::array<std::atomic<uint8_t>, sizeof(Bytes)>, patternCount> patterns{};
    bool edited[patternCount] = {};
};

}  // namespace Zel::H3M
