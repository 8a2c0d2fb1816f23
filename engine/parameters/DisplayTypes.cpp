#include "engine/parameters/DisplayTypes.h"

#include <algorithm>
#include <cmath>

#include "engine/util/Numbers.h"

namespace Zel::H3M {

ShortText kxParameterTypeModSourceMix::formatValue(float x) const {
    const auto second = int32_t(100.0f * x + 0.5f);
    return formatInteger(100 - second).append(":").append(formatInteger(second));
}

float kxParameterTypeModSourceMix::parseText(std::string_view text, float current) const {
    const auto first = parseFloat(text);
    return first ? 1.0f - std::clamp(*first * 0.01f, 0.0f, 1.0f) : current;
}

ShortText kxParameterTypeDelayRatio::formatValue(float x) const {
    return x > 0.5f ? formatNumber("100:%.0f", 150.0f - 100.0f * x)
                    : formatNumber("%.0f:100", 100.0f * x + 50.0f);
}

float kxParameterTypeDelayRatio::parseText(std::string_view text, float current) const {
    if (text.find_first_not_of(' ') == text.npos) return 0.5f;
    const auto left = parseFloat(text);
    if (!left) return current;
    const size_t colon = text.find(':');
    const float right = colon == text.npos ? 100.0f : parseFloat(text.substr(colon + 1)).value_or(100.0f);
    float x = *left;
    if (*left >= right && *left > 0.1f) x = 1.5f - right / *left;
    if (*left < right && right > 0.1f) x = *left / right - 0.5f;
    return x > 0.0f ? std::min(x, 1.0f) : 0.0f;
}

ShortText kxParameterTypeStyleMix::formatValue(float x) const {
    const float firstShare = x < 0.5f ? 100.0f : 100.0f - (x - 0.5f) * 200.0f;
    const float secondShare = x < 0.5f ? x * 200.0f : 100.0f;
    return ShortText(first)
        .append(formatNumber(":%.0f%% ", firstShare))
        .append(second)
        .append(formatNumber(":%.0f%%", secondShare));
}

float kxParameterTypeStyleMix::parseText(std::string_view text, float current) const {
    const size_t firstColon = text.find(':'), lastColon = text.rfind(':');
    if (firstColon == lastColon) return kxParameterTypeFloat::parseText(text, current);
    const auto firstShare = parseFloat(text.substr(firstColon + 1)),
               secondShare = parseFloat(text.substr(lastColon + 1));
    if (!firstShare || !secondShare) return current;
    return std::clamp(0.5f + (*secondShare - *firstShare) / 200.0f, 0.0f, 1.0f);
}

ShortText kxParameterTypeTorvelLFOFade::formatValue(float x) const {
    if (x > 0.505f) return formatNumber("%.2fs fadein", (x - 0.5f) * 40.0f);
    if (x < 0.495f) return formatNumber("%.2fs fadeout", 80.0f * x * x);
    return "No Fade";
}

float kxParameterTypeTorvelLFOFade::parseText(std::string_view text, float current) const {
    const auto seconds = parseSeconds(text);
    if (!seconds) return text.starts_with("No") ? 0.5f : current;
    const float length = std::clamp(*seconds, 0.0f, 20.0f);
    // A bare time keeps the direction, and a bare 0 is no fade.
    const bool keepsOut = text.find("in") == text.npos && current < 0.495f && length > 0.0f;
    const bool isOut = text.find("out") != text.npos || keepsOut;
    return isOut ? std::sqrt(length / 80.0f) : 0.5f + length / 40.0f;
}

}  // namespace Zel::H3M
