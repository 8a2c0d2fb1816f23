/*
 * Converts scratch curves to and from text. Reading consumes the view value by value, first the
 * number of points and then three values for each, and writing produces the same order.
 */
#include "engine/instruments/classic/scratcher/ScratchCurve.h"

#include <algorithm>
#include <cmath>

#include "engine/util/Numbers.h"

namespace Zel::H3M {

namespace {

float takeValue(std::string_view& text) {
    constexpr size_t longestValue = 31;
    const size_t length = std::min({text.find_first_of(",\n"), text.size(), longestValue});
    const float value = parseFloat(text.substr(0, length)).value_or(0.0f);
    // Skips a whole run of separators, so two commas in a row don't count as an empty value.
    text.remove_prefix(std::min(text.find_first_not_of(", \t\n", length), text.size()));
    return std::isfinite(value) ? value : 0.0f;
}

std::string textOf(float value) {
    return trimTrailingZeros(formatFixed(value, 4)).string();
}

}  // namespace

std::optional<ScratchCurve> ScratchCurve::fromText(std::string_view text) {
    // Rounds to the nearest whole number, so 2.6 means 3 points.
    const float count = std::trunc(takeValue(text) + 0.5f);
    if (count < 1.0f || count > float(maxPoints)) return {};
    ScratchCurve curve{std::vector<Point>(size_t(count))};
    // Braces evaluate their entries from left to right, which makes the three calls read x, y and
    // bend in that order.
    for (Point& point : curve.points) point = {takeValue(text), takeValue(text), takeValue(text)};
    return curve;
}

std::string ScratchCurve::toText() const {
    std::string text = formatInteger(int64_t(points.size())).string();
    const char* lineBreak = "\n";
    for (const Point& point : points) {
        text += lineBreak + textOf(float(point.x)) + ", " + textOf(point.y) + ", " + textOf(point.bend);
        lineBreak = "\r\n";
    }
    return text;
}

}  // namespace Zel::H3M
