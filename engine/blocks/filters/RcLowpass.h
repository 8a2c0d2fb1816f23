#pragma once

namespace Zel::H3M {

// Rounds magnitudes below about 6e-8 to 0, long before they become denormal.
inline float flushTiny(float x) {
    return (x + 1.0f) - 1.0f;
}

// The coefficient of a one-pole filter by the backward Euler rule: below 1 at any frequency.
constexpr float rcCoefficient(float cyclesPerSample) {
    return cyclesPerSample / (cyclesPerSample + 0.15915494f);
}

// The one-pole low-pass of the analogue models.
class RcLowpass {
public:
    void prepare(float cyclesPerSample) {
        coefficient = rcCoefficient(cyclesPerSample);
        clear();
    }
    void clear() { state = 0.0f; }
    float process(float x) { return state = flushTiny(state + (x - state) * coefficient); }

private:
    float coefficient = 1.0f;
    float state = 0.0f;
};

}  // namespace Zel::H3M
