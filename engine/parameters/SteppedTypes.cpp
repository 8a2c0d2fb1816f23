#include "engine/parameters/SteppedTypes.h"

#include <algorithm>
#include <atomic>
#include <cmath>

#include "engine/util/Numbers.h"

namespace Zel::H3M {

ShortText kxParameterTypeInt::formatValue(float x) const {
    return withoutSignOfZero(formatNumber(format, toStep(x)));
}

float kxParameterTypeInt::parseText(std::string_view text, float current) const {
    return fromStep(parseInteger(text).value_or(toStep(current)));
}

float kxParameterTypeInt::nudge(float x, int32_t clicks, int32_t mode) const {
    return fromStep(toStep(x) + clicks * (mode == 2 ? largeStep : 1));
}

float kxParameterTypeOnOff::parseText(std::string_view text, float current) const {
    return text.find_first_of("123456789Nn") != text.npos ? 1.0f : 0.0f;  // the n of "On"
}

ShortText kxParameterTypeOff123::formatValue(float x) const {
    const int32_t step = toStep(x);
    return step > firstStep ? formatInteger(step) : format;
}

float kxParameterTypeOff123::parseText(std::string_view text, float current) const {
    return fromStep(parseInteger(text).value_or(0));  // the word has no number
}

// Note names

namespace {

std::atomic<int32_t> octaveOfMiddleC{3};

constexpr std::string_view noteNames[] = {"C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"};

// Semitones above C of the letters a to g.
constexpr int32_t semitones[] = {9, 11, 0, 2, 4, 5, 7};

}  // namespace

void kxParameterTypeNote::setOctaveOfMiddleC(int32_t octave) {
    octaveOfMiddleC.store(octave, std::memory_order_relaxed);
}

int32_t kxParameterTypeNote::getOctaveOfMiddleC() {
    return octaveOfMiddleC.load(std::memory_order_relaxed);
}

ShortText kxParameterTypeNote::formatValue(float x) const {
    const int32_t note = toStep(x);
    const int32_t octave = getOctaveOfMiddleC();
    if (note < 0 || note > 127) return "-";
    if (octave == 0) return formatInteger(note);
    return ShortText(noteNames[note % 12]).append(formatInteger(octave + note / 12 - 5));
}

float kxParameterTypeNote::parseText(std::string_view text, float current) const {
    while (!text.empty() && text.front() == ' ') text.remove_prefix(1);
    if (text == "-") return firstStep < 0 ? 0.0f : 1.0f;  // the step that is shown as "-"
    const char letter = text.empty() ? '\0' : char(text.front() | 0x20);
    if (letter < 'a' || letter > 'g') {
        const auto note = parseInteger(text);
        return note && *note > -99 ? fromStep(*note) : current;
    }
    int32_t note = semitones[letter - 'a'];
    text.remove_prefix(1);
    if (text.starts_with('#')) ++note;
    if (text.starts_with('b')) --note;
    if (text.starts_with('#') || text.starts_with('b')) text.remove_prefix(1);
    const auto octave = parseInteger(text);
    if (!octave || *octave <= -99) return current;
    const int32_t shown = getOctaveOfMiddleC();
    return fromStep(note + 12 * (std::min(*octave, 99) + 5 - (shown == 0 ? 3 : shown)));
}

// Choices

namespace {

bool isBlank(char character) {
    return character == ' ' || (character >= '\t' && character <= '\r');
}
char lowerCase(char character) {
    return character >= 'A' && character <= 'Z' ? char(character + 32) : character;
}

// How well a typed text names a choice: 0 not at all, and one point more
// for a whole choice than for its start.
int32_t matchScore(std::string_view typed, std::string_view choice) {
    int32_t matched = 0;
    for (;;) {
        for (; !typed.empty() && isBlank(typed.front()); ++matched) typed.remove_prefix(1);
        while (!choice.empty() && isBlank(choice.front())) choice.remove_prefix(1);
        if (choice.empty()) return 2 * matched + 1;
        if (typed.empty() || lowerCase(typed.front()) != lowerCase(choice.front())) return 2 * matched;
        typed.remove_prefix(1);
        choice.remove_prefix(1);
        ++matched;
    }
}

}  // namespace

kxParameterTypeString::kxParameterTypeString(std::string_view text)
    : kxParameterTypeInt(0, int32_t(std::count(text.begin(), text.end(), '|'))) {
    setStrings(text);
}

void kxParameterTypeString::setStrings(std::string_view text, int32_t steps) {
    choices.clear();
    if (text.empty() || steps == 0) return;
    stepCount = steps > 0 ? steps : int32_t(std::count(text.begin(), text.end(), '|'));
    while (!text.empty()) {
        const size_t end = std::min(text.find('|'), text.size());
        choices.push_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
}

ShortText kxParameterTypeString::formatValue(float x) const {
    const auto index = size_t(toStep(x));
    return index < choices.size() ? choices[index] : "";
}

float kxParameterTypeString::parseText(std::string_view text, float current) const {
    while (!text.empty() && isBlank(text.front())) text.remove_prefix(1);
    int32_t bestScore = 0;
    float best = current;
    for (size_t i = 0; i < choices.size(); ++i) {
        const int32_t score = matchScore(text, choices[i]);
        if (score <= bestScore) continue;
        bestScore = score;
        best = fromStep(int32_t(i));
    }
    return best;
}

float NumberListType::parseText(std::string_view text, float current) const {
    const double typed = readNumber(text);
    if (!std::isfinite(typed)) return kxParameterTypeString::parseText(text, current);
    const auto distance = [&](std::string_view choice) { return std::abs(readNumber(choice) - typed); };
    const auto names = getStrings();
    return fromStep(int32_t(std::ranges::min_element(names, {}, distance) - names.begin()));
}

}  // namespace Zel::H3M
