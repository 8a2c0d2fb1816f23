#include "engine/blocks/reverb/DelaySwing.h"

#include <algorithm>
#include <cmath>

namespace Zel::H3M {

void DelaySwing::setSpeedAndDepth(float hertz, float depth) {
    const float halfRate = 0.5f * sampleRate;
    wanted.amplitude = int32_t(std::sqrt(hertz) * depth * halfRate / hertz);
    wanted.velocity = wanted.amplitude * hertz / halfRate;
    wanted.increment = hertz / halfRate;
    if (current.increment == 0.0) {
        current = wanted;
        velocity = current.velocity;
    }
}

void DelaySwing::restart() {
    current = wanted;
    velocity = current.velocity;
    middle = float(current.amplitude);
    phase = offset = 0.0;
}

void DelaySwing::step() {
    phase += current.increment;
    if (phase > 1.0) {
        phase -= 1.0;
        if (offset > current.amplitude * 0.5) {  // at the far end: back from there, at the new speed
            offset = current.amplitude;
            velocity = -current.velocity * wanted.increment / current.increment;
            current.increment = wanted.increment;
        } else {
            current = wanted;
            offset = 0.0;
            velocity = current.velocity;
        }
    }
    offset += 4.0 * std::min(phase, 1.0 - phase) * velocity;

    const auto amplitude = float(current.amplitude);
    if (middle < amplitude) middle += 0.1f;
    if (middle > amplitude) middle -= 0.1f;
}

float DelaySwing::getOffset() const {
    return std::clamp(float(offset), 0.0f, longest);
}

float DelaySwing::getAverageOffset() const {
    return 0.5f * std::min(float(wanted.amplitude), longest);
}

float DelaySwing::getOppositeOffset() const {
    return std::clamp(middle - getOffset(), 0.0f, longest);
}

}  // namespace Zel::H3M
