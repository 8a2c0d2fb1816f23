#include "engine/parameters/SteppedTypes.h"

#include <algorithm>
#include <atomic>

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

}  // namespace Zel::H3M
