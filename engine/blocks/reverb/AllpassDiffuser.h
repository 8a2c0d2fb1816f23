#pragma once

#include "engine/blocks/maths/CubicShares.h"
#include "engine/blocks/reverb/AllpassStages.h"

namespace Zel::H3M {

// Diffuses a signal with a chain of allpasses; four of them make a reverb tail. Its delays and coefficients
// can glide, so that a room grows while it sounds.
class AllpassDiffuser : public AllpassStages {
public:
    using Values = std::array<float, stageCount>;  // one for each stage

    // At once, or within so many frames, and a few milliseconds more in which it comes to rest. A glide
    // starts anew with each call.
    void setDelays(const Values& samples, int32_t glide = 0);
    void setCoefficients(const Values& values, int32_t glide = 0);
    void settle() { startGlide(0); }  // ends a glide

    float process(float x) { return processLines<1>(this, {x})[0]; }
    void processRun(float* samples, int32_t frames) {  // in place
        int32_t i = 0;
        for (; i < frames && glideFramesLeft > 0; ++i) samples[i] = process(samples[i]);
        runStageByStage(samples + i, frames - i, reads);
    }

    template <size_t lineCount>
    static std::array<float, lineCount> processLines(AllpassDiffuser* lines,
                                                     const std::array<float, lineCount>& x) {
        if (advanceGlides<lineCount>(lines))
            return run(lines, x, [&](size_t k, int stage) {
                return lines[k].readBetween(stage, lines[k].delays[stage]);
            });
        const auto readAtRest = [lines](size_t k, int stage) {
            return lines[k].read(stage, lines[k].reads[stage]);
        };
        if constexpr (lineCount < 4) {
            return run(lines, x, readAtRest);
        } else {
            std::array<float, lineCount> out = x;
            runFour(lines, out.data(), [&](int stage) {
                return Float4{readAtRest(0, stage), readAtRest(1, stage), readAtRest(2, stage),
                              readAtRest(3, stage)};
            });
            for (size_t k = 4; k < lineCount; ++k) out[k] = processLines<1>(lines + k, {x[k]})[0];
            return out;
        }
    }

    bool isGliding() const { return glideFramesLeft > 0; }

protected:
    template <size_t lineCount, class Line>
    static bool advanceGlides(Line* lines) {  // returns whether any line glides
        bool glides = false;
        for (size_t k = 0; k < lineCount; ++k) {
            if (lines[k].glideFramesLeft == 0) continue;
            lines[k].advanceGlide();
            glides = true;
        }
        return glides;
    }
    float readBetween(int stage, float delay) const {
        const auto whole = int32_t(std::max(delay, 2.0f));  // the sample before it is written already
        return sumOfLanes(cubicShares(delay - float(whole)) * readAround(stage, whole));
    }

    Values delays{1, 1, 1, 1, 1, 1};                 // samples
    int32_t reads[stageCount] = {1, 1, 1, 1, 1, 1};  // the same in whole samples, as they are at rest

private:
    friend class FourDiffusers;

    void startGlide(int32_t frames);
    void advanceGlide();

    Values delayTargets = delays;
    Values evenDelays = delays, delaySteps{};  // the delays ease in and out of this even movement
    Values coefficientTargets{}, coefficientSteps{};
    int32_t glideFramesLeft = 0;
};

}  // namespace Zel::H3M
