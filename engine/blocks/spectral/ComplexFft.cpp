/*
 * Computes a radix-2 FFT in place. The points are first put into bit-reversed order, then passes
 * join neighbouring transforms of 1, 2, 4 and more points until one is left. All passes read their
 * factors from one constant table, built at compile time; the sums run in double and are stored as
 * float.
 */
#include "engine/blocks/spectral/ComplexFft.h"

#include <utility>

#include "engine/blocks/maths/ConstantMaths.h"

namespace Zel::H3M {

namespace {

// The twiddle factors of a pass that combines transforms of span points stand from index span on: exp(-i pi j
// / span).
struct Twiddles {
    double real[largestFft] = {};
    double imaginary[largestFft] = {};

    constexpr Twiddles() {
        // Spans 1, 2, 4 and so on take as many entries each, so they fill the indices from 1
        // without overlapping.
        for (int32_t span = 1; span < largestFft; span *= 2) {
            const double step = ConstantMaths::pi / span;
            const double sine = -ConstantMaths::sine(step);
            const double cosineLess1 = ConstantMaths::sine(step + ConstantMaths::pi / 2) - 1.0;
            double re = 1.0, im = 0.0;
            for (int32_t j = 0; j < span; ++j) {
                real[span + j] = re;
                imaginary[span + j] = im;
                // The imaginary part needs the real part from before this rotation.
                const double previous = re;
                re = re + re * cosineLess1 - im * sine;
                im = im + im * cosineLess1 + previous * sine;
            }
        }
    }
};
constinit const Twiddles twiddles;

void reverseBits(float* data, int32_t points) {
    for (int32_t i = 1, reversed = 0; i < points; ++i) {
        // Adds one from the top bit, carrying downwards: for 8 points, reversed runs through 4, 2,
        // 6, 1, 5, 3, 7.
        int32_t bit = points >> 1;
        for (; reversed & bit; bit >>= 1) reversed ^= bit;
        reversed ^= bit;
        // Swaps each pair once; a second swap would undo the first.
        if (i < reversed) {
            std::swap(data[2 * i], data[2 * reversed]);
            std::swap(data[2 * i + 1], data[2 * reversed + 1]);
        }
    }
}

// Combines neighbouring transforms of span points each.
template <FftDirection direction>
void joinTransforms(float* data, int32_t points, int32_t span) {
    const double* real = twiddles.real + span;
    const double* imaginary = twiddles.imaginary + span;
    for (int32_t start = 0; start < points; start += 2 * span) {
        float* first = data + 2 * start;
        float* second = first + 2 * span;
        for (int32_t j = 0; j < span; ++j) {
            const double wr = real[j];
            // The inverse turns the other way, so it takes the conjugate factor.
            const double wi = direction == FftDirection::Forward ? imaginary[j] : -imaginary[j];
            const double re = wr * second[2 * j] - wi * second[2 * j + 1];
            const double im = wr * second[2 * j + 1] + wi * second[2 * j];
            // Both results need the old first point, so it is copied before being overwritten.
            const double firstRe = first[2 * j], firstIm = first[2 * j + 1];
            second[2 * j] = float(firstRe - re);
            second[2 * j + 1] = float(firstIm - im);
            first[2 * j] = float(firstRe + re);
            first[2 * j + 1] = float(firstIm + im);
        }
    }
}

}  // namespace

void complexFft(float* data, int32_t points, FftDirection direction) {
    reverseBits(data, points);
    for (int32_t span = 1; span < points; span *= 2) {
        // Choosing the direction here keeps the choice out of the inner loop.
        if (direction == FftDirection::Forward) {
            joinTransforms<FftDirection::Forward>(data, points, span);
        } else {
            joinTransforms<FftDirection::Inverse>(data, points, span);
        }
    }
}

}  // namespace Zel::H3M
