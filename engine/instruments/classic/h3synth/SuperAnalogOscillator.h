#pragma once

#include <cstdint>
#include <span>

#include "engine/blocks/maths/Float4.h"

namespace Zel::H3M {

// Seven detuned generators, each a saw with a square an octave and another two octaves below it. They only
// place band-limited impulses where their waves jump; one leaky integrator turns all of them into the wave.
class SuperAnalogOscillator {
public:
    static constexpr int32_t taps = 32;
    static constexpr int32_t phases = 64;

    // A minimum-phase impulse. Row p is for a jump p / 64 of a sample ago, and sums to 1.
    struct ImpulseTable {
        ImpulseTable();
        float rows[phases + 1][taps];
    };
    static const ImpulseTable& getImpulseTable();  // the first call builds it: not for the audio thread

    struct Settings {
        float cyclesPerSample;  // of the saws
        float detune;           // 0..1, and more when modulated
        float shape;            // 0 saw, 1 square
        float sub;              // 0..1
    };

    SuperAnalogOscillator();  // with random phases

    // Writes one lane of the frames. Audio thread.
    void render(const ImpulseTable& table, const Settings& settings, std::span<Float4> frames, int32_t lane);

private:
    static constexpr int32_t master = 6;  // the generator that isn't detuned

    void addImpulse(const ImpulseTable& table, float samplesAgo, float height);
    void scheduleNextWrap(float spread);

    // Impulses are added from readIndex on, in one piece; the upper half moves down when the lower is used
    // up.
    float pending[2 * taps] = {};
    int32_t readIndex = 0;
    float output = -3.0f;

    // Times are counted in cycles of the master.
    float time = 1.0f;
    float nextWrapTime = 1.0f;
    int32_t nextGenerator = master;
    float wrapTimes[master];
    float squareSteps[master + 1] = {0.707f, 0.707f, 0.707f, 0.707f, 0.707f, 0.707f, 1.0f};
    float subSteps[master + 1] = {0.707f, 0.707f, 0.707f, 0.707f, 0.707f, 0.707f, 1.0f};
};

}  // namespace Zel::H3M
