#pragma once

#include <span>

#include "engine/blocks/drums/DrumFilter.h"
#include "engine/core/Noise.h"
#include "engine/instruments/drums/models/DrumSampleReader.h"
#include "engine/instruments/drums/models/DrumShapes.h"

namespace Zel::H3M {

// Chops a sound into decaying grains: a counted burst of ever longer ones, as in a clap, or an endless
// stream.
class GrainEnvelope {
public:
    enum Mode : int32_t { Count, EnvRand, Env };  // EnvRand has another pattern in every hit

    struct Params {
        Mode grainMode;
        float grainSmooth;  // coefficient
        float grainDecay;   // 0 to 1: 1 ms to 3.3 s
        float grainSpeed;   // grains per second
        float grainSpeedVariation;
        float speedEnvDepth, speedEnvDecay;  // of a stream, which starts fast
        int32_t grainCount;                  // of a burst
        float grainDecayGrowth;              // over a burst
    };

    void setup(float period, const Params& params);
    float next();
    bool isInLastGrain() const { return lastGrain; }
    bool isFinished() const { return lastGrain && amplitude == 0.0f; }

private:
    void startGrain();
    float decayFactor() const { return std::exp(-0.3f * std::exp(8.0f - 8.0f * params.grainDecay) * period); }

    Params params;  // its decay grows
    float period;
    float amplitude, smoothed, factor;
    float speedFactor, rate, phase;
    int32_t grains;  // so far
    bool lastGrain;
    SimpleNoise noise;
};

struct NoiseGrainParams {
    enum BandpassMode : int32_t { ResonantLow, ResonantHigh, GentleHigh, Clap, TwoBandpasses, OneBandpass };

    float level;
    float width;
    BandpassMode bandpassMode;
    // Cutoffs are positions from 0 to 1.
    float bandMix, bandCentre, clapLowCutoff, bandWidth;
    float resonance, filterEnvDecay, filterEnvDepth;
    GrainEnvelope::Params grains;
    float density, densityEnvDepth, densityDecay;  // the place in the set of samples
    float tune;                                    // playback speed
    float antiBoost;                               // the gain that the limiter starts from
    DrumSpike spike;
    float fadeTime, startOffset;  // seconds
};

// The noise of snares, claps and cymbals: a blend of two samples from a set, in grains, filtered, and brought
// to a peak of 1 by a limiter that never releases. Audio.
class NoiseGrainModel {
public:
    void setup(const DrumSampleSet& set, float period,
               const NoiseGrainParams& params);              // the set outlives the hit
    void render(float* left, float* right, int32_t frames);  // overwrites
    bool isFinished() const { return grainEnvelope.isFinished(); }

private:
    static constexpr int32_t longestRun = 64;
    struct Frame {
        Float4 sound;  // left and right, in the first two lanes
        float grain;
        bool filterEnvelopeRunning;
    };

    void setupFilters(float sampleRate);
    void updateCoefficients();
    Float4 read();
    float readBlend(int32_t channel) const;
    void filter(std::span<Frame> run);
    Float4 amplify(Float4 sound, float grain);

    NoiseGrainParams params;  // its spike and the depth of its density decay
    const DrumSampleSet* set;
    DrumSampleReader reader;
    bool isMono, blends;
    GrainEnvelope grainEnvelope;
    DrumFilter filters[3];
    size_t filterCount;
    int32_t updateCounter;
    float limiterGain;
    DrumFadeIn fade;
};

}  // namespace Zel::H3M
