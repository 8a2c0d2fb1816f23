#pragma once

#include "engine/blocks/delay/CrossfadedTaps.h"
#include "engine/blocks/maths/Float4.h"
#include "engine/blocks/smoothing/BlockSmoother.h"

namespace Zel::H3M {

// Springs that sound runs along and comes back on, two for each side. Highs travel more slowly than lows, so
// a click becomes a chirp that smears more on each way.
class SpringTank {
public:
    void prepare(float newSampleRate);  // message thread; silence
    void settle();                      // glides and crossfades arrive

    // Audio.
    // size: 0 to 1; tension: 0 to 1; highs last highRatio times as long as the rest.
    void set(float seconds, float highRatio, float size, float tension);
    void process(float* left, float* right, int32_t frames, float glideSpeed);  // replaces the signal

    float getHighestFrequency() const { return 0.5f * sampleRate / float(stretch); }  // Hz, that chirps

private:
    static constexpr int32_t springCount = 4;
    static constexpr int32_t stageCount = 60;
    static constexpr int32_t groupSize = 4;       // samples that go through a stage side by side
    static constexpr int32_t historyLength = 32;  // samples; a power of two

    struct Spring {
        DelayRing ring;
        BlockSmoother gain, highGain;  // of each way
        float dull = 0.0f;             // state of the filter
        Float4 in{}, out{};            // of the stages
    };

    void disperse();

    float sampleRate = 44100.0f;
    Spring springs[springCount];
    CrossfadedTaps<springCount> ways;
    float split = 0.0f;  // coefficient of the filters

    // Each stage is an allpass over `stretch` samples. Its past stands in a ring, whose first group is
    // repeated behind its end.
    alignas(16) float histories[stageCount][springCount][historyLength + groupSize] = {};
    int32_t position = 0;  // in the histories
    int32_t stretch = groupSize;
    int32_t filled = 0;  // samples of the group that is collected
    BlockSmoother bend;  // coefficient of the stages
};

}  // namespace Zel::H3M
