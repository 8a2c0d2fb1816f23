#include "engine/blocks/spectral/OverlapFFT.h"

#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <numbers>

#include "engine/blocks/spectral/ComplexFft.h"
#include "engine/core/Noise.h"
#include "tests/support/RealtimeGuard.h"

using namespace Zel::H3M;

namespace {

class Spectrum : public OverlapFFT {
public:
    using OverlapFFT::phaseTurn;
    void processSpectrum(float*, int32_t) override {}
};

std::vector<float> noise(size_t size) {
    std::vector<float> signal(size);
    SimpleNoise source;
    for (float& x : signal) x = source.nextBipolar();
    return signal;
}

// In place, in blocks of odd sizes.
std::vector<float> run(OverlapFFT& spectrum, std::vector<float> signal) {
    std::vector<float> other(signal.size());
    float* channels[] = {signal.data(), other.data()};
    RealtimeGuard guard;
    for (int32_t at = 0, frames = 1; at < int32_t(signal.size()); at += frames, frames = frames * 7 % 501) {
        spectrum.process(channels, channels, std::min(frames, int32_t(signal.size()) - at), at);
    }
    EXPECT_EQ(guard.violations(), 0) << guard.firstViolation();
    EXPECT_EQ(signal, other);
    return signal;
}

}  // namespace

TEST(ComplexFft, MatchesTheDefinition) {
    const std::vector<float> signal = noise(2 * 64);
    for (const auto& [direction, sign] :
         {std::pair{FftDirection::Forward, -1.0}, {FftDirection::Inverse, 1.0}}) {
        std::vector<float> data = signal;
        complexFft(data.data(), 64, direction);
        for (int k = 0; k < 64; ++k) {
            std::complex<double> sum;
            for (int n = 0; n < 64; ++n) {
                sum += std::complex<double>(signal[2 * n], signal[2 * n + 1]) *
                       std::polar(1.0, sign * 2.0 * std::numbers::pi * n * k / 64.0);
            }
            ASSERT_NEAR(data[2 * k], sum.real(), 1e-5) << k;
            ASSERT_NEAR(data[2 * k + 1], sum.imag(), 1e-5) << k;
        }
    }
}

TEST(OverlapFFT, PassesAnUntouchedSpectrumWithOneFrameOfLatency) {
    const std::vector<float> signal = noise(12000);
    for (const auto& [overlap, gain] : {std::pair{4, 3.0f}, {3, 2.25f}}) {
        Spectrum spectrum;
        spectrum.setSize(2048, overlap);
        const std::vector<float> out = run(spectrum, signal);
        for (size_t i = 4096; i < out.size(); ++i) ASSERT_NEAR(out[i], gain * signal[i - 2048], 3e-3f) << i;
    }
}

TEST(OverlapFFT, RotatesPhasesAboveAFrequency) {
    std::vector<float> halfTurn(2048, std::numbers::pi_v<float>);
    for (const auto& [firstBin, sign] : {std::pair{0, -1.0f}, {2047, 1.0f}}) {
        Spectrum spectrum;
        spectrum.setSize(2048, 4);
        spectrum.phaseTurn = {halfTurn.data(), 1.0f, firstBin};
        std::vector<float> sine(12000);
        for (size_t i = 0; i < sine.size(); ++i) sine[i] = std::sin(0.1f * float(i));
        const std::vector<float> out = run(spectrum, sine);
        for (size_t i = 4096; i < out.size(); ++i)
            ASSERT_NEAR(out[i], sign * 3.0f * sine[i - 2048], 1e-2f) << i;
    }
}
