#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <limits>
#include <string_view>

namespace Zel::H3M {

// The beats that a note value lasts, as lists of choices name it: "1/8", or "8" for short, is an eighth, "8T"
// its triplet, "8D" a dotted one, and "5/4" lasts five quarters. A "Bar" has four beats, "1.5 Bars" have six,
// and "0" is no time at all. Any other text gives NaN, or infinity.
constexpr double beatsOfNote(std::string_view name) {
    if (name == "0") return 0.0;
    if (name == "Bar") return 4.0;
    if (name.find("Bar") != name.npos) return 4.0 * (name[0] - '0') + (name.substr(1, 2) == ".5" ? 2.0 : 0.0);
    double numbers[2] = {}, factor = 1.0;
    size_t place = 0;
    for (const char letter : name) {
        if (letter == '/')
            place = 1;
        else if (letter == 'T' || letter == 't')
            factor = 2.0 / 3.0;
        else if (letter == 'D' || letter == 'd')
            factor = 1.5;
        else if (letter >= '0' && letter <= '9')
            numbers[place] = 10.0 * numbers[place] + (letter - '0');
        else
            return std::numeric_limits<double>::quiet_NaN();
    }
    const double share = place == 1 ? numbers[0] / numbers[1] : 1.0 / numbers[0];
    return 4.0 * share * factor;
}

constexpr size_t countOfNotes(std::string_view list) {
    return size_t(std::ranges::count(list, '|')) + 1;
}

// For a list such as "1/4|1/4T|1/8", what `law` makes of each note's beats.
template <size_t count, class Law>
constexpr auto valuesOfNotes(std::string_view list, Law law) {
    std::array<decltype(law(1.0)), count> values{};
    for (auto& value : values) {
        value = law(beatsOfNote(list.substr(0, list.find('|'))));
        list.remove_prefix(std::min(list.find('|'), list.size() - 1) + 1);
    }
    return values;
}

template <size_t count, class Number = double>
constexpr std::array<Number, count> beatsOfNotes(std::string_view list) {
    return valuesOfNotes<count>(list, [](double beats) { return Number(beats); });
}

// The choices of synced modulators.
inline constexpr std::string_view longNotesFirst =
    "8/4|6/4|5/4|4/4|7/8|3/4|5/8|2/4|1/4D|1/2T|1/4|1/8D|1/4T|1/8|1/16D|1/8T|1/16|1/32D|1/16T|1/32|1/64D|"
    "1/32T|1/64";

}  // namespace Zel::H3M
