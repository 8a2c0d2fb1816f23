/*
 * Computes one sample of an oscillator wave from its phase, 0 to 1. Where a wave jumps, the kernel
 * hands the state a new level and the time since the jump in samples; where it is smooth, it sets
 * the value directly. Each kernel ends by reading the state, so it must be called once for each
 * sample. The functions at the end shape a finished sample by flattening its top.
 */
#include "engine/blocks/oscillators/WaveKernels.h"

#include <cmath>

#include "engine/blocks/maths/Tables.h"

namespace Zel::H3M {

namespace {

// At this width or below, wavePulse() makes no steps.
constexpr float narrowestPulse = 0.001f;

float fractionOf(float x) {
    return x - float(int32_t(x));
}  // x from 0

// Stores the phase and returns whether a new cycle has begun.
bool beginsCycle(WaveKernelState& state, float phase) {
    // A falling phase marks a new cycle. One that stands still does not.
    const bool begins = phase < state.previousPhase;
    state.previousPhase = phase;
    return begins;
}

float sineAtPhase(float phase) {
    // Takes the entry below without interpolation: phase 0.25 reads entry 2500. The phase must not
    // be negative.
    return polySineTable[size_t(10000.0f * phase)];
}

}  // namespace

float waveSaw(WaveKernelState& state, float phase, float increment, const WaveSettings&) {
    if (beginsCycle(state, phase)) {
        // With phase 0.02 and increment 0.05 the jump was 0.4 samples ago.
        state.stepToTracked(-1.0f, phase / increment);
    } else {
        state.setNaive(2.0f * phase - 1.0f);
    }
    return state.read();
}

// The saw's two halves shrink towards the ends of the cycle, with silence between them.
float waveSawMorph(WaveKernelState& state, float phase, float increment, const WaveSettings& settings) {
    if (beginsCycle(state, phase)) {
        state.stepToTracked(-1.0f, phase / increment);
    } else if (phase < 0.5f) {
        // Morph 1 gives the plain saw. With morph 2, phase 0.1 gives x = 0.2 and a value of -0.6;
        // x reaches 0.5 at phase 0.25, where the value is 0, so silence begins without a jump.
        const float x = settings.morph * phase;
        state.setNaive(x < 0.5f ? 2.0f * x - 1.0f : 0.0f);
    } else {
        // Mirrors the first half: with morph 2 the sound returns at phase 0.75, again from 0.
        const float x = 1.0f - settings.morph * (1.0f - phase);
        state.setNaive(x >= 0.5f ? 2.0f * x - 1.0f : 0.0f);
    }
    return state.read();
}

float wavePulse(WaveKernelState& state, float phase, float increment, const WaveSettings& settings) {
    const float width = settings.pulseWidth;
    // Comes before the width test, so that the stored phase stays current while no pulse is drawn.
    const bool begins = beginsCycle(state, phase);
    if (width > narrowestPulse) {
        if (begins) {
            state.stepToTracked(-1.0f, phase / increment);
        } else if (phase > width && state.level < 1.0f) {
            state.stepToTracked(1.0f, (phase - width) / increment);
        }
    }
    return state.read();
}

// The pulse adds -1 up to its width and +1 after it, so the sum spans -2 to 2 and is halved at the
// end. With width 0.5, phase 0.6 gives a saw of 0.2, a sum of 1.2 and a result of 0.6.
float waveSawPlusPulse(WaveKernelState& state, float phase, float increment, const WaveSettings& settings) {
    const float pulsePhase = fractionOf(phase);
    const float saw = 2.0f * phase - 1.0f;
    if (beginsCycle(state, phase)) {
        state.pulseState = -1;
        state.stepToTracked(-2.0f, phase / increment);
    } else if (pulsePhase < state.pulsePhase) {
        state.pulseState = -1;
        state.stepToTracked(saw - 1.0f, pulsePhase / increment);
    } else if (pulsePhase <= settings.pulseWidth) {
        state.pulseState = -1;
        state.setNaive(saw - 1.0f);
    } else if (state.pulseState < 1) {
        state.pulseState = 1;
        state.stepToTracked(saw + 1.0f, (pulsePhase - settings.pulseWidth) / increment);
    } else {
        state.setNaive(saw + 1.0f);
    }
    state.pulsePhase = pulsePhase;
    return 0.5f * state.read();
}

// The saw sounds while the pulse is high.
float waveSawTimesPulse(WaveKernelState& state, float phase, float increment, const WaveSettings& settings) {
    // The pulse runs pulseRatio times as fast but restarts with the saw. At ratio 3, phase 0.4
    // gives 1.2 and so 0.2. Times since its edges must therefore be divided by its own increment.
    const float pulsePhase = fractionOf(state.pulseRatio * phase);
    const float pulseIncrement = state.pulseRatio * increment;
    if (beginsCycle(state, phase)) {
        state.pulseState = 0;
        state.stepToTracked(0.0f, phase / increment);
    } else if (pulsePhase < state.pulsePhase) {
        state.pulseState = 0;
        state.stepToTracked(0.0f, pulsePhase / pulseIncrement);
    } else if (pulsePhase <= settings.pulseWidth) {
        state.pulseState = 0;
        state.setNaive(0.0f);
    } else if (state.pulseState < 1) {
        // Marks the rise as done, so that later samples follow the saw instead of stepping again.
        state.pulseState = 1;
        state.stepToTracked(2.0f * phase - 1.0f, (pulsePhase - settings.pulseWidth) / pulseIncrement);
    } else {
        state.setNaive(2.0f * phase - 1.0f);
    }
    state.pulsePhase = pulsePhase;
    return state.read();
}

float waveTriangle(WaveKernelState& state, float phase, float, const WaveSettings&) {
    state.previousPhase = phase;
    // Rises from -1 to 1 at phase 0.5 and falls back. It has no jumps, so the increment is not
    // needed.
    state.setNaive(phase < 0.5f ? 4.0f * phase - 1.0f : 1.0f - 4.0f * (phase - 0.5f));
    return state.read();
}

// Narrow peaks at the start and in the middle of the cycle, with silence between them.
float waveTriangleMorph(WaveKernelState& state, float phase, float, const WaveSettings& settings) {
    state.previousPhase = phase;
    const float slope = 4.0f * settings.morph;
    const bool high = phase >= 0.25f && phase < 0.75f;
    // The lower peak lies across the cycle's end, so its distance is measured from the nearer end.
    // With morph 2 the slope is 8: phases 0.45 and 0.95 are both 0.05 from a peak and give 0.6 and
    // -0.6.
    const float distance = high ? std::abs(phase - 0.5f) : std::min(phase, 1.0f - phase);  // from the peak
    const float height = std::max(1.0f - slope * distance, 0.0f);
    state.setNaive(high ? height : -height);
    return state.read();
}

float waveSquare(WaveKernelState& state, float phase, float increment, const WaveSettings&) {
    // Must be read before the new phase replaces it.
    const bool wasHigh = state.previousPhase >= 0.5f;
    state.previousPhase = phase;
    if (phase < 0.5f && wasHigh) {
        state.stepTo(-1.0f, phase / increment);
    } else if (phase >= 0.5f && !wasHigh) {
        state.stepTo(1.0f, (phase - 0.5f) / increment);
    }
    return state.read();
}

// -1, 0, +1, 0: the narrower the parts with sound, the longer the silence after them.
float waveSquareMorph(WaveKernelState& state, float phase, float increment, const WaveSettings& settings) {
    state.previousPhase = phase;
    // With width 0.2 the level is -1 up to phase 0.2, 0 up to 0.5, 1 up to 0.7 and then 0. At 0.5
    // the silent parts vanish. The level tests keep each step from being repeated.
    const float width = settings.squareWidth;
    if (phase < width) {
        if (state.level > -1.0f) state.stepTo(-1.0f, phase / increment);
    } else if (phase < 0.5f) {
        if (state.level < 0.0f) state.stepTo(0.0f, (phase - width) / increment);
    } else if (phase < 0.5f + width) {
        if (state.level < 1.0f) state.stepTo(1.0f, (phase - 0.5f) / increment);
    } else if (phase > 0.5f + width) {
        if (state.level > 0.0f) state.stepTo(0.0f, (phase - 0.5f - width) / increment);
    }
    return state.read();
}

float waveSine(WaveKernelState& state, float phase, float, const WaveSettings&) {
    state.previousPhase = phase;
    state.setNaive(sineAtPhase(phase));
    return state.read();
}

float waveSineMorph(WaveKernelState& state, float phase, float, const WaveSettings& settings) {
    state.previousPhase = phase;
    const float sine = sineAtPhase(phase);
    // The curve works on the distance from the peak, alike for both halves, and copysign restores
    // the sign. A curve that returned its input would leave the sine as it was.
    state.setNaive(std::copysign(1.0f - settings.sine.at(1.0f - std::abs(sine)), sine));
    return state.read();
}

// Drive 0 changes nothing: ceiling and both gains are 1. Drive 0.5 gives a ceiling of 0.025 and
// gains of about 1.95. The drive must stay below 2 / 1.95, where the gains would divide by 0.
void TopSaturation::set(float drive, float knee) {
    ceiling = 1.0f - 1.95f * drive;
    gain = 2.0f / (1.0f + ceiling);
    centre = 0.975f * drive;
    softGain = 2.0f / (2.0f - 1.95f * drive);
    // The lower limit prevents a division by 0 when drive or knee is 0.
    kneeWidth = std::max(knee * drive, 1e-6f);
    // The parabola joins the straight line at 1 - kneeWidth with slope 1 and reaches 1 at 1 +
    // kneeWidth with slope 0, so neither end has a corner.
    a = -0.25f / kneeWidth;
    b = (1.0f / kneeWidth + 1.0f) * 0.5f;
    c = (2.0f - kneeWidth - 1.0f / kneeWidth) * 0.25f;
}

float clipTop(float x, const TopSaturation& top) {
    // The shift and gain bring the clipped range back to -1 to 1: both -1 and the ceiling land on
    // the ends.
    return (std::min(x, top.ceiling) + (1.0f - top.ceiling) * 0.5f) * top.gain;
}

float softKneeTop(float x, const TopSaturation& top) {
    // Works on a height of 0 to 1, so that the gain is applied from the bottom of the wave. The
    // last line maps height 0 to -1 and the flat top, 1 / softGain, to 1.
    float height = (x + 1.0f) * 0.5f;
    const float driven = height * top.softGain;
    if (driven > 1.0f + top.kneeWidth) {
        height = 1.0f / top.softGain;
    } else if (driven > 1.0f - top.kneeWidth) {
        height = ((top.a * driven + top.b) * driven + top.c) / top.softGain;
    }
    return ((height - 0.5f) * 2.0f + top.centre) * top.softGain;
}

}  // namespace Zel::H3M
