#pragma once

#include <cstdint>

#include "engine/blocks/maths/Float4.h"

namespace Zel::H3M::Granular {

// White, brown or pink noise, rendered a block at a time. Audio thread.
class ColouredNoise {
public:
    enum Colour : int32_t { White, Brown, Pink };

    void setColour(int32_t newColour) { colour = newColour; }  // any other value renders nothing
    void reset();                                              // keeps the colour
    void render(float* buffer, int32_t count);                 // overwrites the buffer

private:
    void renderBrown(float* buffer, int32_t count);
    void renderPink(float* buffer, int32_t count);

    int32_t colour = White;
    Float4 poles{};     // states of the pink filter
    float walk = 0.0f;  // the brown noise's random walk, -1 to 1
};

}  // namespace Zel::H3M::Granular
