#pragma once

namespace Zel::H3M {

// Gains for a mix knob from 0 to 1: dry stays up while the wet sound fades in, and both are at 0.75 in the
// middle.
constexpr float dryGain(float mix) {
    return 1.0f - mix * mix;
}
constexpr float wetGain(float mix) {
    return (2.0f - mix) * mix;
}

// Gains for a knob that goes from one sound to another, with both of them full in the middle.
constexpr float firstGain(float mix) {
    return mix <= 0.5f ? 1.0f : 4.0f * (1.0f - mix) * (1.0f - mix);
}
constexpr float secondGain(float mix) {
    return firstGain(1.0f - mix);
}

}  // namespace Zel::H3M
