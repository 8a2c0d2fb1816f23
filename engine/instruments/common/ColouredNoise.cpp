#include "engine/instruments/common/ColouredNoise.h"

#include <cmath>

#include "engine/blocks/maths/Noise4.h"

namespace Zel::H3M::Granular {

namespace {
// The three-pole economy pink filter; its fourth term is white noise itself.
constexpr Float4 pinkFeedback = {0.99765f, 0.963f, 0.57f, 0.0f};
constexpr Float4 pinkGains = {0.099046f, 0.2965164f, 1.0526913f, 0.1848f};
}  // namespace

void ColouredNoise::reset() {
    poles = Float4{0.01f};
    walk = 0.0f;
}

void ColouredNoise::render(float* buffer, int32_t count) {
    if (colour == Brown) return renderBrown(buffer, count);
    if (colour == Pink) return renderPink(buffer, count);
    if (colour != White) return;
    fillWhiteNoise(buffer, count);
    for (int32_t i = 0; i < count; ++i) buffer[i] *= 0.5f;
}

void ColouredNoise::renderBrown(float* buffer, int32_t count) {
    fillWhiteNoise(buffer, count);
    for (int32_t i = 0; i < count; ++i) {
        walk += 0.1f * buffer[i];
        if (std::abs(walk) > 1.0f) walk -= 0.2f * buffer[i];
        buffer[i] = walk;
    }
}

void ColouredNoise::renderPink(float* buffer, int32_t count) {
    for (int32_t i = 0; i < count; ++i) {
        buffer[i] = sumOfLanes(poles) * 0.125f;
        poles = pinkGains * whiteNoise4() + pinkFeedback * poles;
    }
}

}  // namespace Zel::H3M::Granular
