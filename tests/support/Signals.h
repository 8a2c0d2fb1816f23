#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

// Stereo test signals and what can be measured of them.
struct Stereo {
    std::vector<float> left;
    std::vector<float> right;

    explicit Stereo(size_t frames = 0, float value = 0.0f) : left(frames, value), right(frames, value) {}
    size_t size() const { return left.size(); }
};

// The channels of a 5.1 sound, in the engine's order.
using Surround = std::array<std::vector<float>, 6>;

Stereo sineWave(double hz, size_t frames, float amplitude = 0.25f, double sampleRate = 44100.0);
Stereo noiseSignal(size_t frames, float amplitude = 0.5f, uint32_t seed = 1);      // left and right differ
Surround surroundNoise(size_t frames, float amplitude = 0.5f, uint32_t seed = 1);  // all differ
Stereo impulse(size_t frames, float height = 1.0f);                                // at the first sample
Surround surroundImpulse(size_t frames);                                           // on all channels

float peakOf(std::span<const float> samples);
float rmsOf(std::span<const float> samples);
// Between neighbouring samples: a click is steeper than the sound around it.
float steepestStepOf(std::span<const float> samples);
// Amplitude of one frequency in the samples.
double amplitudeAt(std::span<const float> samples, double hz, double sampleRate = 44100.0);
// Frequency of a sound that repeats between 40 and 2000 times a second; 0 for other sounds.
double pitchOf(std::span<const float> samples, double sampleRate = 44100.0);
bool allFinite(std::span<const float> samples);

// Compares a short run of samples with the expected ones. With the environment variable PRINT_WINDOWS set, it
// prints the new values ready to paste instead.
void expectWindow(std::span<const float> samples, const std::vector<float>& expected,
                  float tolerance = 1e-5f);
