#include "engine/blocks/spectral/MinimumPhase.h"

#include <algorithm>
#include <numbers>

#include "engine/blocks/spectral/ComplexFft.h"

namespace Zel::H3M {

namespace {

// Signals too long for complexFft are split into their even and odd points.
void transform(ComplexSignal& signal, FftDirection direction) {
    if (signal.size() <= largestFft)
        return complexFft(reinterpret_cast<float*>(signal.data()), int32_t(signal.size()), direction);
    const size_t half = signal.size() / 2;
    ComplexSignal even(half), odd(half);
    for (size_t i = 0; i < half; ++i) {
        even[i] = signal[2 * i];
        odd[i] = signal[2 * i + 1];
    }
    transform(even, direction);
    transform(odd, direction);
    const double step = (direction == FftDirection::Forward ? -1.0 : 1.0) * std::numbers::pi / double(half);
    for (size_t i = 0; i < half; ++i) {
        const std::complex<float> turned(std::polar(1.0, step * double(i)) * std::complex<double>(odd[i]));
        signal[i] = even[i] + turned;
        signal[i + half] = even[i] - turned;
    }
}

void transformBack(ComplexSignal& signal) {
    transform(signal, FftDirection::Inverse);
    for (auto& value : signal) value /= float(signal.size());
}

}  // namespace

void makeMinimumPhase(ComplexSignal& signal, float stopBand) {
    transform(signal, FftDirection::Forward);
    const float gain = std::abs(signal[0]);
    for (auto& bin : signal) bin = std::log(std::max(std::abs(bin) / gain, stopBand));
    transformBack(signal);
    for (size_t i = 1; i < signal.size() / 2; ++i) {
        signal[i] *= 2.0f;
        signal[signal.size() - i] = 0.0f;
    }
    transform(signal, FftDirection::Forward);
    for (auto& bin : signal) bin = std::exp(bin);
    transformBack(signal);
}

}  // namespace Zel::H3M
