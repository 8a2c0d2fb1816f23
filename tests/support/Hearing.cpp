#include "tests/support/Hearing.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <vector>

#include "engine/blocks/spectral/ComplexFft.h"

namespace {

constexpr double sampleRate = 48000.0;

struct Biquad {
    double process(double x) {
        const double y = b0 * x + first;
        first = b1 * x - a1 * y + second;
        second = b2 * x - a2 * y;
        return y;
    }
    double b0, b1, b2, a1, a2;
    double first = 0.0, second = 0.0;
};

// The average power of each bin.
constexpr int32_t points = 4096;
using Spectrum = std::array<double, points / 2>;
Spectrum powersOf(std::span<const float> samples) {
    Spectrum powers = {};
    int count = 0;
    for (size_t start = 0; start + points <= samples.size(); start += points / 2, ++count) {
        std::vector<float> frame(2 * points);
        for (size_t i = 0; i < points; ++i)
            frame[2 * i] = samples[start + i] *
                           float(1.0 - std::cos(2.0 * std::numbers::pi * double(i) / double(points)));
        Zel::H3M::complexFft(frame.data(), points, Zel::H3M::FftDirection::Forward);
        for (size_t bin = 0; bin < powers.size(); ++bin)
            powers[bin] += std::pow(std::hypot(frame[2 * bin], frame[2 * bin + 1]) / double(points), 2.0);
    }
    for (double& power : powers) power /= std::max(count, 1);
    return powers;
}

}  // namespace

float loudnessOf(std::span<const float> left, std::span<const float> right) {
    std::vector<double> powers(left.size());
    for (const std::span<const float> channel : {left, right}) {
        Biquad head{1.53512486, -2.69169619, 1.19839281, -1.69065929, 0.73248077};
        Biquad lowCut{1.0, -2.0, 1.0, -1.99004745, 0.99007225};
        for (size_t i = 0; i < channel.size(); ++i) {
            const double weighted = lowCut.process(head.process(channel[i]));
            powers[i] += weighted * weighted;
        }
    }
    double power = 0.0, loudest = 0.0;
    for (const double present : powers) {
        power += (present - power) / (0.125 * sampleRate);
        loudest = std::max(loudest, power);
    }
    return float(10.0 * std::log10(loudest + 1e-12));
}

// Zwicker's model: sounds excite the inner ear in critical bands and beside them, and high bands count more.
float sharpnessOf(std::span<const float> samples) {
    constexpr double fullScale = 100.0;  // dB of sound pressure
    constexpr int perBark = 4, bandCount = 24 * perBark;
    std::array<double, bandCount> powers = {}, thresholds = {};
    const Spectrum spectrum = powersOf(samples);
    for (size_t bin = 2; bin < spectrum.size(); ++bin) {
        const double hertz = double(bin) * sampleRate / points;
        const double bark =
            13.0 * std::atan(0.00076 * hertz) + 3.5 * std::atan(std::pow(hertz / 7500.0, 2.0));
        const auto band = size_t(bark * perBark);
        if (band >= powers.size()) continue;
        powers[band] += spectrum[bin] * std::pow(10.0, 0.1 * fullScale);
        const double khz = hertz / 1000.0;
        thresholds[band] = 3.64 * std::pow(khz, -0.8) - 6.5 * std::exp(-0.6 * std::pow(khz - 3.3, 2.0)) +
                           0.001 * std::pow(khz, 4.0);
    }
    double total = 0.0, weighted = 0.0;
    for (int band = 0; band < bandCount; ++band) {
        double excitation = 0.0;
        for (int source = 0; source < bandCount; ++source) {
            const double distance = double(band - source) / perBark;  // in Bark; masking reaches up farther
            excitation +=
                powers[size_t(source)] * std::pow(10.0, distance > 0.0 ? -distance : 2.7 * distance);
        }
        const double threshold = std::pow(10.0, 0.1 * thresholds[size_t(band)]);
        const double loudness =
            std::pow(threshold, 0.23) * (std::pow(0.5 + 0.5 * excitation / threshold, 0.23) - 1.0);
        if (loudness <= 0.0) continue;
        const double bark = (band + 0.5) / perBark;
        total += loudness;
        weighted += loudness * bark * (bark < 15.8 ? 1.0 : 0.066 * std::exp(0.171 * bark));
    }
    return total > 0.0 ? float(0.11 * weighted / total) : 0.0f;
}

float levelBetween(std::span<const float> samples, double lowHz, double highHz) {
    const Spectrum spectrum = powersOf(samples);
    double sum = 1e-14;
    for (size_t bin = 1; bin < spectrum.size(); ++bin) {
        const double hertz = double(bin) * sampleRate / points;
        if (hertz >= lowHz && hertz < highHz) sum += spectrum[bin];
    }
    return float(10.0 * std::log10(sum));
}

std::array<float, 8> octavesOf(std::span<const float> samples) {
    std::array<double, 8> powers;
    powers.fill(1e-14);
    const Spectrum spectrum = powersOf(samples);
    for (size_t bin = 1; bin < spectrum.size(); ++bin) {
        const double octave = std::floor(std::log2(double(bin) * sampleRate / points / 62.5));
        if (octave >= 0.0 && octave < double(powers.size())) powers[size_t(octave)] += spectrum[bin];
    }
    std::array<float, 8> levels;
    for (size_t octave = 0; octave < levels.size(); ++octave)
        levels[octave] = float(10.0 * std::log10(powers[octave]));
    return levels;
}

std::array<float, 8> swingsOf(std::span<const float> samples) {
    constexpr size_t frameCount = 256, frameLength = 384, lowestBin = 3;
    std::array<double, frameCount> levels = {};
    double average = 0.0;
    for (size_t frame = 0; frame < frameCount; ++frame) {
        double power = 1e-8;
        for (const float sample : samples.subspan(frame * frameLength, frameLength))
            power += double(sample) * sample / frameLength;
        levels[frame] = 10.0 * std::log10(power);
        average += levels[frame] / frameCount;
    }
    std::array<float, 2 * frameCount> spectrum = {};
    for (size_t frame = 0; frame < frameCount; ++frame)
        spectrum[2 * frame] = float((levels[frame] - average) *
                                    (1.0 - std::cos(2.0 * std::numbers::pi * double(frame) / frameCount)));
    Zel::H3M::complexFft(spectrum.data(), frameCount, Zel::H3M::FftDirection::Forward);

    std::array<float, 8> swings = {};
    for (size_t bin = lowestBin; bin < frameCount / 2; ++bin) {
        const auto rate = size_t(2.0 * std::log2(double(bin) / lowestBin));
        if (rate < swings.size())
            swings[rate] =
                std::hypot(swings[rate], spectrum[2 * bin] / frameCount, spectrum[2 * bin + 1] / frameCount);
    }
    return swings;
}
