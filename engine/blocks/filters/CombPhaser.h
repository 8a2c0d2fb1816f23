#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>

namespace Zel::H3M {

// A comb filter or an eight-stage phaser for one channel of a voice. In both, a DC blocker and a limiter keep
// the feedback from running away. Audio thread.
class CombPhaser {
public:
    void reset(float sampleRate);  // all but the delay line
    void clearDelay() { line.fill(0.0f); }
    void setComb(float cyclesPerSample, float resonance);
    void setPhaser(float position, float resonance);  // position: 0 is 100 Hz, 1 is 10 kHz
    void setDcFollower(float value) { dc = value; }   // a push, as a click at the start of a note

    float processComb(float x) {
        const float nearer = line[size_t((writeIndex + lineSize - wholeDelay) % lineSize)];
        const float farther = line[size_t((writeIndex + lineSize - wholeDelay - 1) % lineSize)];
        const float y = x + limit((nearer + (farther - nearer) * delayFraction) * feedback);
        line[size_t(writeIndex)] = y;
        writeIndex = (writeIndex + 1) % lineSize;
        return y;
    }

    float processPhaser(float x) {
        const float y = throughStages(halves[1], throughStages(halves[0], x) + feedback * limited);
        limit(y);
        return y;
    }

private:
    static constexpr int32_t lineSize = 4000;
    using Stages = std::array<float, 5>;  // the previous input and outputs of four all-passes

    float throughStages(Stages& previous, float x) const {
        for (size_t i = 0; i < 4; ++i) {
            const float y = allpass * (previous[i + 1] - x) + previous[i];
            previous[i] = x;
            x = y;
        }
        return previous[4] = x;
    }

    float limit(float x) {
        x -= dc;
        dc += x * dcCoefficient;
        const float target = std::abs(x) > 1.0f ? 1.0f / std::abs(x) : 1.0f;
        gain += (target - gain) * (gain > target ? attack : recovery);
        return limited = x * gain;
    }

    float sampleRate = 44100.0f;
    float feedback = 0.0f;
    float dc = 0.0f, dcCoefficient = 0.0f;
    float gain = 1.0f, attack = 0.0f, recovery = 0.0f;
    float limited = 0.0f;  // the limiter's last output

    float allpass = 0.0f;
    Stages halves[2] = {};

    int32_t writeIndex = 0;
    int32_t wholeDelay = 1;
    float delayFraction = 0.0f;
    std::array<float, lineSize> line{};
};

}  // namespace Zel::H3M
