#pragma once

namespace Zel::H3M {

// A two-pole state-variable low-pass in trapezoidal (TPT) form, with a polynomial in place of the tangent.
class TptLowpass {
public:
    void design(float cyclesPerSample, float q) {
        k = 1.0f / q;
        g = (11.583946f * cyclesPerSample * cyclesPerSample + pi) * cyclesPerSample;
        normaliser = 1.0f / (k * g + 1.0f + g * g);
    }
    void designLoop(float cyclesPerSample) {  // a damped one with a steeper tuning curve
        const float square = cyclesPerSample * cyclesPerSample;
        k = 2.5f;
        g = (square * (55.787395f * square + 10.1080475f) + pi) * cyclesPerSample;
        normaliser = 1.0f / (g * g + 2.5f * g + 1.0f);
    }
    void clearFirst() { s1 = 0.0f; }
    void clear() { s1 = s2 = 0.0f; }
    float tick(float x) {
        const float high = (x - (k + g) * s1 - s2) * normaliser;
        const float band = high * g + s1;
        s1 = band + high * g;
        const float low = band * g + s2;
        s2 = low + band * g;
        return low;
    }

    // At the frequency that a delay of one sample turns by this complex factor.
    template <class Complex>
    Complex responseAt(Complex sampleDelay) const {
        const Complex s = (1.0f - sampleDelay) / ((1.0f + sampleDelay) * g);
        return 1.0f / ((s + k) * s + 1.0f);
    }

private:
    static constexpr float pi = 3.14159265f;

    float g = 0.0f, k = 1.0f, normaliser = 1.0f;
    float s1 = 0.0f, s2 = 0.0f;
};

}  // namespace Zel::H3M
