/*
 * Turns white noise into one of four colours, one sample per call. Pink adds up three leaky
 * averages and some of the input; blue and violet subtract low-passed noise from the input, which
 * leaves the highs.
 */
#include "engine/blocks/oscillators/NoiseColourFilter.h"

#include "engine/blocks/filters/OnePole.h"
#include "engine/core/Noise.h"

namespace Zel::H3M {

void NoiseColourFilter::start(int32_t newColour, float sampleRate) {
    *this = NoiseColourFilter();
    // Must follow the reset above, which sets the colour back to White.
    colour = newColour;
    const float blue[] = {10900.0f, 2570.0f, 414.0f};
    for (int i = 0; i < 3; ++i) low[i].coefficient = onePoleCoefficient(blue[i] / sampleRate);
    // Violet uses the first low-pass alone, so only that one is changed.
    if (colour == Violet) low[0].coefficient = onePoleCoefficient(20000.0f / sampleRate);
}

float NoiseColourFilter::pink(float white) {
    pinkStates[0] = 0.99765f * pinkStates[0] + 0.099046f * white;
    pinkStates[1] = 0.963f * pinkStates[1] + 0.2965164f * white;
    pinkStates[2] = 0.57f * pinkStates[2] + 1.0526913f * white;
    return (pinkStates[0] + pinkStates[1] + pinkStates[2] + 0.1848f * white) * 0.312f;
}

float NoiseColourFilter::next() {
    const float white = whiteNoise();
    switch (colour) {
        case Pink:
            return pink(white);
        case Blue:
            // Three high-passes with different corners add up to the rising slope.
            return 2.0808096f * (white - low[0].process(white)) +
                   0.34130466f * (white - low[1].process(white)) +
                   0.16313572f * (white - low[2].process(white)) + 0.13530478f * white;
        case Violet:
            return 5.8f * (white - low[0].process(white));
        default:
            // White, and also a number that is no colour.
            return white;
    }
}

}  // namespace Zel::H3M
