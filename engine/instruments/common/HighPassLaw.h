#pragma once

namespace Zel::H3M {

// The coefficient that the output high-passes of the polyphonic analogue models give their DcBlocker.
constexpr float outputHighPassCoefficient(float cyclesPerSample) {
    return ((1.448f * cyclesPerSample - 3.482f) * cyclesPerSample + 2.897f) * cyclesPerSample;
}

}  // namespace Zel::H3M
