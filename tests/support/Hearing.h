#pragma once

#include <span>

// What a listener notices of a sound at 48 kHz.

// Its loudness at its loudest moment, over 125 ms, in decibels. The right side may be empty.
float loudnessOf(std::span<const float> left, std::span<const float> right);

// How bright it is, in acum: a sine at 1 kHz has 1, one at 4 kHz has 3.
float sharpnessOf(std::span<const float> samples);

// The level of what lies between two frequencies, in decibels. The bands of the spectrum are 12 Hz wide.
float levelBetween(std::span<const float> samples, double lowHz, double highHz);
