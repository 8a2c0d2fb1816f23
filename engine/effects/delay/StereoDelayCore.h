#pragma once

#include <algorithm>
#include <cmath>

#include "engine/blocks/delay/CrossfadedTaps.h"
#include "engine/blocks/smoothing/BlockSmoother.h"

namespace Zel::H3M {

// What every delay is made of: two lines whose echoes are fed back, thinner and duller each time. Even when
// they grow, the feedback stays below full scale.
//
//     for each run of frames: core.beginRun(speed);
//     for each frame: echo = core.read(); core.write(input, echo);
class StereoDelayCore {
public:
    struct Frame {
        float left = 0.0f, right = 0.0f;
    };
    static constexpr float longestSeconds = 4.0f;

    void prepare(float newSampleRate);  // message thread; silence
    void settle();                      // snaps the smoothers and clears the lines

    // Audio.
    void setTimes(float left, float right);               // samples; up to longestSeconds
    void jumpToTimes() { taps.settle(); }                 // without a crossfade: the shifts make up for it
    void setFeedback(float gain) { feedback.set(gain); }  // may be above 1
    void setPingPong(bool on) { crossing.set(on ? 1.0f : 0.0f); }
    void setCuts(float lowHz, float highHz);  // of the feedback path; from 20 kHz on nothing is dulled

    void beginRun(float smoothingSpeed);
    Frame read() const { return {taps.read(0, left), taps.read(1, right)}; }
    // Reads several frames before they are written, each shifted by a few samples: up to getLongestRun.
    void readAhead(const float* shifts, float* leftEchoes, float* rightEchoes, int32_t frames) const {
        taps.readAhead(0, left, shifts, leftEchoes, frames);
        taps.readAhead(1, right, shifts, rightEchoes, frames);
    }
    int32_t getLongestRun(float lowestShift) const { return taps.getLongestRun(lowestShift); }
    // back: the echo that was read, or what became of it.
    void write(Frame in, Frame back) {
        const float cross = crossing.next();
        const float middle = 0.5f * (in.left + in.right);
        in.left += cross * (middle - in.left);
        in.right -= cross * in.right;
        back = limited(
            {back.left + cross * (back.right - back.left), back.right + cross * (back.left - back.right)},
            feedback.next());
        const float low = lowCut.next(), high = highCut.next();
        left.push(leftCuts.process(in.left + back.left, low, high));
        right.push(rightCuts.process(in.right + back.right, low, high));
        taps.next();
    }

    // For delays that read the lines at more taps.
    const DelayRing& getLeft() const { return left; }
    const DelayRing& getRight() const { return right; }

private:
    struct Cuts {
        float low = 0.0f, high = 0.0f;

        float process(float x, float lowCut, float highCut) {
            high += (x - high) * highCut;
            low += (high - low) * lowCut;
            return high - low;
        }
    };

    // A limiter at full scale, with instant attack and a release of about 0.1 s.
    Frame limited(Frame back, float gain) {
        back = {back.left * gain, back.right * gain};
        const float level = std::max(std::fabs(back.left), std::fabs(back.right));
        excess = std::max(level, excess + (level - excess) * release);
        if (excess <= 1.0f) return back;
        return {back.left / excess, back.right / excess};
    }

    float sampleRate = 44100.0f;
    DelayRing left, right;
    CrossfadedTaps<2> taps;
    BlockSmoother feedback, crossing;
    BlockSmoother lowCut, highCut;  // coefficients
    Cuts leftCuts, rightCuts;
    float excess = 0.0f;  // recent peak level
    float release = 0.0f;
};

}  // namespace Zel::H3M
