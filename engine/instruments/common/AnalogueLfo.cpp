#include "engine/instruments/common/AnalogueLfo.h"

#include <utility>

namespace Zel::H3M {

void AnalogueLfo::setShape(int32_t newShape) {
    if (std::exchange(shape, newShape) != newShape && isRandom()) cycle.drawRandom();
}

float AnalogueLfo::valueAt(float phase) const {
    const bool isHigh = (phase < 0.0f) == startsHigh;
    switch (shape) {
        case RampUp:
            return (phase + 1.0f) * 0.5f;
        case RampDown:
            return 1.0f - (phase + 1.0f) * 0.5f;
        case Triangle:
            return startsHigh ? 1.0f - std::abs(phase) : std::abs(phase);
        case Sine:
            return 0.5f + 2.0f * phase * (1.0f - std::abs(phase));
        case Square:
            return isHigh ? 1.0f : 0.0f;
        case PositiveSquare:
            return isHigh ? 1.0f : 0.5f;
        case Rnd1:
            return cycle.random;
        case Rnd2:
            return cycle.smoothRandomAt(phase);
        default:
            return 0.0f;
    }
}

void AnalogueLfo::render(float* out, int32_t count) {
    for (int32_t i = 0; i < count; ++i) out[i] = 2.0f * valueAt(cycle.tick(isRandom())) - 1.0f;
}

}  // namespace Zel::H3M
