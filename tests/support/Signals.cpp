#include "tests/support/Signals.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <numbers>
#include <random>

Stereo sineWave(double hz, size_t frames, float amplitude, double sampleRate) {
    Stereo signal(frames);
    for (size_t i = 0; i < frames; ++i)
        signal.left[i] = signal.right[i] =
            amplitude * float(std::sin(2.0 * std::numbers::pi * hz * double(i) / sampleRate));
    return signal;
}

Stereo noiseSignal(size_t frames, float amplitude, uint32_t seed) {
    std::minstd_rand generator(seed);
    std::uniform_real_distribution<float> sample(-amplitude, amplitude);
    Stereo signal(frames);
    for (size_t i = 0; i < frames; ++i) {
        signal.left[i] = sample(generator);
        signal.right[i] = sample(generator);
    }
    return signal;
}

Surround surroundNoise(size_t frames, float amplitude, uint32_t seed) {
    std::minstd_rand generator(seed);
    std::uniform_real_distribution<float> sample(-amplitude, amplitude);
    Surround signal;
    for (std::vector<float>& channel : signal) {
        channel.resize(frames);
        for (float& value : channel) value = sample(generator);
    }
    return signal;
}

Stereo impulse(size_t frames, float height) {
    Stereo signal(frames);
    signal.left[0] = signal.right[0] = height;
    return signal;
}

Surround surroundImpulse(size_t frames) {
    Surround sound;
    for (auto& channel : sound) {
        channel.resize(frames);
        channel[0] = 1.0f;
    }
    return sound;
}

float peakOf(std::span<const float> samples) {
    float peak = 0.0f;
    for (const float sample : samples) peak = std::max(peak, std::fabs(sample));
    return peak;
}

float rmsOf(std::span<const float> samples) {
    double sum = 0.0;
    for (const float sample : samples) sum += double(sample) * sample;
    return float(std::sqrt(sum / double(samples.size())));
}

float steepestStepOf(std::span<const float> samples) {
    float steepest = 0.0f;
    for (size_t i = 1; i < samples.size(); ++i)
        steepest = std::max(steepest, std::fabs(samples[i] - samples[i - 1]));
    return steepest;
}

double amplitudeAt(std::span<const float> samples, double hz, double sampleRate) {
    double real = 0.0, imaginary = 0.0, weight = 0.0;
    for (size_t i = 0; i < samples.size(); ++i) {
        const double angle = 2.0 * std::numbers::pi * hz * double(i) / sampleRate;
        const double window =
            0.5 - 0.5 * std::cos(2.0 * std::numbers::pi * (double(i) + 0.5) / double(samples.size()));
        real += samples[i] * window * std::cos(angle);
        imaginary += samples[i] * window * std::sin(angle);
        weight += window;
    }
    return 2.0 * std::hypot(real, imaginary) / weight;
}

double pitchOf(std::span<const float> samples, double sampleRate) {
    const auto longest = size_t(sampleRate / 40.0), window = std::min(samples.size() - longest, size_t(8192));
    // The cumulative mean normalised difference function, as in YIN.
    std::vector<double> difference(longest, 1.0);
    double sum = 0.0;
    for (size_t lag = 1; lag < longest; ++lag) {
        double squares = 0.0;
        for (size_t i = 0; i < window; ++i) {
            const double d = samples[i] - samples[i + lag];
            squares += d * d;
        }
        sum += squares;
        difference[lag] = sum > 0.0 ? squares * double(lag) / sum : 1.0;
    }
    for (auto lag = size_t(sampleRate / 2000.0); lag + 1 < longest; ++lag) {
        const double before = difference[lag - 1], here = difference[lag], after = difference[lag + 1];
        if (here < 0.15 && here <= before && here < after)
            return sampleRate / (double(lag) + 0.5 * (before - after) / (before - 2.0 * here + after));
    }
    return 0.0;
}

bool allFinite(std::span<const float> samples) {
    return std::all_of(samples.begin(), samples.end(), [](float sample) { return std::isfinite(sample); });
}

void expectWindow(std::span<const float> samples, const std::vector<float>& expected, float tolerance) {
    if (std::getenv("PRINT_WINDOWS")) {
        std::printf("{");
        for (size_t i = 0; i < samples.size(); ++i) std::printf("%s%.7gf", i ? ", " : "", double(samples[i]));
        std::printf("}\n");
        return;
    }
    ASSERT_EQ(samples.size(), expected.size());
    for (size_t i = 0; i < expected.size(); ++i)
        EXPECT_NEAR(samples[i], expected[i], tolerance) << "sample " << i;
}
