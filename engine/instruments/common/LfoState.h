#pragma once

#include <array>
#include <cstdint>

#include "engine/instruments/common/LfoCycle.h"
#include "engine/parameters/SteppedTypes.h"

namespace Zel::H3M {

// An LFO with delay, fade-in, one-shot and a 16-step pitch stepper. It ticks at whatever rate its owner
// chooses. Audio thread.
class LfoState {
public:
    enum Shape : int32_t { Sine, Triangle, RampUp, RampDown, Square, Rnd1, Rnd2, PitchStepper };
    enum Direction : int32_t { Up, Down, Both };  // 0 to 1, 0 to -1, -1 to 1
    static constexpr int32_t mostSteps = 16;
    static const kxParameterTypeString shapeChoices;
    static const kxParameterTypeInt lfoStepCountType;  // 2 to 16
    static const kxParameterTypeInt lfoStepValueType;  // -24 to 24 semitones

    // From the start of the cycle: silent during the delay, then fading in.
    void restart(int32_t delayTicks = 0, int32_t fadeTicks = 0);

    void setRate(float cyclesPerTick) { cycle.setRate(cyclesPerTick); }
    void setShape(int32_t newShape);  // a change to a random shape draws a value
    void drawRandom();                // so does this, while the shape is a random one
    void setDirection(int32_t direction);
    void setDepth(float newDepth) { depth = newDepth; }
    void setOneShot(bool on);  // holds the last value after one cycle
    void setStepCount(int32_t count) { stepCount = count; }
    void setStep(int32_t index, int32_t semitones) { steps[size_t(index)] = float(semitones) / 48.0f + 0.5f; }

    float tick();
    void render(float* out, int32_t ticks);
    void skip(int32_t ticks);  // moves only the phase, for an LFO that nothing listens to

private:
    bool isRandom() const { return shape == Rnd1 || shape == Rnd2; }
    template <class Wave>
    void play(Wave wave, float* out, int32_t ticks);

    LfoCycle cycle;
    int32_t shape = Sine;
    float depth = 1.0f;
    float directionScale = 1.0f;
    float directionOffset = 0.0f;
    bool oneShot = false;
    bool stopped = false;
    float lastOutput = 0.5f;
    int32_t delayCounter = 0;
    float fade = 1.0f;
    float fadeIncrement = 0.0f;
    int32_t stepCount = 2;
    std::array<float, mostSteps> steps{};
};

}  // namespace Zel::H3M
