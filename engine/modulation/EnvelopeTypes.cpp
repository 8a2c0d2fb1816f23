#include "engine/modulation/EnvelopeTypes.h"

#include <cmath>

#include "engine/util/Numbers.h"

namespace Zel::H3M {

float H3EnvelopeTime::toPlain(float x) const {
    if (x < 0.5f) return max * 0.04f * x * x;
    const float t = x - 0.5f;
    return max * std::exp(12.42068f * t * t + 3.0f * t - 4.60517f);
}

float H3EnvelopeTime::toNormalised(float plain) const {
    if (plain <= 0.0f) return 0.0f;
    if (plain >= max) return 1.0f;
    if (plain < max * 0.01f) return std::sqrt(plain * 25.0f / max);
    const float exponent = std::log(plain / max) + 4.60517f;  // solves toPlain's quadratic
    return 0.5f + (std::sqrt(9.0f + 4.0f * 12.42068f * exponent) - 3.0f) / (2.0f * 12.42068f);
}

ShortText H3EnvelopeTime::formatValue(float x) const {
    const float seconds = toPlain(x);
    if (seconds < 0.995f) return formatFixed(seconds * 1000.0f, seconds < 0.0995f ? 1 : 0);
    return formatFixed(seconds, seconds < 9.995f ? 2 : 1);
}

ShortText H3EnvelopeTime::formatUnit(float x) const {
    return toPlain(x) < 0.995f ? "ms" : "s";
}

float H3EnvelopeTime::parseText(std::string_view text, float current) const {
    const auto seconds = parseSeconds(text);
    return seconds ? toNormalised(*seconds) : current;
}

ShortText H3EnvelopeTimeSync::formatValue(float x) const {
    const float sixteenths = toPlain(x);
    return formatFixed(sixteenths, sixteenths < 9.995f ? 2 : 1);
}

}  // namespace Zel::H3M
