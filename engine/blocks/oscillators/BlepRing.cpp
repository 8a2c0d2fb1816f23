/*
 * Builds at compile time the table from which BlepRing::place() reads its steps. impulseAt()
 * interpolates the coarse samples, and drawImpulse() makes the result symmetrical, deals it out
 * into rows of 16 taps and corrects the sum of each. Two extra rows at the end let place() read
 * the row after the one it needs without a bounds check.
 */
#include "engine/blocks/oscillators/BlepRing.h"

#include "engine/blocks/maths/ConstantMaths.h"

namespace Zel::H3M {

namespace {

constexpr int places = 64;
constexpr int length = blepTaps * places;
constexpr int spacing = places / 2;

// The impulse at every 32nd of its 1024 points. It holds nothing above 0.9 of Nyquist, so these are enough to
// interpolate all of it.
constexpr double samples[length / spacing] = {
    0.0000, -0.0011, -0.0065, -0.0157, -0.0154, 0.0062, 0.0266,  0.0039,  -0.0433, -0.0272, 0.0620,
    0.0741, -0.0797, -0.1769, 0.0952,  0.6324,  0.9081, 0.6166,  0.0806,  -0.1784, -0.0738, 0.0764,
    0.0594, -0.0292, -0.0423, 0.0053,  0.0264,  0.0053, -0.0157, -0.0155, -0.0063, -0.0010,
};

// Sinc interpolation. A place on a sample returns early, as its distance would be 0: place 64
// gives samples[2]. Elsewhere one sine serves the whole sum, with alternating signs for odd
// samples.
constexpr double impulseAt(int place) {
    if (place % spacing == 0) return samples[place / spacing];
    double sum = 0.0;
    for (int i = 0; i < length / spacing; ++i) {
        const double distance = double(place - i * spacing) / spacing;
        sum += samples[i] * (i % 2 == 0 ? 1.0 : -1.0) / distance;
    }
    return sum * ConstantMaths::sine(ConstantMaths::pi * (place % (2 * spacing) - spacing) / spacing) /
           -ConstantMaths::pi;
}

constexpr double tapSum = 0.97512;  // of every row

constexpr std::array<BlepRow, places + 2> drawImpulse() {
    std::array<double, length> impulse{};
    for (int i = 0; i < length / 2; ++i) {
        impulse[size_t(i)] = impulse[size_t(length - 1 - i)] =
            (impulseAt(i) + impulseAt(length - 1 - i)) / 2.0;
    }
    std::array<BlepRow, places + 2> table{};
    for (int place = 0; place < places; ++place) {
        double sum = 0.0;
        for (int tap = 0; tap < blepTaps; ++tap) sum += impulse[size_t(tap * places + place)];
        for (int tap = 0; tap < blepTaps; ++tap) {
            // An equal share of the error goes to each tap, so the size of a step does not depend
            // on its offset.
            const double value = impulse[size_t(tap * places + place)] + (tapSum - sum) / blepTaps;
            table[size_t(place)][size_t(tap)] = float(value);
        }
    }
    for (int tap = 0; tap + 1 < blepTaps; ++tap) {  // one sample on, the impulse is the same
        // Row 64 is row 0 moved by one tap. An offset of exactly 1 starts there and also reads row
        // 65, with weight 0.
        table[places][size_t(tap)] = table[0][size_t(tap) + 1];
        table[places + 1][size_t(tap)] = table[1][size_t(tap) + 1];
    }
    return table;
}

}  // namespace

constinit const std::array<BlepRow, 66> blepImpulseTable = drawImpulse();

}  // namespace Zel::H3M
