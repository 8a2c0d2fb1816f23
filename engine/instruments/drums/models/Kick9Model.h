#pragma once

#include "engine/blocks/drums/DrumFilter.h"
#include "engine/blocks/oscillators/Phases.h"
#include "engine/blocks/shapers/SoftKneeClipper.h"
#include "engine/instruments/drums/models/DrumSampleReader.h"
#include "engine/instruments/drums/models/DrumShapes.h"

namespace Zel::H3M {

struct Kick9Params {
    float level, bodyLevel;
    float frequency, startFrequency;  // Hz
    KickSweep sweep;
    float hiLevel, midLevel;
    float saturation, saturationKnee;  // of the triangle
    float noiseCutoff, noiseResonance, noiseLevel;
    float pulseLevel, pulseDecay;
    float noiseAttack;  // seconds
    float noiseDecay;
    float alpha, alphaDecay;  // 0 a sine, 1 the saturated triangle
    float startPhase;
    float postSaturation, postSaturationCompensation, postSaturationKnee, postSaturationBalance;
    bool nineMode;          // the body starts at once, with a pulse; else it follows a smooth rise
    bool eightOhEight;      // that rise is steeper
    float attackFromStart;  // 1 makes the attack a quarter cycle of the start frequency
};

// A kick drum that can glide to another note: a swept sine, morphed towards a saturated triangle, with a
// burst of filtered noise. Audio.
class Kick9Model {
public:
    void setup(float period, const DrumSample& noise, const Kick9Params& params, float pitchRatio);
    void wrapPhases() { sinePhase -= std::floor(sinePhase); }  // before each block
    float render();
    void setGlide(float coefficient, float pitchRatio);

private:
    float rise(float progress) const;
    float nextBody();
    float nextNoise();

    Kick9Params params;  // its alpha decays
    float period;
    PhaseAccumulator triangle;
    float sinePhase;
    SoftKneeClipper saturator, postSaturator;
    DrumFilter noiseFilter;
    const int16_t* noiseFrames;
    DrumSampleReader noiseReader;
    KickContour contour;

    float currentHz, bodyFrequency, glideTarget;  // Hz
    float glideCoefficient;
    float attackTime, elapsed;  // seconds
    float noiseEnvelope, hiEnvelope, pulse;
    float startGain;    // that the rise ends at
    float sineNorm;     // makes the first half cycle start at 1
    bool sineNegative;  // that half cycle is over
};

}  // namespace Zel::H3M
