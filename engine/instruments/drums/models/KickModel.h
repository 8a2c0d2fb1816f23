#pragma once

#include "engine/blocks/drums/NoiseBandPlayer.h"
#include "engine/blocks/drums/SineTriple.h"
#include "engine/blocks/shapers/QuadraticShaper.h"
#include "engine/instruments/drums/models/DrumShapes.h"

namespace Zel::H3M {

struct KickParams {
    float level;
    float frequency, startFrequency;  // Hz
    float click;                      // 1 starts the sine at its peak
    KickSweep sweep;
    KickContour contour;
    float rumble;
    float rumbleFadeIn;  // seconds
    bool distortionAlt;  // the asymmetric curve
    float distortion;
    float harm2Level, harm3Level;
    bool harmTrack;  // the harmonics follow the sweep
    float harmDecay;
    float startDecayTime;  // seconds over which the contour comes in
};

// A kick drum: a sine that sweeps down to its pitch, roughened by a band of noise and thickened by a
// waveshaper and two harmonics. Audio.
class KickModel {
public:
    void setup(float period, std::span<const int16_t> noiseBand, const KickParams& params, float pitchRatio);
    void wrapPhases() { oscillator.wrap(); }  // before each block
    float render();

private:
    KickParams params;  // its distortion and harmonics decay
    float period;
    SineTriple oscillator;
    NoiseBandPlayer rumbleNoise;
    QuadraticShaper shaper;
    DrumFadeIn rumbleFade;
    float currentHz, targetHz;
    float punch;                          // scales the rumble
    float punchFactor, distortionFactor;  // decays that begin near the end of the sweep
    float startRamp, startRampStep;
};

}  // namespace Zel::H3M
