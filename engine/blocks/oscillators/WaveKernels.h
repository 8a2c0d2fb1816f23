#pragma once

#include "engine/blocks/oscillators/BlepRing.h"

namespace Zel::H3M {

// A curve from 0 to 1 that rises the more steeply near 0 the higher its steepness (above 1).
struct RationalCurve {
    void setSteepness(float steepness) {
        gain = 1.0f / steepness;
        slope = 2.0f * (1.0f - gain);
        offset = 1.0f / (1.0f - gain / (slope + gain));
    }
    float at(float x) const { return offset - offset * gain / (slope * x + gain); }

    float gain = 0.5f, slope = 1.0f, offset = 1.5f;  // steepness 2
};

// What the kernels below take from the oscillator's shape parameter.
struct WaveSettings {
    float morph = 1.0f;        // 1..101: how much of the cycle a morphing saw or triangle leaves silent
    float pulseWidth = 1.0f;   // 0..1, of a cycle; 0.001 or less makes no pulse
    float squareWidth = 0.5f;  // 0..0.5: of the -1 and the +1 part of a square
    RationalCurve sine;        // bends the sine towards a square
};

// The state of a waveform being generated: a continuous part is written as it is, a jump as a band-limited
// step.
struct WaveKernelState {
    BlepRing ring;
    float previousPhase = 1.0f;  // so that the first call begins a cycle
    float level = 0.0f;          // the output once everything written has been read
    float output = 0.0f;
    int32_t pulseState = 0;   // -1 low, 1 high
    float pulsePhase = 1.0f;  // within a cycle of the pulse
    float pulseRatio = 2.0f;  // cycles of the pulse in one of the wave

    void clear() { *this = WaveKernelState(); }

    // Steps fall 2.5 % short. This suits waves that go up and down alternately: they stay centred.
    void stepTo(float target, float offset) {
        ring.addStep(offset, target - level);
        level = target;
    }
    // Remembers how far the step went; the next change makes up the rest.
    void stepToTracked(float target, float offset) { level += ring.addStepSum(offset, target - level); }
    void setNaive(float value) {
        ring.addChange(value - level);
        level = value;
    }
    float read() { return output += ring.read(); }
};

// Each kernel renders one sample of a wave at a phase of 0..1 that moves by `increment` per sample, and
// returns the wave with eight samples of latency. A phase below the last one begins a new cycle, be it at its
// end or by a sync.
using WaveKernel = float (*)(WaveKernelState& state, float phase, float increment,
                             const WaveSettings& settings);

float waveSaw(WaveKernelState&, float phase, float increment, const WaveSettings&);
float waveSawMorph(WaveKernelState&, float phase, float increment, const WaveSettings&);
float wavePulse(WaveKernelState&, float phase, float increment, const WaveSettings&);
float waveSawPlusPulse(WaveKernelState&, float phase, float increment, const WaveSettings&);
float waveSawTimesPulse(WaveKernelState&, float phase, float increment,
                        const WaveSettings&);  // by pulseRatio
float waveTriangle(WaveKernelState&, float phase, float increment, const WaveSettings&);
float waveTriangleMorph(WaveKernelState&, float phase, float increment, const WaveSettings&);
float waveSquare(WaveKernelState&, float phase, float increment, const WaveSettings&);
float waveSquareMorph(WaveKernelState&, float phase, float increment, const WaveSettings&);
float waveSine(WaveKernelState&, float phase, float increment, const WaveSettings&);
float waveSineMorph(WaveKernelState&, float phase, float increment, const WaveSettings&);

// Phase shapers skew a wave towards the start or the end of its cycle.
using PhaseShaper = float (*)(float phase, const RationalCurve& skew);

inline float phaseIdentity(float phase, const RationalCurve&) {
    return phase;
}
inline float phaseSkewEarly(float phase, const RationalCurve& skew) {
    return skew.at(phase);
}
inline float phaseSkewLate(float phase, const RationalCurve& skew) {
    return 1.0f - skew.at(1.0f - phase);
}

// Clips the top of a wave at a ceiling, and rescales the rest back to -1..1.
struct TopSaturation {
    void set(float drive, float knee);  // 0..1 each

    float ceiling = 1.0f;                // of the hard clip
    float gain = 1.0f;                   // restores the height after it
    float softGain = 1.0f;               // the same for the soft one, whose wave runs from 0 to 1
    float kneeWidth = 0.0f;              // half of it
    float a = 0.0f, b = 0.0f, c = 0.0f;  // the knee: a x^2 + b x + c
    float centre = 0.0f;
};
using SaturationStage = float (*)(float x, const TopSaturation&);

inline float stageNone(float x, const TopSaturation&) {
    return x;
}
float clipTop(float x, const TopSaturation&);
float softKneeTop(float x, const TopSaturation&);

// Quantises to steps: `factor` of them between 0 and 1, scaled by 1 / divisor.
inline float quantise(float x, float factor, float divisor) {
    return float(int32_t(factor * x + 0.5f)) / divisor;
}

}  // namespace Zel::H3M
