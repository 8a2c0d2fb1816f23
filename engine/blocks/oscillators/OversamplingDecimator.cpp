/*
 * Holds the low-pass coefficients and chooses a set for the oversampling factor. process()
 * multiplies each entry by the four lanes of one past output sample, newest first, and sums the
 * lanes. The number of taps must not exceed the eight entries of the history.
 */
#include "engine/blocks/oscillators/OversamplingDecimator.h"

namespace Zel::H3M {

namespace {

constexpr Float4 fourfold[] = {
    {0.1897087f, 0.1255976f, 0.06497467f, 0.02410883f},
    {0.09999483f, 0.186481f, 0.2351371f, 0.2335321f},
    {-0.07021283f, -0.090808f, -0.06578703f, 0.004898219f},
    {0.03906736f, 0.04414867f, 0.02150181f, -0.02360358f},
    {-0.01972068f, -0.02127768f, -0.008277157f, 0.0161025f},
    {0.008970577f, 0.007086282f, 0.001751775f, -0.009156776f},
};
constexpr Float4 fourfoldAt48k[] = {
    {0.1714763f, 0.1101745f, 0.05551732f, 0.01998564f},
    {0.1266027f, 0.1991078f, 0.2319754f, 0.2190736f},
    {-0.07795566f, -0.08046433f, -0.03981341f, 0.03704883f},
    {0.03895601f, 0.03087465f, -0.0002713221f, -0.04372926f},
    {-0.01625744f, -0.01035465f, 0.006200492f, 0.0268044f},
    {0.005439481f, 0.001013125f, -0.004859785f, -0.01252424f},
};
// Only lanes 0 and 2 count, so the two waves of a sample belong there. The fourth value is left
// out and thus 0.
constexpr Float4 twofold[] = {
    {0.2193221f, 0.0f, 0.05493801f},  {0.3905441f, 0.0f, 0.4040733f},       {-0.1411699f, 0.0f, 0.1225174f},
    {0.0296769f, 0.0f, -0.1416378f},  {0.0131122f, 0.0f, 0.09884681f},      {-0.02012158f, 0.0f, -0.0546568f},
    {0.02086093f, 0.0f, 0.02795733f}, {-0.007805961f, 0.0f, -0.004457009f},
};

}  // namespace

void OversamplingDecimator::prepare(float sampleRate, int32_t factor) {
    *this = OversamplingDecimator();
    // With another factor taps stays 0, and process() returns the first lane unfiltered.
    if (factor == 4) {
        coefficients = sampleRate == 48000.0f ? fourfoldAt48k : fourfold;
        taps = 6;
    } else if (factor == 2) {
        coefficients = twofold;
        taps = 8;
    }
}

}  // namespace Zel::H3M
