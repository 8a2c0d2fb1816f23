#pragma once

#include <array>
#include <cstdint>

#include "engine/core/H3AudioBuffer.h"

namespace Zel::H3M {

// Six allpass stages in series: they turn a sample into a cloud of echoes without colouring it. The stages
// write at one place of their buffers; how far behind it they read is up to the class of the line.
class AllpassStages {
public:
    static constexpr int stageCount = 6;

    void setBufferLength(int32_t samples) {  // message thread
        length = samples;
        writeIndex = 0;
        for (auto& buffer : buffers) buffer.setSize(length, 1, true);
    }
    void clear() { setBufferLength(length); }
    int32_t getLongestDelay() const { return length - 1; }

    void setCoefficient(int stage, float coefficient) { coefficients[stage] = coefficient; }
    float getTap() const { return tap; }  // output of the third stage

protected:
    float read(int stage, int32_t delay) const {
        const int32_t index = writeIndex + delay;
        return buffers[stage][index < length ? index : index - length];
    }

    // Runs one sample through each of several lines, stage by stage across the lines, so that none waits for
    // another. delayed(line, stage) gives what a stage reads.
    template <size_t lineCount, class Line, class Delayed>
    static std::array<float, lineCount> run(Line* lines, std::array<float, lineCount> x,
                                            const Delayed& delayed) {
        for (float& sample : x) sample += 1e-18f;  // keeps denormals out
        for (int stage = 0; stage < stageCount; ++stage) {
            std::array<float, lineCount> read, written;
            for (size_t k = 0; k < lineCount; ++k) read[k] = delayed(k, stage);
            for (size_t k = 0; k < lineCount; ++k) {
                const float coefficient = lines[k].coefficients[stage];
                const float out = read[k] - coefficient * x[k];
                written[k] = coefficient * out + x[k];
                x[k] = out;
            }
            for (size_t k = 0; k < lineCount; ++k) {
                AllpassStages& line = lines[k];
                line.buffers[stage][line.writeIndex] = written[k];
                if (stage == 2) line.tap = x[k];
            }
        }
        for (size_t k = 0; k < lineCount; ++k) {
            AllpassStages& line = lines[k];
            if (--line.writeIndex < 0) line.writeIndex = line.length - 1;
        }
        return x;
    }

private:
    float coefficients[stageCount] = {};
    float tap = 0.0f;
    int32_t length = 0;
    int32_t writeIndex = 0;  // counts down
    H3AudioBuffer buffers[stageCount];
};

}  // namespace Zel::H3M
