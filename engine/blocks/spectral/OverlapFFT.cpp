#include "engine/blocks/spectral/OverlapFFT.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/blocks/spectral/ComplexFft.h"

namespace Zel::H3M {

void OverlapFFT::setSize(int32_t points, int32_t newOverlap) {
    if (size != points) {
        size = points;
        window.resize(size_t(size));
        for (int32_t i = 0; i < size; ++i) {
            // Analysis and synthesis each apply half of the 1 / size that the transforms leave to do.
            window[i] = float((1.0 - std::cos(2.0 * std::numbers::pi * i / size)) * 0.7071f /
                              std::sqrt(double(size)));
        }
    }
    overlap = newOverlap;
    for (int32_t i = 0; i < 4; ++i) {
        frames[i].points.assign(size_t(2 * size), 0.0f);
        frames[i].position = i * size / overlap;
    }
}

void OverlapFFT::process(float** in, float** out, int32_t count, int32_t offset) {
    constexpr int32_t longestRun = 64;
    for (const int32_t end = offset + count; offset < end;) {
        int32_t run = std::min(end - offset, longestRun);  // until a frame is full
        for (int32_t i = 0; i < overlap; ++i) run = std::min(run, size - frames[i].position);

        float sum[longestRun] = {};
        const float* source = in[0] + offset;
        for (int32_t i = 0; i < overlap; ++i) {
            float* points = frames[i].points.data() + 2 * frames[i].position;
            const float* gains = window.data() + frames[i].position;
            for (int32_t j = 0; j < run; ++j) {
                sum[j] += gains[j] * points[2 * j];
                points[2 * j] = gains[j] * source[j];
                points[2 * j + 1] = 0.0f;
            }
            frames[i].position += run;
        }
        std::copy_n(sum, run, out[0] + offset);
        std::copy_n(sum, run, out[1] + offset);
        offset += run;
        for (int32_t i = 0; i < overlap; ++i) {
            if (frames[i].position == size) transform(frames[i]);
        }
    }
}

void OverlapFFT::transform(Frame& frame) {
    float* bins = frame.points.data();
    complexFft(bins, size, FftDirection::Forward);
    processSpectrum(bins, size);
    if (phaseTurn.table && phaseTurn.scale > 0.0f) turnPhases(bins);
    complexFft(bins, size, FftDirection::Inverse);
    frame.position = 0;
}

void OverlapFFT::turnPhases(float* bins) const {
    constexpr float pi = std::numbers::pi_v<float>;
    for (int32_t bin = phaseTurn.firstBin + 1; bin < size; ++bin) {
        float& re = bins[2 * bin];
        float& im = bins[2 * bin + 1];
        const float magnitude = std::sqrt(re * re + im * im);
        float phase = std::atan2(im, re) + phaseTurn.scale * phaseTurn.table[bin];
        if (phase > pi) phase -= 2.0f * pi;
        if (phase < -pi) phase += 2.0f * pi;
        re = magnitude * std::cos(phase);
        im = magnitude * std::sin(phase);
    }
}

}  // namespace Zel::H3M
