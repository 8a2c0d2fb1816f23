#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace Zel::H3M {

// A phase in radians, read as a saw or a triangle. It reports where between two samples a cycle ended, so
// that its user can band-limit the step there.
class PhaseAccumulator {
public:
    void prepare(float newSampleRate, float startPhase) {  // in cycles
        sampleRate = newSampleRate;
        phase = fullTurn * startPhase;
    }
    float getPhase() const { return phase / fullTurn; }  // in cycles

    // From -1 to 1, at the phase before the step. When a cycle ends, wrapPosition receives the part of the
    // step that lies after its end, 0 to 1; it may be null.
    float nextSaw(float frequency, float* wrapPosition) {
        const float y = phase / halfTurn - 1.0f;
        step(frequency, wrapPosition);
        return y;
    }
    float nextTriangle(float frequency, float* wrapPosition) {
        const float y = (std::abs(phase / halfTurn - 1.0f) - 0.5f) * 2.0f;
        step(frequency, wrapPosition);
        return y;
    }

private:
    static constexpr float fullTurn = 6.2831855f, halfTurn = 3.1415927f;

    void step(float frequency, float* wrapPosition) {
        const float increment = std::clamp(frequency, 0.0f, sampleRate * 0.5f) * (fullTurn / sampleRate);
        phase += increment;
        while (phase >= fullTurn) {
            phase -= fullTurn;
            if (wrapPosition) *wrapPosition = increment > 0.0f ? phase / increment : 0.0f;
        }
    }

    float sampleRate = 44100.0f;
    float phase = 0.0f;  // 0 to a full turn
};

// A sine and a cosine for frequency shifting. Its phase is exact however long it runs.
class QuadratureOscillator {
public:
    struct Outputs {
        float negatedCosine, sine;
    };

    void reset() { *this = {}; }
    void setIncrement(int32_t perSample) { increment = uint32_t(perSample); }  // 2^32 is a full turn

    Outputs next() {
        phase += increment;
        return {negatedCosineAt(phase), negatedCosineAt(phase + 0x40000000u)};
    }

private:
    static float negatedCosineAt(uint32_t phase) {
        const float s = float(int32_t(phase)) * 0x1p-31f;
        const float square = s * s;
        const float sine =  // of half the angle
            s * (1.5707948f + square * (-0.645921f + square * (0.07948767f - 0.004362476f * square)));
        return 2.0f * (sine * sine - 0.5f);
    }

    uint32_t phase = 0;
    uint32_t increment = 0;
};

}  // namespace Zel::H3M
