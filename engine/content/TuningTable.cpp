#include "engine/content/TuningTable.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/util/Numbers.h"

namespace Zel::H3M {

namespace {

constexpr float lowestNoteHz = 8.175799f;  // MIDI note 0

// Takes the next line off the text; false when there is none. The last one needs no line feed.
bool nextLine(std::string_view& text, std::string_view& line) {
    if (text.empty()) return false;
    line = text.substr(0, text.find('\n'));
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    return true;
}

// Whether the line holds nothing but a number of degrees, and perhaps a comment.
bool isCount(std::string_view line) {
    return parseInteger(line) && line.find_first_not_of("0123456789 \t\r") == line.find('!');
}

// What follows the number that the text starts with, when that begins with the separator.
std::optional<std::string_view> afterNumber(std::string_view text, char separator) {
    const size_t start = std::min(text.find_first_not_of(" \t"), text.size());
    const size_t end = text.find_first_not_of("+-.0123456789eE", start);
    if (end == text.npos || text[end] != separator) return {};
    return text.substr(end + 1);
}

float finite(double value) {
    return std::isfinite(value) ? float(value) : 0.0f;
}

void describe(TuningTable& table, std::string_view text, size_t longest) {
    std::fill(std::begin(table.description), std::end(table.description), '\0');
    text.copy(table.description, longest);
}

// Semitones of "3/2", a ratio, or "701.955", cents.
std::optional<double> readInterval(std::string_view line) {
    const auto first = parseFloat(line);
    if (!first) return {};
    const auto rest = afterNumber(line, '/');
    const auto second = rest ? parseFloat(*rest) : std::nullopt;
    return second ? 12.0 * std::log2(double(*first) / *second) : 0.01 * *first;
}

// Reads "note 69=6900.0": the note and its cents.
std::optional<std::pair<int32_t, float>> readNote(std::string_view line) {
    if (!line.starts_with("note")) return {};
    line.remove_prefix(4);
    const auto note = parseInteger(line);
    const auto rest = afterNumber(line, '=');
    const auto cents = rest ? parseFloat(*rest) : std::nullopt;
    if (!note || !cents) return {};
    return std::pair(*note, *cents);
}

// The first long comment describes a tuning, unless a short one announces a better.
class Description {
public:
    void read(std::string_view comment, TuningTable& table) {
        if (comment.size() < 4) {
            if (state != Final) state = Announced;
        } else if (state == None || state == Announced) {
            describe(table, comment.substr(1), 126);
            state = state == None ? First : Final;
        }
    }

private:
    enum { None, First, Announced, Final } state = None;
};

}  // namespace

TuningTable readScalaScale(std::string_view text) {
    TuningTable table;
    bool described = false, hadEmptyLine = false;
    int32_t degree = 0;
    for (std::string_view line; degree < 127 && nextLine(text, line);) {
        hadEmptyLine |= line.empty();
        if (line.empty() || line.front() == '!') continue;
        if (hadEmptyLine && isCount(line)) described = true;  // the description is that empty line
        if (!described) {
            describe(table, line, 127);
            described = true;
        } else if (table.count == 0) {
            table.count = parseInteger(line).value_or(0);
        } else {
            ++degree;
            if (const auto semitones = readInterval(line))
                table.offsets[degree] = finite(*semitones - degree);
            if (degree == table.count) break;
        }
    }
    if (table.count < 0 || table.count > 127) table.count = degree;
    return table;
}

TuningTable readTuningText(std::string_view text) {
    TuningTable table;
    Description description;
    float base = 0.0f;  // semitones above MIDI note 0
    int32_t highest = 0;
    for (std::string_view line; nextLine(text, line);) {
        if (line.starts_with(';')) {
            description.read(line, table);
        } else if (line.starts_with("basefreq")) {
            const auto frequency = line.starts_with("basefreq=") ? parseFloat(line.substr(9)) : std::nullopt;
            if (frequency) base = finite(12.0 * std::log2(*frequency / lowestNoteHz));
        } else if (const auto found = readNote(line)) {
            const auto [note, cents] = *found;
            const float offset = 0.01f * cents - float(note);
            if (note < 0 || note > 127 || !(std::abs(offset) < 100.0f)) continue;
            table.offsets[note] = offset + base;
            highest = std::max(highest, note);
        }
    }
    table.count = highest > 0 ? highest : 127;
    for (int32_t note = table.count; highest < 127 && note < 128; ++note)
        table.offsets[note] = table.offsets[note - table.count];
    return table;
}

}  // namespace Zel::H3M
