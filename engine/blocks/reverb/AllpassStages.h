#pragma once

#include <array>
#include <bit>
#include <cstdint>

#include "engine/core/H3AudioBuffer.h"

namespace Zel::H3M {

// Six allpass stages in series: they turn a sample into a cloud of echoes without colouring it. Each writes
// into a buffer; how far behind it reads is up to the class of the line.
class AllpassStages {
public:
    static constexpr int stageCount = 6;

    // Message thread.
    void setLongestDelay(int stage, int32_t samples) {
        const auto size = int32_t(std::bit_ceil(uint32_t(samples + 1)));
        buffers[stage].setSize(size, 0, true);
        masks[stage] = uint32_t(size - 1);
        longestDelays[stage] = samples;
    }
    void clear() {
        for (int stage = 0; stage < stageCount; ++stage) setLongestDelay(stage, longestDelays[stage]);
    }

    void setCoefficient(int stage, float coefficient) { coefficients[stage] = coefficient; }
    float getTap() const { return tap; }  // output of the third stage

protected:
    int32_t getLongestDelay(int stage) const { return longestDelays[stage]; }

    float read(int stage, int32_t delay) const {
        return buffers[stage].get()[(position + uint32_t(delay)) & masks[stage]];
    }

    // Runs one sample through each of several lines, stage by stage across the lines, so that their
    // dependency chains overlap. delayed(line, stage) returns what a stage reads.
    template <size_t lineCount, class Line, class Delayed>
    static std::array<float, lineCount> run(Line* lines, std::array<float, lineCount> x,
                                            const Delayed& delayed) {
        for (float& sample : x) sample += 1e-18f;  // keeps denormals out
        for (int stage = 0; stage < stageCount; ++stage) {
            std::array<float, lineCount> read;
            for (size_t k = 0; k < lineCount; ++k) read[k] = delayed(k, stage);
            for (size_t k = 0; k < lineCount; ++k) {
                AllpassStages& line = lines[k];
                const float coefficient = line.coefficients[stage];
                const float out = read[k] - coefficient * x[k];
                line.buffers[stage].get()[line.position & line.masks[stage]] = coefficient * out + x[k];
                x[k] = out;
                if (stage == 2) line.tap = out;
            }
        }
        for (size_t k = 0; k < lineCount; ++k) --static_cast<AllpassStages&>(lines[k]).position;
        return x;
    }

private:
    float coefficients[stageCount] = {};
    float tap = 0.0f;
    uint32_t position = 0;  // counts down; all stages write there
    uint32_t masks[stageCount] = {};
    int32_t longestDelays[stageCount] = {};
    H3AudioBuffer buffers[stageCount];
};

}  // namespace Zel::H3M
