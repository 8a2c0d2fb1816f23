#include "engine/parameters/EnvelopeTimeTypes.h"

#include <cmath>

namespace Zel::H3M {

namespace {
constexpr float shortestTime = 0.005f;  // positions beyond these two are shown as words
constexpr float longestTime = 0.995f;
}  // namespace

ShortText kxParameterTypeShapeDec::formatValue(float x) const {
    if (x < shortestTime) return "Transient";
    if (x > longestTime) return "Inf";
    return kxParameterTypeExp::formatValue(x);
}

ShortText kxParameterTypeShapeDec::formatUnit(float x) const {
    if (x < shortestTime || x > longestTime) return "";
    return kxParameterTypeExp::formatUnit(x);
}

float kxParameterTypeShapeDec::parseText(std::string_view text, float current) const {
    if (text.starts_with("Transient")) return 0.0f;
    return text.starts_with("Inf") ? 1.0f : kxParameterTypeExp::parseText(text, current);
}

float kxParameterTypeWarpedExp::toPlain(float x) const {
    const float fromMiddle = 2.0f * x - 1.0f;
    return kxParameterTypeExp::toPlain((std::abs(fromMiddle) * fromMiddle + 1.0f) * 0.5f);
}

float kxParameterTypeWarpedExp::toNormalised(float plain) const {
    const float fromMiddle = 2.0f * kxParameterTypeExp::toNormalised(plain) - 1.0f;
    return (std::copysign(std::sqrt(std::abs(fromMiddle)), fromMiddle) + 1.0f) * 0.5f;
}

}  // namespace Zel::H3M
