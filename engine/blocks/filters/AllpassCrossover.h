#pragma once

#include "engine/blocks/maths/Double2.h"

namespace Zel::H3M {

// Splits a signal into a low and a high band whose powers add up to that of the input: each is 3 dB down
// where they meet, and their sum sounds like the input. Audio thread.
template <class Sample>
class AllpassCrossoverOf {
public:
    struct Bands {
        Sample low, high;
    };

    AllpassCrossoverOf() { setFrequency(0.5); }

    void reset();  // silence, and a split at half of the Nyquist frequency
    // From 0.0004 to 0.999. The state is kept; large jumps ring, see GlidingSplit.
    void setFrequency(double shareOfNyquist);

    Bands split(Sample x) {
        const Sample u = 0.5 * x - 1e-10;  // the offset keeps denormals away
        const Sample a = first.process(u, u1, u2);
        const Sample before = second.y1;
        const Sample b = second.process(u, u1, u2);
        third = pole * (third - b) + before;
        u2 = u1;
        u1 = u;
        return {a + third, a - third};
    }
    Sample lowBand(Sample x) { return split(x).low; }

private:
    struct Section {  // second-order allpass
        double c1 = 0.0, c2 = 0.0;
        Sample y1{}, y2{};  // outputs one and two samples back

        void design(double prototype, double pole);
        Sample process(Sample u, Sample u1, Sample u2) {
            const Sample y = u2 + c1 * (y1 - u1) + c2 * (y2 - u);
            y2 = y1;
            y1 = y;
            return y;
        }
    };

    Section first, second;
    Sample third{};  // output of the first-order allpass behind the second section
    double pole = 0.0;
    Sample u1{}, u2{};  // inputs one and two samples back
};

using AllpassCrossover = AllpassCrossoverOf<double>;
using StereoAllpassCrossover = AllpassCrossoverOf<Double2>;

}  // namespace Zel::H3M
