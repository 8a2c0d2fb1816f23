#pragma once

#include "engine/blocks/delay/GlidingTaps.h"
#include "engine/blocks/maths/Float4.h"
#include "engine/blocks/smoothing/BlockSmoother.h"

namespace Zel::H3M {

// Springs that sound runs along and comes back on, two for each side. Highs travel more slowly than lows, so
// a click becomes a chirp that smears more with each pass.
class SpringTank {
public:
    void prepare(float newSampleRate);  // message thread; silence
    void settle();                      // finishes ramps and glides

    // Audio.
    // size: 0 to 1; tension: 0 to 1; highs last highRatio times as long as the rest.
    void set(float seconds, float highRatio, float size, float tension);
    void process(float* left, float* right, int32_t frames, float smoothingSpeed);  // replaces the signal

    float getHighestFrequency() const { return 0.5f * sampleRate / float(stretch); }  // Hz, that chirps

private:
    static constexpr int32_t springCount = 4;
    static constexpr int32_t stageCount = 60;
    static constexpr int32_t groupSize = 4;  // stages that a frame passes without leaving its register
    static constexpr int32_t groupCount = stageCount / groupSize;
    static_assert(stageCount % groupSize == 0);
    static constexpr int32_t shortestStretch = 4, longestStretch = 28;  // samples
    static constexpr int32_t pickupDelay = 4;    // samples from the last stage to the output
    static constexpr int32_t longestPiece = 64;  // frames that are worked on at once

    struct Spring {
        DelayRing ring;
        BlockSmoother gain, highGain;  // of each way
    };

    // A Float4 holds one frame, with a spring in each SIMD lane.
    void processPiece(float* left, float* right, int32_t frames);
    void reflect(const float* left, const float* right, Float4* sound, int32_t frames);
    void disperse(Float4* sound, int32_t frames);
    template <class Floats>
    void passGroup(Float4* sound, int32_t place, float coefficient);

    float sampleRate = 44100.0f;
    Spring springs[springCount];
    GlidingTaps<springCount> ways;
    float split = 0.0f;  // coefficient of the filters
    Float4 dull{};       // their state

    // Each stage is an allpass over `stretch` samples: so many first-order allpasses that take turns, once in
    // each round. A row holds one stage of every group, the last group first, with a state for each turn.
    Float4 states[groupSize][groupCount * longestStretch] = {};
    int32_t stretch = shortestStretch;
    int32_t turn = 0;                       // of the next frame
    Float4 beforePickup[pickupDelay] = {};  // oldest first
    BlockSmoother bend;                     // coefficient of the stages
};

}  // namespace Zel::H3M
