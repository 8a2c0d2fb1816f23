#pragma once

#include <cstdint>

namespace Zel::H3M {

// Modulates a delay's read position: smooth swings from 0 to a number of samples and back.
class DelaySwing {
public:
    // Stands still until its first speed is set.
    void prepare(float newSampleRate, int32_t newLongest) {
        *this = {};
        sampleRate = newSampleRate;
        longest = float(newLongest);
    }
    void setSpeedAndDepth(float hertz, float depth);  // above 0 Hz; applies from the next swing on
    void restart();                                   // at 0, with the newest settings
    void step();

    float getOffset() const;          // samples, 0 to longest
    float getAverageOffset() const;   // with the newest settings
    float getOppositeOffset() const;  // swings the other way

private:
    struct Settings {
        double amplitude = 0.0;  // whole samples
        double velocity = 0.0;   // mean samples per sample
        double increment = 0.0;  // of the phase
    };

    // Slow swings take steps that are too small for floats: they would end with a jump.
    Settings wanted, current;
    double phase = 0.0;     // of half a swing, up or down
    double offset = 0.0;    // samples
    double velocity = 0.0;  // below 0 on the way back
    float middle = 0.0f;    // ramps to the amplitude; the opposite offset starts from it
    float longest = 0.0f;
    float sampleRate = 44100.0f;
};

}  // namespace Zel::H3M
