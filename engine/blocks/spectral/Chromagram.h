#pragma once

#include <array>
#include <cstdint>

namespace Zel::H3M {

// How strongly each pitch class, whatever its octave, sounds in a spectrum; and the
// triad that they make. Class 0 is C.
class Chromagram {
public:
    // Magnitudes by bin, the first at 0 Hz.
    void accumulate(const float* spectrum, int32_t firstBin, int32_t lastBin, float binWidthHz);
    float normalise();  // to a largest value of 1; returns what it was
    float getBin(int32_t pitchClass) const { return profile[pitchClass]; }

    struct Triad {
        int32_t root;
        bool minor;
    };
    Triad estimateTriad() const;

private:
    std::array<float, 12> profile{};
};

}  // namespace Zel::H3M
