#pragma once

namespace Zel::H3M {

// One step of a two-pole filter. d is the damping, 2 without resonance and 0 on the edge of self-oscillation;
// k follows the cutoff. Sample is a float or a SIMD vector.
template <class Sample = float>
struct TwoPole {
    Sample low{};
    Sample band{};

    template <class Coefficient>
    Sample process(Sample in, Coefficient k, Coefficient d) {  // returns the high-pass
        const Sample high = in - low - d * band;
        band += k * high;
        low += k * band;
        return high;
    }
    void clear() { low = band = Sample{}; }
};

}  // namespace Zel::H3M
