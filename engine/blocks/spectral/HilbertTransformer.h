#pragma once

#include <cstdint>

namespace Zel::H3M {

// Splits a signal into two that are 90 degrees apart at every frequency. Mixed with a carrier they shift all
// frequencies by the same amount.
class HilbertTransformer {
public:
    struct Outputs {
        float a, b;
    };

    void reset() { *this = {}; }
    void flipOffset() { offset = -offset; }  // once a block: it keeps denormals out and must not add up

    Outputs process(float x) {
        static constexpr float inputSigns[] = {1.0f, 1.0f, -1.0f, -1.0f};
        static constexpr float outputSigns[] = {1.0f, -1.0f, -1.0f, 1.0f};
        const float sign = inputSigns[time];
        x = (x + offset) * sign;
        const Outputs out = {a.process(x, time & 1) * sign, lastB * outputSigns[time]};
        lastB = b.process(x, time & 1);
        time = (time + 1) & 3;
        return out;
    }

private:
    // Six allpass sections in series. Each looks two samples back, so even and odd samples keep apart.
    struct Chain {
        float coefficients[6];
        float values[2][7] = {};  // even, odd: the input and the output of each section

        float process(float x, int parity) {
            float* twoAgo = values[parity];
            for (int i = 0; i < 6; ++i) {
                const float y = coefficients[i] * (x - twoAgo[i + 1]) + twoAgo[i];
                twoAgo[i] = x;
                x = y;
            }
            return twoAgo[6] = x;
        }
    };

    Chain a{{0.06383595f, 0.42210123f, 0.73875016f, 0.89827627f, 0.9634097f, 0.98931813f}};
    Chain b{{0.22562177f, 0.6008331f, 0.8350303f, 0.9383833f, 0.9790951f, 0.99672395f}};
    float lastB = 0.0f;
    float offset = -1e-10f;
    int32_t time = 0;  // 0..3
};

}  // namespace Zel::H3M
