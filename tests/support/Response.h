#pragma once

#include <cmath>
#include <complex>
#include <numbers>

// The gain for a sine of a per-sample processor: process(float) -> float. The frequency is in cycles per
// sample; the first quarter second at 48 kHz is left out, so that it can settle.
template <class Process>
double gainAt(double frequency, Process process, double level = 0.1) {
    constexpr int settling = 12000;
    const int frames = int(std::ceil(std::round(12000 * frequency) / frequency));  // whole cycles, nearly
    std::complex<double> sum = 0.0;
    for (int i = -settling; i < frames; ++i) {
        const auto turn = std::polar(1.0, 2.0 * std::numbers::pi * frequency * i);
        const double y = process(float(level * turn.real()));
        if (i >= 0) sum += y * std::conj(turn);
    }
    return std::abs(sum) * 2.0 / (frames * level);
}

inline double inDb(double gain) {
    return 20.0 * std::log10(gain);
}
