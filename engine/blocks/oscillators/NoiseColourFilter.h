/*
 * Holds the colour and filter memory of one noise source, which start() must set before next() is
 * called.
 */
#pragma once

#include <cstdint>

namespace Zel::H3M {

// Noise from dark to bright.
class NoiseColourFilter {
public:
    enum Colour : int32_t { Pink, White, Blue, Violet };

    void start(int32_t newColour, float sampleRate);
    float next();

private:
    struct LowPass {
        float coefficient = 0.0f;
        float state = 0.0f;

        // Moves the state towards x by the given share: 0 holds it, 1 copies x.
        float process(float x) { return state += (x - state) * coefficient; }
    };

    float pink(float white);

    int32_t colour = White;
    LowPass low[3];
    float pinkStates[3] = {};
};

}  // namespace Zel::H3M
