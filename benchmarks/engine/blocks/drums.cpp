/*
 * Measures two building blocks of drum sounds, each kept outside the processing function so that
 * its state lasts from block to block.
 */
#include "benchmarks/Row.h"
#include "engine/blocks/drums/DrumFilter.h"
#include "engine/blocks/drums/SineTriple.h"

using namespace Zel::H3M;

namespace {

const Row drumFilter("blocks/DrumFilter, stereo", [](Measurement& row) {
    DrumFilter filter;
    filter.setup({.cutoff = 0.6f, .resonance = 0.5f, .envelopeDepth = 1.0f});
    row.play([&](float* left, float* right, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) {
            // Both block sizes are multiples of 8, so the updates stay evenly spaced across block
            // borders.
            if (i % 8 == 0) filter.updateCoefficients();
            filter.processStereo(left[i], right[i], true);
        }
    });
});

const Row sineTriple("blocks/SineTriple", [](Measurement& row) {
    SineTriple sines;
    row.play([&](float* left, float* right, int32_t frames) {
        sines.wrap();
        for (int32_t i = 0; i < frames; ++i)
            left[i] = sines.tick(0.001f, 0.002f, 0.5f, 0.003f, 0.3f, right[i]);
    });
});

}  // namespace
