/*
 * Formats and parses numbers with std::to_chars and std::from_chars, which ignore the locale. The
 * formatters return ShortText, so long results are cut to its room. The parsers let splitSign take
 * off blanks and one sign, work on the bare digits and put the sign back last; an empty optional
 * means that no number was found.
 */
#include "engine/util/Numbers.h"

#include <charconv>
#include <cmath>
#include <limits>

namespace Zel::H3M {

namespace {

// What the number starts with: blanks skipped, the sign taken off.
struct Signed {
    std::string_view digits;
    bool negative;
};

Signed splitSign(std::string_view text) {
    while (!text.empty() && (text.front() == ' ' || (text.front() >= '\t' && text.front() <= '\r')))
        text.remove_prefix(1);
    const bool negative = !text.empty() && text.front() == '-';
    if (!text.empty() && (negative || text.front() == '+')) text.remove_prefix(1);
    return {text, negative};
}

}  // namespace

ShortText formatFixed(double value, int decimals, bool withSign) {
    // The largest double has 309 digits before the point, which leaves 89 decimals beside a sign
    // and the point.
    char digits[400];
    const auto [end, error] =
        std::to_chars(digits, digits + sizeof(digits), value, std::chars_format::fixed, decimals);
    // signbit also catches negative zero, which prints its own minus and must not get a plus
    // before it.
    ShortText text(withSign && !std::signbit(value) ? "+" : "");
    return text.append({digits, size_t(end - digits)});
}

ShortText formatInteger(int64_t value, bool withSign) {
    char digits[24];
    const auto [end, error] = std::to_chars(digits, digits + sizeof(digits), value);
    ShortText text(withSign && value >= 0 ? "+" : "");
    return text.append({digits, size_t(end - digits)});
}

ShortText formatNumber(const char* format, double value) {
    const std::string_view all(format);
    const size_t percent = all.find('%');
    if (percent == all.npos) return all;
    size_t at = percent + 1;
    const bool withSign = at < all.size() && all[at] == '+';
    if (withSign) ++at;
    // As in printf, 6 decimals unless the format says otherwise, and a point without digits means
    // 0.
    int decimals = 6;
    if (at < all.size() && all[at] == '.') {
        decimals = 0;
        for (++at; at < all.size() && all[at] >= '0' && all[at] <= '9'; ++at)
            decimals = decimals * 10 + all[at] - '0';
    }
    const bool integer = at < all.size() && all[at] == 'd';
    ShortText text(all.substr(0, percent));
    // "%d" cuts the fraction off: 2.9 gives "2".
    text.append(integer ? formatInteger(int64_t(value), withSign) : formatFixed(value, decimals, withSign));
    std::string_view rest = at < all.size() ? all.substr(at + 1) : std::string_view();
    for (; !rest.empty(); rest.remove_prefix(1)) {
        // Behind the number, "%%" stands for one percent sign: "%d%%" with 50 gives "50%".
        if (rest.starts_with("%%")) rest.remove_prefix(1);
        text.append(rest.substr(0, 1));
    }
    return text;
}

ShortText trimTrailingZeros(std::string_view text) {
    // Without this test "100" would shrink to "1".
    if (text.find('.') != text.npos) {
        while (text.ends_with('0')) text.remove_suffix(1);
        if (text.ends_with('.')) return ShortText(text).append("0");
    }
    return text;
}

std::optional<float> parseFloat(std::string_view text) {
    const auto [digits, negative] = splitSign(text);
    // from_chars would accept a minus of its own, so "+-5" and "--5" are turned away here.
    if (digits.empty() || digits.front() == '-') return {};
    float value = 0.0f;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    if (error == std::errc::invalid_argument || std::isnan(value)) return {};
    // from_chars leaves value alone when the number is out of range, so its text has to tell the
    // direction: "1e50" gives infinity, "1e-50" gives 0.
    if (error == std::errc::result_out_of_range) {
        const std::string_view number(digits.data(), size_t(end - digits.data()));
        const bool tiny = number.find("e-") != number.npos || number.find("E-") != number.npos ||
                          number.front() == '0' || number.front() == '.';
        value = tiny ? 0.0f : std::numeric_limits<float>::infinity();
    }
    return negative ? -value : value;
}

std::optional<float> parseDecimal(std::string_view text) {
    std::string number(splitSign(text).digits);
    // The first character must be a digit or a decimal mark, which keeps out "inf", "nan" and a
    // second sign.
    if (number.empty() || number.find_first_of("0123456789.,") != 0) return {};
    // A missing mark is npos, the largest position, so a comma counts when no point comes before
    // it: "1,5" reads as 1.5.
    if (const size_t comma = number.find(','); comma < number.find('.')) number[comma] = '.';
    const auto value = parseFloat(number);
    return value && splitSign(text).negative ? -*value : value;
}

std::optional<int32_t> parseInteger(std::string_view text) {
    const auto [digits, negative] = splitSign(text);
    if (digits.empty() || digits.front() < '0' || digits.front() > '9') return {};
    int64_t value = 0;
    constexpr int64_t limit = std::numeric_limits<int32_t>::max();
    for (const char digit : digits) {
        if (digit < '0' || digit > '9') break;
        // Stopping at limit + 1 keeps long digit runs from overflowing and still lets a negative
        // number reach -2147483648; a positive one is cut to 2147483647 below.
        value = std::min(value * 10 + digit - '0', limit + 1);
    }
    return negative ? int32_t(-value) : int32_t(std::min(value, limit));
}

}  // namespace Zel::H3M
