#pragma once

#include "engine/blocks/delay/GlidingTaps.h"
#include "engine/blocks/reverb/AllpassDiffuser.h"
#include "engine/blocks/smoothing/BlockSmoother.h"

namespace Zel::H3M {

// The tail of a plate reverb. Two halves feed each other, each with a modulated allpass, a delay, a filter,
// another allpass and another delay; both outputs are sums of many taps.
class PlateTank {
public:
    // At full size: the time for one pass round the loop, in which the sound passes the decay gain four
    // times.
    static constexpr float secondsRound = 0.7254f;

    void prepare(float newSampleRate);  // message thread; silence
    void settle();                      // finishes ramps and glides

    // Audio.
    void setSize(float scale);                  // above 0, up to 1
    void setDecay(float gain, float highGain);  // highGain: of the highs, beside the other, twice per pass
    void setDiffusion(float x);                 // 0..1, of what comes in
    void setSway(float hertz, float milliseconds);
    void process(float* left, float* right, int32_t frames, float smoothingSpeed);  // replaces the signal

private:
    enum Place : size_t { Swaying, First, Inner, Last, placeCount };  // the delays of a half, in their order
    static constexpr size_t outputTaps = 7;                           // of each side

    // The tank works on pieces that are shorter than its delays, one step of its loop after the other.
    static constexpr int32_t longestPiece = 64;  // frames
    using Piece = float[longestPiece];

    struct Listener {
        size_t half;
        Place place;
        float samples;
        float sign;
    };
    static const Listener listeners[2][outputTaps];

    struct Half {
        DelayRing rings[placeCount];
        float dull = 0.0f;  // state of its filter
        float out = 0.0f;
    };

    void beginRun(int32_t frames, float smoothingSpeed);
    void processPiece(float* left, float* right, int32_t frames);
    void runSwaying(size_t half, float* samples, int32_t frames);
    void damp(Piece (&samples)[2], const float* gains, int32_t frames);
    void runInner(size_t half, float* samples, int32_t frames);
    void listen(size_t side, float* sum, int32_t frames) const;

    float sampleRate = 44100.0f;
    AllpassDiffuser input;
    Half halves[2];
    GlidingTaps<2 * placeCount> loopTaps;
    GlidingTaps<2 * outputTaps> listenerTaps;
    BlockSmoother decay, highDecay;
    BlockSmoother split;  // coefficient of the filters

    double phase = 0.0, phaseStep = 0.0;  // of the modulation; radians
    BlockSmoother sway;                   // samples
    BlockSmoother shifts[2];              // of each half, samples
};

}  // namespace Zel::H3M
