#include "engine/parameters/ContinuousTypes.h"

#include <algorithm>
#include <cmath>

#include "engine/util/Numbers.h"

namespace Zel::H3M {

// Linear

ShortText kxParameterTypeFloat::formatValue(float x) const {
    const ShortText text = formatNumber(format, toPlain(x));
    return std::min(min, max) < 0.0f ? withoutSignOfZero(text) : text;
}

float kxParameterTypeFloat::parseText(std::string_view text, float current) const {
    const auto number = parseFloat(text);
    return number ? std::clamp(toNormalised(*number), 0.0f, 1.0f) : current;
}

float kxParameterTypeFloat::toNormalised(float plain) const {
    return min == max ? 0.0f : (plain - min) / (max - min);
}

float kxParameterTypeFloat::clampPlain(float plain) const {
    return std::clamp(plain, std::min(min, max), std::max(min, max));
}

float kxParameterTypeFloat::nudge(float x, int32_t clicks, int32_t mode) const {
    return std::clamp(x + float(clicks) * (mode == 2 ? 0.05f : 0.005f), 0.0f, 1.0f);
}

// Powers

float kxParameterTypeSquared::toNormalised(float plain) const {
    return std::sqrt(std::max(kxParameterTypeFloat::toNormalised(plain), 0.0f));
}

float kxParameterTypeBiSquared::toPlain(float x) const {
    const float y = 2.0f * x - 1.0f;
    return y * std::abs(y) * max;
}

float kxParameterTypeBiSquared::toNormalised(float plain) const {
    return 0.5f + 0.5f * std::copysign(std::min(1.0f, std::sqrt(std::abs(plain) / max)), plain);
}

float kxParameterTypePower::toPlain(float x) const {
    return min + (max - min) * std::pow(x, exponent);
}

float kxParameterTypePower::toNormalised(float plain) const {
    return std::pow(std::max(kxParameterTypeFloat::toNormalised(plain), 0.0f), 1.0f / exponent);
}

// Exponential

namespace {

// A value scaled by thousands until it has one to three digits before the point.
struct Scaled {
    float value;
    int32_t thousands;  // -4 to 4: how often it was divided by 1000
};

Scaled scaleByThousands(float value) {
    int32_t thousands = 0;
    for (; value < 0.9995f && thousands > -4; --thousands) value *= 1000.0f;
    for (; value > 999.5f && thousands < 4; ++thousands) value *= 0.001f;
    return {value, thousands};
}

ShortText formatThreeDigits(float value) {
    return formatFixed(value, value < 9.995f ? 2 : value < 99.95f ? 1 : 0);
}

// Reads "1.5k", "1k5" or "1500 Hz"; 0 when there is no number.
double parseWithPrefix(std::string_view text) {
    constexpr std::string_view marks = ".,kMGTmunp";
    constexpr int32_t exponents[] = {0, 0, 3, 6, 9, 12, -3, -6, -9, -12};
    double number = 0.0;
    double place = 0.0;  // of the next digit after the point or the letter; 0 before it
    double exponent = 0.0;
    for (const char character : text) {
        if (character >= '0' && character <= '9') {
            number = place == 0.0 ? number * 10.0 + (character - '0') : number + (character - '0') * place;
            place *= 0.1;
        } else if (const size_t mark = marks.find(character); mark != marks.npos) {
            exponent += exponents[mark];
            if (place == 0.0) place = 0.1;
        }
    }
    return number * std::pow(10.0, exponent);
}

}  // namespace

kxParameterTypeExp::kxParameterTypeExp(float min, float max, const char* unit, const char* format)
    : kxParameterTypeFloat(min, max, format, unit), ratioLog(std::log(max / min)) {}

float kxParameterTypeExp::toPlain(float x) const {
    return min * std::exp(ratioLog * x);
}

ShortText kxParameterTypeExp::formatValue(float x) const {
    return format ? formatNumber(format, toPlain(x)) : formatThreeDigits(scaleByThousands(toPlain(x)).value);
}

ShortText kxParameterTypeExp::formatUnit(float x) const {
    constexpr std::string_view prefixes[] = {"p", "n", "u", "m", "", "k", "M", "G", "T"};
    ShortText text;
    if (!format) text.append(prefixes[scaleByThousands(toPlain(x)).thousands + 4]);
    return text.append(unit ? unit : "");
}

float kxParameterTypeExp::toNormalised(float plain) const {
    return std::log(clampPlain(plain) / min) / ratioLog;
}

float kxParameterTypeExp::parseText(std::string_view text, float current) const {
    // The "m" of a unit such as "ms" is no prefix, and seconds count as a thousand of them.
    const bool formatHasUnit = format && std::string_view(format).ends_with(" ms");
    const std::string_view ownUnit = formatHasUnit ? "ms" : unit ? unit : "";
    const size_t unitStart = ownUnit.empty() ? text.npos : text.rfind(ownUnit);
    const bool isInSeconds = ownUnit == "ms" && unitStart == text.npos && text.find('s') != text.npos;
    const auto number = float(parseWithPrefix(text.substr(0, unitStart)) * (isInSeconds ? 1000.0 : 1.0));
    if (!(number > 0.0f)) return current;
    // A number outside the range may mean the next larger or smaller unit: 5 on a scale from 20 Hz is 5 kHz.
    for (const float value : {number, number * 1000.0f, number * 0.001f})
        if (std::abs(value - clampPlain(value)) < 0.005f * value)
            return toNormalised(value);  // texts are rounded
    return toNormalised(number);
}

// Seconds

namespace {
constexpr float straightEnd = 0.02f;     // x where a time that starts at 0 begins to rise exponentially
constexpr float shortestShown = 0.995f;  // seconds; shorter ones are shown in milliseconds
}  // namespace

kxParameterTypeSec::kxParameterTypeSec(float min, float max) : kxParameterTypeFloat(min, max, nullptr) {
    if (min > 0.0f) {
        ratioLog = std::log(max / min);
    } else {
        slope = max * 0.001f / straightEnd;
        ratioLog = std::log(1000.0f) / (1.0f - straightEnd);
        this->min = max * std::exp(-ratioLog);
    }
}

float kxParameterTypeSec::toPlain(float x) const {
    return x < straightEnd && slope > 0.0f ? slope * x : min * std::exp(ratioLog * x);
}

ShortText kxParameterTypeSec::formatValue(float x) const {
    const float seconds = toPlain(x);
    return seconds < shortestShown ? formatFixed(seconds * 1000.0f, 0) : formatThreeDigits(seconds);
}

ShortText kxParameterTypeSec::formatUnit(float x) const {
    return toPlain(x) < shortestShown ? "ms" : "s";
}

float kxParameterTypeSec::toNormalised(float plain) const {
    if (plain <= 0.0f) return 0.0f;
    if (plain < slope * straightEnd) return plain / slope;
    return std::log(std::clamp(plain, min, max) / min) / ratioLog;
}

float kxParameterTypeSec::parseText(std::string_view text, float current) const {
    const auto seconds = parseSeconds(text);
    return seconds ? toNormalised(*seconds) : current;
}

std::optional<float> parseSeconds(std::string_view text) {
    const auto number = parseFloat(text);
    if (!number || text.find('m') == text.npos) return number;
    return *number * 0.001f;
}

// Resonance

ShortText kxParameterTypeQ::formatValue(float x) const {
    return formatNumber(format, 1.0f / (2.0f - 1.9f * x));
}

float kxParameterTypeQ::parseText(std::string_view text, float current) const {
    const auto number = parseFloat(text);
    return number ? (2.0f - 1.0f / std::clamp(*number, min, max)) / 1.9f : current;
}

// Decibels

namespace {
constexpr float silence = -200.0f;  // dB
}

float kxParameterTypedB::toPlain(float x) const {
    return x < 1e-20f ? silence : 40.0f * std::log10(x) + max;
}

ShortText kxParameterTypedB::formatValue(float x) const {
    const float level = toPlain(x);
    return level < min ? "-Inf" : withoutSignOfZero(formatNumber(format, level));
}

float kxParameterTypedB::toNormalised(float plain) const {
    return plain < min ? 0.0f : std::pow(10.0f, (std::min(plain, max) - max) * 0.025f);
}

float kxParameterTypeLin_dB::toPlain(float x) const {
    return x < 1e-20f ? silence : 20.0f * std::log10(x) + max;
}

float kxParameterTypeLin_dB::toNormalised(float plain) const {
    return plain < min ? 0.0f : std::pow(10.0f, (std::min(plain, max) - max) * 0.05f);
}

// Panorama

ShortText kxParameterTypePan::formatValue(float x) const {
    const auto distance = int32_t(std::abs(x - 0.5f) * max + 0.5f);
    const std::string_view letters = format;
    if (distance == 0) return ShortText("<").append(letters.substr(1, 1)).append(">");
    return ShortText(letters.substr(x > 0.5f ? 2 : 0, 1)).append(" ").append(formatInteger(distance));
}

float kxParameterTypePan::parseText(std::string_view text, float current) const {
    while (!text.empty() && text.front() == ' ') text.remove_prefix(1);
    const char side = text.empty() ? format[1] : text.front();
    const bool left = side == '-' || (side | 0x20) == (format[0] | 0x20);
    const bool bareNumber = (side >= '0' && side <= '9') || side == '.';
    if (!text.empty() && !bareNumber) text.remove_prefix(1);
    const float distance = std::clamp(parseFloat(text).value_or(0.0f), 0.0f, max * 0.5f) / max;
    return left ? 0.5f - distance : 0.5f + distance;
}

}  // namespace Zel::H3M
