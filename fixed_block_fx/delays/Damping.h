#pragma once

namespace Zel::FixedBlock {

// The cutoff of a converted "Damping": 300 Hz to 20 kHz, and the top of the scale at the setting 100.
inline float dampingCutoff(float fraction) {
    return fraction == 1.0f ? 1.0f : fraction * 0.30185276f + 0.6911337f;
}

}  // namespace Zel::FixedBlock
