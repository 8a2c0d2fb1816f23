#pragma once

#include <array>
#include <cmath>
#include <cstdint>

namespace Zel::H3M {

// Stereo frames of 16 bits, recorded at 44.1 kHz. The instrument keeps them alive.
struct DrumSample {
    const int16_t* frames = nullptr;
    int32_t count = 0;
    bool loops = false;
};

// Twelve samples of one length, from the sparsest to the densest.
using DrumSampleSet = std::array<DrumSample, 12>;

// A place in a sample that moves on at a steady speed.
class DrumSampleReader {
public:
    void setup(const DrumSample& sample, float period, float speed = 1.0f, float startFrame = 0.0f) {
        *this = {};
        count = sample.count;
        loops = sample.loops;
        end = float(loops ? count : count - 1);
        step = 44100.0f * period * speed;
        moveTo(startFrame);
    }

    bool isFinished() const { return finished; }
    // What stands in for a finished sample: never exactly 0, so that filters don't decay into denormals.
    float nextSilence() { return -(silence = -silence); }

    int32_t frame() const { return int32_t(position); }
    int32_t nextFrame() const { return frame() + 1 < count ? frame() + 1 : 0; }
    float fraction() const { return position - float(frame()); }
    float read(const int16_t* frames, int32_t channel) const {
        const float first = frames[2 * frame() + channel], second = frames[2 * nextFrame() + channel];
        return (first * (1.0f - fraction()) + second * fraction()) * 0x1p-15f;
    }
    void advance() { moveTo(position + step); }

private:
    void moveTo(float frame) {
        position = frame;
        if (position < end) return;
        finished = !loops;
        position = std::fmod(position, end);
    }

    float position = 0.0f, step = 0.0f, end = 0.0f;  // in frames
    int32_t count = 0;
    bool loops = false, finished = false;
    float silence = 1e-8f;
};

}  // namespace Zel::H3M
