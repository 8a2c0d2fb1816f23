#include "engine/blocks/spectral/HilbertTransformer.h"

#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <numbers>
#include <vector>

#include "engine/blocks/oscillators/Phases.h"

using namespace Zel::H3M;

namespace {

constexpr double pi = std::numbers::pi;

double level(const std::vector<double>& signal, double frequency) {  // frequency / sample rate
    std::complex<double> sum;
    for (size_t i = 0; i < signal.size(); ++i)
        sum += signal[i] * std::polar(1.0, -2 * pi * frequency * double(i));
    return 2 * std::abs(sum) / double(signal.size());
}

}  // namespace

TEST(HilbertTransformer, ShiftsASineAndLeavesNoImage) {
    constexpr double shift = 0.01;
    for (double frequency : {0.02, 0.1, 0.25, 0.4}) {
        HilbertTransformer splitter;
        QuadratureOscillator carrier;
        carrier.setIncrement(int32_t(shift * 0x1p32));
        std::vector<double> shifted;
        for (int i = 0; i < 20000; ++i) {
            const auto [a, b] = splitter.process(float(std::sin(2 * pi * frequency * i)));
            const auto [negatedCosine, sine] = carrier.next();
            if (i >= 10000) shifted.push_back(sine * a + negatedCosine * b);
        }
        EXPECT_NEAR(level(shifted, frequency + shift), 1.0, 0.01) << frequency;
        EXPECT_LT(level(shifted, frequency - shift), 0.01) << frequency;
    }
}
