#pragma once

namespace Zel::H3M {

// Gains for a mix knob from 0 to 1: dry stays up while the wet sound comes in, and both are at 0.75 in the
// middle.
constexpr float dryGain(float mix) {
    return 1.0f - mix * mix;
}
constexpr float wetGain(float mix) {
    return (2.0f - mix) * mix;
}

}  // namespace Zel::H3M
