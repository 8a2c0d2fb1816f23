#pragma once

#include <array>

namespace Zel::H3M {

// Splits a signal into a low and a high band whose powers add up to that of the input: each is 3 dB down
// where they meet, and their sum sounds like the input. Audio thread.
class AllpassCrossover {
public:
    struct Bands {
        double low, high;
    };

    AllpassCrossover() { setFrequency(0.5); }

    void reset();                        // silence, and a split at half of the Nyquist frequency
    void setFrequency(double fraction);  // of the Nyquist frequency, 0.0004 to 0.999; the signal goes on

    Bands split(double x) {
        const double u = 0.5 * x - 1e-10;  // the offset keeps denormal numbers away
        const double a = first.process(u, u1, u2);
        const double before = second.y1;
        const double b = second.process(u, u1, u2);
        third = pole * (third - b) + before;
        u2 = u1;
        u1 = u;
        return {a + third, a - third};
    }
    double lowBand(double x) { return split(x).low; }

private:
    struct Section {  // second-order allpass
        double c1 = 0.0, c2 = 0.0;
        double y1 = 0.0, y2 = 0.0;  // outputs one and two samples back

        void design(double prototype, double pole);
        double process(double u, double u1, double u2) {
            const double y = u2 + c1 * (y1 - u1) + c2 * (y2 - u);
            y2 = y1;
            y1 = y;
            return y;
        }
    };

    Section first, second;
    double third = 0.0;  // output of the first-order allpass behind the second section
    double pole = 0.0;
    double u1 = 0.0, u2 = 0.0;  // inputs one and two samples back
};

}  // namespace Zel::H3M
