#pragma once

namespace Zel::H3M {

// A half-band low-pass for one channel, for 2x upsampling and downsampling. Its gain is 2.
class PolyphaseHalfband {
public:
    void reset() { *this = {}; }

    float process(float x) {
        const float sum = even.process(x, 0.155f) + odd.process(previous, 0.6092f);
        previous = x;
        return sum;
    }

private:
    struct Allpass {  // (c + z^-2) / (1 + c z^-2)
        float s1 = 0.0f, s2 = 0.0f;

        float process(float x, float c) {
            const float y = c * x + s2;
            s2 = s1;
            s1 = x - c * y;
            return y;
        }
    };

    Allpass even, odd;
    float previous = 0.0f;  // input
};

}  // namespace Zel::H3M
