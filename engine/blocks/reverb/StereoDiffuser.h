#pragma once

#include <cmath>

#include "engine/blocks/reverb/DJReverbTank.h"
#include "engine/blocks/smoothing/BlockSmoother.h"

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
        moves = false;
    }
    void settle() {  // the next size is there at once
        density.snap();
        applyDensity();
        moves = false;
    }

    // Audio.
    void setSize(float seconds) {
        GlidingAllpassDiffuser::Delays samples[2];
        delay = 0;
        int32_t difference = 0;  // of both sides; the last stage evens it out
        for (int stage = 0; stage < AllpassStages::stageCount; ++stage) {
            for (int side = 0; side < 2; ++side)
                samples[side][stage] = std::floor(seconds * shares[side][stage] * sampleRate);
            delay += int32_t(samples[0][stage]) + 1;
            difference += int32_t(samples[0][stage] - samples[1][stage]);
        }
        samples[1].back() += float(difference);
        for (int side = 0; side < 2; ++side) {
            if (moves)
                lines[side].glideTo(samples[side]);
            else
                lines[side].setDelays(samples[side]);
        }
    }
    void setDensity(float x) { density.set(0.75f * x); }  // 0 leaves a single echo, 1 a smooth cloud
    int32_t getDelay() const { return delay; }            // samples

    void beginRun(int32_t frames, float smoothingSpeed) {
        moves = true;
        if (!density.begin(smoothingSpeed)) return;
        density.advance(frames);
        applyDensity();
    }
    void process(float& left, float& right) {
        const auto out = GlidingAllpassDiffuser::processLines<2>(lines, {left, right});
        left = out[0];
        right = out[1];
    }
    void processRun(float* const* channels, int32_t frames) {  // in place
        for (int side = 0; side < 2; ++side) lines[side].processRun(channels[side], frames);
    }

private:
    // Of the whole delay, for each stage.
    static constexpr float shares[2][AllpassStages::stageCount] = {
        {0.037f, 0.071f, 0.109f, 0.167f, 0.253f, 0.363f}, {0.043f, 0.064f, 0.118f, 0.157f, 0.241f, 0.377f}};

    void applyDensity() {
        for (auto& line : lines)
            for (int stage = 0; stage < AllpassStages::stageCount; ++stage)
                line.setCoefficient(stage, density.get());
    }

    float sampleRate = 44100.0f;
    GlidingAllpassDiffuser lines[2];
    int32_t delay = 0;
    BlockSmoother density;
    bool moves = false;  // sizes are ramping
};

}  // namespace Zel::H3M
