#pragma once

#include <cmath>

#include "engine/blocks/reverb/AllpassDiffuser.h"

namespace Zel::H3M {

// Diffuses a sound into a cloud of echoes. Its centre comes a set time after the sound, to the sample: an
// echo that is read so much earlier stays on the beat.
class StereoDiffuser {
public:
    static constexpr float longestSeconds = 0.12f;

    void prepare(float newSampleRate) {  // message thread; silence
        sampleRate = newSampleRate;
        for (int side = 0; side < 2; ++side)
            for (int stage = 0; stage < AllpassStages::stageCount; ++stage)
                lines[side].setLongestDelay(stage,
                                            int32_t(longestSeconds * shares[side][stage] * sampleRate) + 8);
        glide = 0;
    }
    void settle() {  // until the next run, a new size or density is there at once
        for (auto& line : lines) line.settle();
        glide = 0;
    }

    // Audio.
    void setSize(float seconds) {
        AllpassDiffuser::Values samples[2];
        delay = 0;
        int32_t difference = 0;  // of both sides; the last stage evens it out
        for (int stage = 0; stage < AllpassStages::stageCount; ++stage) {
            for (int side = 0; side < 2; ++side)
                samples[side][stage] = std::floor(seconds * shares[side][stage] * sampleRate);
            delay += int32_t(samples[0][stage]) + 1;
            difference += int32_t(samples[0][stage] - samples[1][stage]);
        }
        samples[1].back() += float(difference);
        for (int side = 0; side < 2; ++side) lines[side].setDelays(samples[side], glide);
    }
    void setDensity(float x) {  // 0 leaves a single echo, 1 a smooth cloud
        AllpassDiffuser::Values coefficients;
        coefficients.fill(0.75f * x);
        for (auto& line : lines) line.setCoefficients(coefficients, glide);
    }
    int32_t getDelay() const { return delay; }  // samples

    void beginRun() { glide = int32_t(0.18f * sampleRate); }
    void process(float& left, float& right) {
        const auto out = AllpassDiffuser::processLines<2>(lines, {left, right});
        left = out[0];
        right = out[1];
    }
    void processSide(int side, float* samples, int32_t frames) {  // in place
        lines[side].processRun(samples, frames);
    }

private:
    // Of the whole delay, for each stage.
    static constexpr float shares[2][AllpassStages::stageCount] = {
        {0.037f, 0.071f, 0.109f, 0.167f, 0.253f, 0.363f}, {0.043f, 0.064f, 0.118f, 0.157f, 0.241f, 0.377f}};

    float sampleRate = 44100.0f;
    AllpassDiffuser lines[2];
    int32_t delay = 0;
    int32_t glide = 0;  // frames
};

}  // namespace Zel::H3M
