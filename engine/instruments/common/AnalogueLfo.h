#pragma once

#include <cstdint>

#include "engine/instruments/common/LfoCycle.h"

namespace Zel::H3M {

// The one LFO that all voices of a J106 or an SH101 share. Audio thread.
class AnalogueLfo {
public:
    enum Shape : int32_t { RampUp, RampDown, Triangle, Sine, Square, PositiveSquare, Rnd1, Rnd2 };
    // The triangle and the squares of one are those of the other upside down.
    enum class Polarity { SquareStartsLow, SquareStartsHigh };

    explicit AnalogueLfo(Polarity polarity) : startsHigh(polarity == Polarity::SquareStartsHigh) {}

    void setShape(int32_t newShape);  // any other shape stays at -1
    int32_t getShape() const { return shape; }
    void render(float* out, int32_t count);  // -1 to 1

    LfoCycle cycle;

private:
    bool isRandom() const { return shape == Rnd1 || shape == Rnd2; }
    float valueAt(float phase) const;  // 0 to 1

    bool startsHigh;
    int32_t shape = Sine;
};

}  // namespace Zel::H3M
