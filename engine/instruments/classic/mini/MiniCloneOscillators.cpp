/*
 * Sets up what the inline next() mixes: starting phases, the weights of the basic waves for each
 * lane, and pitch ratios that wander slowly. update recomputes weights and drift together, while
 * the width offsets drawn in start stay for the whole note.
 */
#include "engine/instruments/classic/mini/MiniCloneOscillators.h"

#include <cmath>

#include "engine/blocks/maths/Noise4.h"

namespace Zel::H3M {

using Mini::Shape;

// The oscillators start nearly in phase with each other.
void MiniCloneOscillators::start(float analog) {
    const Float4 apart = (0.05f + analog) * 0.19f * whiteNoiseUnipolar4();
    // The spacing is below 0.2 cycles even at analog 1, and the common part below 0.8, so one wrap
    // is enough.
    phase = wrapped(apart + 0.8f * whiteNoiseUnipolar());
    widthOffsets = whiteNoise4() * analog * 0.05f;
}

void MiniCloneOscillators::update(const Mini::Settings& settings) {
    for (int32_t lane = 0; lane < Mini::oscillatorCount; ++lane) selectWaveform(lane, settings.shapes[lane]);
    // Lets next() skip a wave that no lane uses.
    hasPulse = sumOfLanes(pulseWeights) > 0.0f;
    hasTriangle = sumOfLanes(triangleWeights) > 0.0f;
    drift(1.0f / settings.sampleRate, settings.analog);
}

void MiniCloneOscillators::selectWaveform(int32_t lane, Shape shape) {
    constexpr float pulseWidths[] = {0.485f, 0.285f, 0.165f};
    const bool isPulse = shape >= Shape::Square;
    // HalfSaw is about three quarters fat triangle and one quarter ramp; the ramp gets 1 - fat, so
    // the two weights add up to 1 whatever the offset.
    const float fat =
        shape == Shape::HalfSaw ? 0.75f + widthOffsets[lane] : float(shape == Shape::FatTriangle);
    if (isPulse) widths[lane] = pulseWidths[int32_t(shape) - int32_t(Shape::Square)] + widthOffsets[lane];
    pulseWeights[lane] = float(isPulse);
    bulgeWeights[lane] = fat;
    triangleWeights[lane] = shape == Shape::Triangle ? 1.0f : fat;
    rampWeights[lane] = shape == Shape::Saw                               ? -1.0f
                        : shape == Shape::Ramp || shape == Shape::HalfSaw ? 1.0f - fat
                                                                          : 0.0f;

    // The saw runs a quarter of a cycle ahead of the other shapes.
    const float offset = shape == Shape::Saw ? 0.25f : 0.0f;
    if (offset == phaseOffsets[lane]) return;
    // Only the difference to the offset already applied is added, so repeated updates don't shift
    // the phase again. From Ramp to Saw, 0.9 becomes 1.15 and wraps to 0.15; going back gives
    // -0.1, which floor brings to 0.9.
    const float moved = phase[lane] + offset - phaseOffsets[lane];
    phase[lane] = moved - std::floor(moved);
    phaseOffsets[lane] = offset;
}

// A damped random walk between two walls.
void MiniCloneOscillators::drift(float inverseRate, float analog) {
    driftVelocities += 10000.0f * inverseRate * whiteNoise4();
    driftVelocities -= 2.0f * inverseRate * driftVelocities;
    // The walls reflect: -0.01 becomes 0.01, and 1.02 becomes 0.98.
    const Float4 moved = magnitude(driftPositions + driftVelocities * inverseRate);
    const Float4 p = driftPositions = moved > 1.0f ? 2.0f - moved : moved;
    // An S-curve maps the position to -1 to 1. The middle, 0.5, gives a ratio of 1, and position 1
    // at full analog gives 1.0056, nearly 10 cents sharp.
    driftRatios = ((3.0f - 2.0f * p) * p * p * 2.0f - 1.0f) * 0.0056f * analog + 1.0f;
}

}  // namespace Zel::H3M
