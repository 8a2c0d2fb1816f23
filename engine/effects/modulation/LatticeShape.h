#pragma once

#include <cstdint>

namespace Zel::H3M {

// The resonances of a throat or a cabinet, for a LatticeFilter.
struct LatticeShape {
    float gain;
    float reflections[20];
};

// How a lattice runs such a shape at any sample rate: it processes every third sample at 44.1 and 48 kHz,
// every sixth at twice the rate, and so on.
struct LatticeSpacing {
    int32_t samples = 3;
    bool isFor48kHz = false;

    explicit LatticeSpacing(float sampleRate) {
        for (; sampleRate > 64000.0f; sampleRate *= 0.5f) samples *= 2;
        isFor48kHz = sampleRate > 46000.0f;
    }
};

}  // namespace Zel::H3M
