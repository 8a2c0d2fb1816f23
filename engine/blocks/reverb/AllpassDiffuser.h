#pragma once

#include <algorithm>

#include "engine/blocks/reverb/AllpassStages.h"

namespace Zel::H3M {

// Diffuses a signal with a chain of allpasses; four of them make a reverb tail.
class AllpassDiffuser : public AllpassStages {
public:
    void setDelay(int stage, float samples) {
        delays[stage] = std::clamp(int32_t(samples) + 1, 1, getLongestDelay(stage));
    }

    // The gain scales the input and all that the stages still hold.
    float process(float x, float gain = 1.0f) { return processLines<1>(this, {x}, gain)[0]; }
    void processRun(float* samples, int32_t frames) { runStageByStage(samples, frames, delays); }  // in place

    template <size_t lineCount>
    static std::array<float, lineCount> processLines(AllpassDiffuser* lines,
                                                     const std::array<float, lineCount>& x, float gain) {
        return processLines(lines, x, gain,
                            [&](size_t k, int stage, int32_t delay) { return lines[k].read(stage, delay); });
    }

protected:
    // read(line, stage, delay) returns a stage's delayed sample.
    template <size_t lineCount, class Read>
    static std::array<float, lineCount> processLines(AllpassDiffuser* lines, std::array<float, lineCount> x,
                                                     float gain, const Read& read) {
        if (gain != 1.0f) {  // rare, and each operation here adds to the feedback loop's dependency chain
            for (float& sample : x) sample *= gain;
        }
        return run(lines, x,
                   [&](size_t k, int stage) { return gain * read(k, stage, lines[k].delays[stage]); });
    }

private:
    friend class FourDiffusers;

    int32_t delays[stageCount] = {1, 1, 1, 1, 1, 1};  // samples
};

}  // namespace Zel::H3M
