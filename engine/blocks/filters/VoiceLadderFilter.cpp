/*
 * Holds the table of modes and computes what process needs to solve the feedback loop within the
 * same sample.
 */
#include "engine/blocks/filters/VoiceLadderFilter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Zel::H3M {

namespace {
// At 1.5 the curve u - bend u^3 reaches 1 with a slope of 0.
constexpr float bend = 4.0f / 27.0f;  // flattens the curve where it meets the limit of 1.5
}

// The mixes expand products of low-passes L and high-passes 1 - L: HP24 is (1 - L)^4, BP12 is 2 L
// (1 - L).
constinit const VoiceLadderTuning::Settings VoiceLadderTuning::modes[] = {
    {0.7f, {0, 0, 0, 0, 1}, 1.6f, 0.7f, 1.5f, 4.1f, bend},         // LP24
    {0.7f, {0, 0, 0, 1, 0}, 1.3142857f, 0.65f, 1.5f, 4.1f, bend},  // LP18
    {0.7f, {0, 0, 1, 0, 0}, 1.0857143f, 0.6f, 1.5f, 4.0f, bend},   // LP12
    {0.7f, {0, 1, 0, 0, 0}, 0.9142857f, 0.5f, 1.5f, 3.7f, 0},      // LP6
    {0.3f, {1, -4, 6, -4, 1}, 2.1333334f, 0, 3, 3.5f, 0},          // HP24
    {0.3f, {1, -2, 1, 0, 0}, 2.1333334f, 0, 3, 3.5f, 0},           // HP12
    {0.5f, {0, 0, 4, -8, 4}, 1.2f, 0, 3, 3.5f, 0},                 // BP24
    {0.5f, {0, 2, -2, 0, 0}, 1.2f, 0, 3, 3.5f, 0},                 // BP12
};

void VoiceLadderTuning::setCutoff(float cyclesPerSample, float newResonance) {
    const float t = std::tan(std::numbers::pi_v<float> * std::min(cyclesPerSample, 0.49f));
    const float g = t / (1.0f + t), d = 1.0f / (1.0f + t);
    coefficient = g;
    // The first state passes through three more stages, hence g cubed; the last reaches the output
    // directly.
    feedback[0] = d * g * g * g;
    feedback[1] = d * g * g;
    feedback[2] = d * g;
    feedback[3] = d;
    resonance = newResonance * settings->resonance;
    outputGain = settings->outputGain * (1.0f + resonance * settings->compensation);
    // The input itself comes back through all four stages, as g^4 times the resonance.
    normalisation = 1.0f / (1.0f + resonance * g * g * g * g);
}

}  // namespace Zel::H3M
