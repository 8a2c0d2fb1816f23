#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>

#include "engine/blocks/maths/Float4.h"
#include "engine/blocks/maths/WideSimd.h"
#include "engine/core/H3AudioBuffer.h"

namespace Zel::H3M {

// Six allpass stages in series: they turn a sample into a cloud of echoes without colouring it. Each writes
// into a buffer; how far behind it reads is up to the class of the line.
class AllpassStages {
public:
    static constexpr int stageCount = 6;

    // Message thread.
    void setLongestDelay(int stage, int32_t samples) {
        const auto size = int32_t(std::bit_ceil(uint32_t(samples + 3)));  // room to interpolate
        buffers[stage].setSize(size, 0, true);
        masks[stage] = uint32_t(size - 1);
        longestDelays[stage] = samples;
    }
    void clear() {
        for (int stage = 0; stage < stageCount; ++stage) setLongestDelay(stage, longestDelays[stage]);
    }

    float getTap() const { return tap; }  // output of the third stage

protected:
    int32_t getLongestDelay(int stage) const { return longestDelays[stage]; }

    float read(int stage, int32_t delay) const {
        return buffers[stage].get()[(position + uint32_t(delay)) & masks[stage]];
    }

    // The four samples around a delay, which is that of the second one.
    Float4 readAround(int stage, int32_t delay) const {
        const uint32_t mask = masks[stage], first = (position + uint32_t(delay - 1)) & mask;
        const float* const cells = buffers[stage].get();
        if (first + 3 <= mask) [[likely]]
            return loadFloat4(cells + first);
        return Float4{cells[first], cells[(first + 1) & mask], cells[(first + 2) & mask],
                      cells[(first + 3) & mask]};
    }

    // Runs one sample through each of several lines, stage by stage across the lines, so that their
    // dependency chains overlap. delayed(line, stage) returns what a stage reads.
    template <size_t lineCount, class Line, class Delayed>
    static std::array<float, lineCount> run(Line* lines, std::array<float, lineCount> x,
                                            const Delayed& delayed) {
        for (float& sample : x) sample += denormalGuard;
        for (int stage = 0; stage < stageCount; ++stage) {
            std::array<float, lineCount> read;
            for (size_t k = 0; k < lineCount; ++k) read[k] = delayed(k, stage);
            for (size_t k = 0; k < lineCount; ++k) {
                AllpassStages& line = lines[k];
                const float coefficient = line.coefficients[stage];
                const float out = read[k] - coefficient * x[k];
                line.buffers[stage].get()[line.position & line.masks[stage]] = coefficient * out + x[k];
                x[k] = out;
                if (stage == tappedStage) line.tap = out;
            }
        }
        for (size_t k = 0; k < lineCount; ++k) --static_cast<AllpassStages&>(lines[k]).position;
        return x;
    }

    // As run, for four lines that have the same coefficients: one in each SIMD lane. delayed(stage) returns
    // what a stage of all four reads.
    template <class Line, class Delayed>
    static void runFour(Line* lines, float* x, const Delayed& delayed) {
        Float4 lanes = loadFloat4(x) + denormalGuard;
        for (int stage = 0; stage < stageCount; ++stage) {
            const float coefficient = lines[0].coefficients[stage];
            const Float4 out = delayed(stage) - coefficient * lanes;
            const Float4 written = coefficient * out + lanes;
            lanes = out;
            for (size_t k = 0; k < 4; ++k) {
                AllpassStages& line = lines[k];
                line.buffers[stage].get()[line.position & line.masks[stage]] = written[k];
                if (stage == tappedStage) line.tap = out[k];
            }
        }
        storeFloat4(x, lanes);
        for (size_t k = 0; k < 4; ++k) --static_cast<AllpassStages&>(lines[k]).position;
    }

    // Runs frames through one line in place, a stage at a time: the same result as run, but vectorised.
    void runStageByStage(float* samples, int32_t frames, const int32_t (&delays)[stageCount]) {
        if (frames <= 0) return;
        runWithWidestSimd([&](auto) {
            for (int32_t i = 0; i < frames; ++i) samples[i] += denormalGuard;
            for (int stage = 0; stage < stageCount; ++stage) {
                runStage(stage, delays[stage], samples, frames);
                if (stage == tappedStage) tap = samples[frames - 1];
            }
        });
        position -= uint32_t(frames);
    }

    float coefficients[stageCount] = {};

private:
    friend class FourDiffusers;

    static constexpr float denormalGuard = 1e-18f;
    static constexpr int tappedStage = 2;

    void runStage(int stage, int32_t delay, float* __restrict samples, int32_t frames) {
        const float coefficient = coefficients[stage];
        float* const buffer = buffers[stage].get();
        for (int32_t done = 0; done < frames;) {
            const auto to = int32_t((position - uint32_t(done)) & masks[stage]);
            const auto from = int32_t(uint32_t(to + delay) & masks[stage]);
            const int32_t count = std::min({frames - done, to + 1, from + 1});  // until one of them wraps
            for (int32_t i = 0; i < count; ++i) {
                const float x = samples[done + i], out = buffer[from - i] - coefficient * x;
                buffer[to - i] = coefficient * out + x;
                samples[done + i] = out;
            }
            done += count;
        }
    }

    float tap = 0.0f;
    uint32_t position = 0;  // counts down; all stages write there
    uint32_t masks[stageCount] = {};
    int32_t longestDelays[stageCount] = {};
    H3AudioBuffer buffers[stageCount];
};

}  // namespace Zel::H3M
