#include <vector>

#include "benchmarks/Row.h"
#include "engine/blocks/spectral/ComplexFft.h"
#include "engine/blocks/spectral/OverlapFFT.h"

using namespace Zel::H3M;

namespace {

struct Untouched : OverlapFFT {
    void processSpectrum(float*, int32_t) override {}
};

// A forward and an inverse FFT for every 2048 frames.
const Row transformPair("blocks/complexFft, 2048 there and back", [](Measurement& row) {
    constexpr int32_t size = 2048;
    std::vector<float> data(2 * size);
    int32_t position = 0;
    row.play([&](float* left, float*, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) std::swap(left[i], data[2 * (position + i)]);
        position += frames;
        if (position < size) return;
        position = 0;
        complexFft(data.data(), size, FftDirection::Forward);
        complexFft(data.data(), size, FftDirection::Inverse);
        for (float& x : data) x *= 1.0f / size;
    });
});

const Row overlap("blocks/OverlapFFT, 2048 points, 4 frames", [](Measurement& row) {
    Untouched spectrum;
    spectrum.setSize(2048, 4);
    row.play([&](float* left, float* right, int32_t frames) {
        float* channels[] = {left, right};
        spectrum.process(channels, channels, frames, 0);
    });
});

}  // namespace
