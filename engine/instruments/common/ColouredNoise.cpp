#include "engine/instruments/common/ColouredNoise.h"

#include <cmath>

#include "engine/core/Noise.h"

namespace Zel::H3M::Granular {

namespace {
// The three-pole economy pink filter; its fourth term is white noise itself.
constexpr float pinkFeedback[] = {0.99765f, 0.963f, 0.57f, 0.0f};
constexpr float pinkGains[] = {0.099046f, 0.2965164f, 1.0526913f, 0.1848f};
}  // namespace

void ColouredNoise::reset() {
    poles[0] = 0.01f;
    poles[1] = poles[2] = poles[3] = walk = 0.0f;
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
        buffer[i] = (poles[0] + poles[1] + poles[2] + poles[3]) * 0.125f;
        for (int32_t pole = 0; pole < 4; ++pole)
            poles[pole] = pinkGains[pole] * whiteNoise() + pinkFeedback[pole] * poles[pole];
    }
}

}  // namespace Zel::H3M::Granular
