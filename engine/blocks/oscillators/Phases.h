#pragma once

#include <cstdint>

namespace Zel::H3M {

// A sine and a cosine for frequency shifting. Its phase is exact however long it runs.
class QuadratureOscillator {
public:
    struct Outputs {
        float negatedCosine, sine;
    };

    void reset() { *this = {}; }
    void setIncrement(int32_t perSample) { increment = uint32_t(perSample); }  // 2^32 is a full turn

    Outputs next() {
        phase += increment;
        return {negatedCosineAt(phase), negatedCosineAt(phase + 0x40000000u)};
    }

private:
    static float negatedCosineAt(uint32_t phase) {
        const float s = float(int32_t(phase)) * 0x1p-31f;
        const float square = s * s;
        const float sine =  // of half the angle
            s * (1.5707948f + square * (-0.645921f + square * (0.07948767f - 0.004362476f * square)));
        return 2.0f * (sine * sine - 0.5f);
    }

    uint32_t phase = 0;
    uint32_t increment = 0;
};

}  // namespace Zel::H3M
