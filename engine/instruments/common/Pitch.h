#pragma once

#include <array>
#include <cmath>
#include <cstdint>

#include "engine/blocks/maths/ConstantMaths.h"

namespace Zel::H3M {

inline float ratioOfSemitones(float semitones) {
    return std::exp2(semitones / 12.0f);
}
inline float hzOfKey(float key) {
    return 440.0f * ratioOfSemitones(key - 69.0f);
}

// Turns an LFO into a frequency ratio, by a table that is computed while compiling.
class LfoPitchTable {
public:
    constexpr explicit LfoPitchTable(double octaves) {  // at full swing, either way
        for (size_t i = 0; i < ratios.size(); ++i)
            ratios[i] = float(ConstantMaths::powerOf2(octaves * (double(i) / centre - 1.0)));
    }
    float ratioAt(float lfo) const {  // -1 to 1
        const float position = (lfo + 1.0f) * centre;
        const auto i = int32_t(position);
        return ratios[size_t(i)] + (position - float(i)) * (ratios[size_t(i) + 1] - ratios[size_t(i)]);
    }

private:
    static constexpr float centre = 488.0f;
    std::array<float, 1024> ratios{};
};

}  // namespace Zel::H3M
