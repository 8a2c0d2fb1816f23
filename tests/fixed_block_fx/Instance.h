#pragma once

#include <cstddef>
#include <initializer_list>
#include <span>
#include <string_view>
#include <vector>

#include "fixed_block_fx/EffectDescriptor.h"
#include "tests/support/Signals.h"

inline std::span<const EffectDescriptor* const> allEffects() {
    return {effectDescriptors, size_t(effectDescriptorCount)};
}

struct Setting {
    std::string_view name;
    int32_t value;
};

// One effect as a caller drives it, in memory that is as awkward as it may be: aligned to 8 bytes but not to
// 16, and full of NaN. Division d of its tempo lasts 1000 * d samples until a test says otherwise.
class Instance {
public:
    explicit Instance(const EffectDescriptor& descriptor, std::byte fill = std::byte{0xFF});
    // Starts at these settings, as after a reset.
    explicit Instance(std::string_view name, std::initializer_list<Setting> settings = {});
    Instance(const Instance&) = delete;
    ~Instance() { descriptor.destroy(state); }

    Instance& set(std::string_view name, int32_t value);
    void reset() { descriptor.reset(state); }
    void setDivisionLengths(float samples);

    // Pads the input to whole blocks, and moves the tempo's phases on. Fails the test if the effect
    // allocates.
    Stereo render(Stereo audio);

    // The gain of the left channel for a sine, once it has settled.
    double dbAt(double hz, float amplitude = 0.1f);

    const EffectDescriptor& descriptor;
    std::vector<std::byte> memory;
    EffectState* const state;
    SyncBlock* const tempo;
};

// Sets all three smoothing poles while it lives.
struct ScopedSmoothing {
    explicit ScopedSmoothing(float pole) { blockSmoothing = sampleSmoothing = driveSmoothing = pole; }
    ~ScopedSmoothing() { blockSmoothing = sampleSmoothing = driveSmoothing = 0.0f; }
};

inline bool operator==(const Stereo& a, const Stereo& b) {
    return a.left == b.left && a.right == b.right;
}

inline std::span<const float> lastOf(const std::vector<float>& samples, size_t count) {
    return std::span(samples).last(count);
}

// The index of the first sample that is not 0, or the size.
size_t onsetOf(std::span<const float> samples);

// The index of the largest magnitude from `first` on.
size_t peakIndexOf(std::span<const float> samples, size_t first = 0);

Stereo leftOnly(Stereo audio);
