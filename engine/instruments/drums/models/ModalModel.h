#pragma once

#include "engine/blocks/maths/Float4.h"
#include "engine/blocks/shapers/QuadraticShaper.h"
#include "engine/instruments/drums/models/DrumShapes.h"

namespace Zel::H3M {

struct ModalParams {
    struct Modulator {
        float amount;
        float ratio;  // to the fundamental
        float shape;  // 0 a sine; 1 its cube for the first modulator, noise for the second
        float decay;
        bool pitchTrack;  // it follows the fall of the pitch
    };

    float level;
    float frequency;             // Hz
    float attackTime, fadeTime;  // seconds
    DrumSpike spike;
    float harmLevel, harmDecay;
    float harmHigh;   // the level of each partial over that of the one below
    float harmWidth;  // detunes the right channel's partials
    int32_t spectrum;
    float harmonizeSpeed;  // at which the partials move to harmonic ratios
    float pitchAmount, pitchDecay;
    Modulator fm1, fm2;
    bool fm2ToFm1;
    float distAmount, distDecay;
};

// A tuned membrane: six waveshaped partials with a falling pitch and two frequency modulators. It moves to
// cheaper kernels as these die away. Audio.
class ModalModel {
public:
    static float estimateCost(const ModalParams& params);

    void setup(float period, const ModalParams& params, float pitchRatio);
    void render(float* left, float* right, int32_t frames);  // overwrites
    void updateKernel();                                     // after each block

private:
    enum class Partials { Fundamental, Mono, Stereo };
    enum Kernel { StereoFm, MonoFm, MonoFmClean, FundamentalFm, MonoPlain, FundamentalPlain, StereoPlain };

    // Four partials in SIMD lanes. The groups are: left 0 to 3; left 4 and 5, right 4 and 5; none, right 1
    // to 3. Both channels share partial 0.
    struct Group {
        Float4 phases, levels, decays;
        Float4 startRatios, harmonicRatios;
    };

    static Kernel chooseKernel(const ModalParams& params);
    void setupPartials();
    template <Partials partials, bool hasModulators, bool hasShaper>
    void renderKernel(float* left, float* right, int32_t frames);
    float nextModulation();
    float nextGain();

    ModalParams params;  // its spike and distortion decay
    Kernel kernel;
    float period;
    Group groups[3];
    QuadraticShaper shaper;
    float targetFrequency, currentFrequency;  // cycles per sample
    float ratioMorph;                         // 0 the start ratios, 1 the harmonic ones
    float fm1Phase, fm2Phase, fm1Level, fm2Level;
    float noiseValue, noiseCoefficient;
    float elapsed;  // seconds, until the attack is over
    DrumFadeIn fade;
};

}  // namespace Zel::H3M
