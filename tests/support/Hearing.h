#pragma once

#include <array>
#include <span>

// What a listener notices of a sound at 48 kHz.

// Its loudness at its loudest moment, over 125 ms, in decibels. The right side may be empty.
float loudnessOf(std::span<const float> left, std::span<const float> right);

// How bright it is, in acum: a sine at 1 kHz has 1, one at 4 kHz has 3.
float sharpnessOf(std::span<const float> samples);

// The level of what lies between two frequencies, in decibels. The bands of the spectrum are 12 Hz wide.
float levelBetween(std::span<const float> samples, double lowHz, double highHz);

// Its level in each octave from 62.5 Hz up, in decibels.
std::array<float, 8> octavesOf(std::span<const float> samples);

// How far its level swings, in decibels, at each rate from 1.5 Hz up, in half octaves. It reads 2.05 seconds.
std::array<float, 8> swingsOf(std::span<const float> samples);
