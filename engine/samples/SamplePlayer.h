#pragma once

#include <algorithm>

#include "engine/samples/Sample.h"

namespace Zel::H3M {

// One voice playing one sample at any pitch, looped if the sample is. Audio, except where noted.
//
//     player.start(zone->sample, semitones, context->inverseSampleRate);
//     for (...) {
//         player.advance();
//         left[i] += player.left();
//         right[i] += player.right();
//     }
struct SamplePlayer {
    // factor: 1 / output sample rate, times any further change of speed. False for a sample without frames.
    bool start(Sample* newSample, float semitones, float factor);
    void setPitch(float semitones, float factor);
    void setLooping(bool on);  // loops a sample without a loop as a whole
    void stop();               // the held frames stay, so that the owner can fade them out

    // Advances by one output sample. After the end of a sample without a loop there is silence, and rate is
    // 0.
    void advance() {
        position += wholeStep;
        fraction += partStep;
        if (fraction >= 1.0f) {
            fraction -= 1.0f;
            ++position;
        } else if (wholeStep == 0) {
            return;  // still between the same two frames
        }
        int32_t previous = std::max(position - 1, 0);
        if (position >= end) {
            if (!handleEnd()) return;
            if (previous >= end) previous = position > end - loopLength ? position - 1 : end - 1;
        }
        readFrame(previous, left0, right0);
        readFrame(position, left1, right1);
    }
    float left() const { return left0 + (left1 - left0) * fraction; }
    float right() const { return right0 + (right1 - right0) * fraction; }  // the same for a mono sample

    // For when position has reached end: goes back by the loop, or falls silent and returns false.
    bool handleEnd();

    Sample* sample = nullptr;
    int32_t position = -1;             // frame that left1 and right1 hold; -1 before the first
    int32_t end = 0;                   // frame at which the loop or the sample ends
    int32_t loopLength = 0;            // 0: no loop
    float fraction = 1.0f;             // of the way from the previous frame to this one
    float rate = 0.0f;                 // frames per output sample, before rateFactor
    float rateFactor = 1.0f;           // the owner's, applied by the next start or setPitch
    float step = 0.0f;                 // rate x rateFactor
    float inverseEnd = 1.0f;           // 1 / end
    float left0 = 0.0f, left1 = 0.0f;  // the previous frame and this one
    float right0 = 0.0f, right1 = 0.0f;
    bool ownsReference = false;  // set before the start: the player then keeps its sample loaded

private:
    void setStep(float newStep);
    void readFrame(int32_t frame, float& left, float& right) const {
        const int64_t at = int64_t(frame) * channels;
        if (integers) {
            left = float(integers[at]) * 0x1p-15f;
            right = float(integers[at + second]) * 0x1p-15f;
        } else {
            left = floats[at];
            right = floats[at + second];
        }
    }

    int32_t wholeStep = 0;  // the step again, as whole frames and a fraction
    float partStep = 0.0f;
    const int16_t* integers = nullptr;  // the sample's frames, in one form or the other
    const float* floats = nullptr;
    int32_t channels = 1;
    int32_t second = 0;  // channel on the right
};

}  // namespace Zel::H3M
