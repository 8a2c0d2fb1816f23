/*
 * Parses an SFZ text in one pass and makes a zone of each region whose sample loads. The
 * constructor takes characters off the front of the text and keeps the start of the current word;
 * at '=' readOpcode takes a known value off as well, and at '>' the header decides which opcodes
 * the next values go to. A region is complete only at the next group or region header or the
 * text's end, which is when its sample is loaded.
 */
#include "engine/samples/SampleMapSFZ.h"

#include <algorithm>
#include <cmath>

#include "engine/content/content.h"

namespace Zel::H3M {

namespace {

// The initial values are what a region without opcodes has: every key and velocity, with the
// sample's own pitch at 60. The sample name is a view into the text and must not outlive it.
struct Opcodes {
    std::string_view sample;
    int32_t lowKey = 0, highKey = 127;
    int32_t lowVelocity = 0, highVelocity = 127;
    int32_t keyCentre = 60;
    int32_t transpose = 0;       // semitones
    float keyTracking = 100.0f;  // percent
    float tune = 0.0f;           // cents
    float volume = 0.0f;         // dB
};

// The names include the equals sign, since the constructor passes the word up to and including it.
constexpr std::pair<std::string_view, int32_t Opcodes::*> integerOpcodes[] = {
    {"lokey=", &Opcodes::lowKey},
    {"hikey=", &Opcodes::highKey},
    {"lovel=", &Opcodes::lowVelocity},
    {"hivel=", &Opcodes::highVelocity},
    {"pitch_keycenter=", &Opcodes::keyCentre},
    {"transpose=", &Opcodes::transpose},
};
constexpr std::pair<std::string_view, float Opcodes::*> floatOpcodes[] = {
    {"pitch_keytrack=", &Opcodes::keyTracking}, {"tune=", &Opcodes::tune}, {"volume=", &Opcodes::volume}};

bool isDigit(char c) {
    return c >= '0' && c <= '9';
}

// Takes a file name off the text. It may hold spaces: an opcode, a header, a comment or the line's end ends
// it.
std::string_view takeSampleName(std::string_view& text) {
    std::string_view line = text.substr(0, text.find_first_of("\t\n\r<"));
    // The first dot after leading dots and slashes, so that in "../a//b.wav" the search for a
    // comment starts at ".wav".
    const size_t extension = line.find('.', line.find_first_not_of("./\\"));
    line = line.substr(0, line.find("//", extension));  // two slashes before that belong to the path
    size_t length = line.find_last_not_of(' ') + 1;
    const size_t space = line.find(' ');
    const size_t equals = space == line.npos ? line.npos : line.find('=', space);
    // The last space before the equals sign starts the opcode: "Kick 1.wav key=36" leaves "Kick
    // 1.wav". An equals sign before the first space belongs to the name.
    if (equals != line.npos) length = line.find_last_not_of(' ', line.rfind(' ', equals)) + 1;
    text.remove_prefix(length);
    return line.substr(0, length);
}

// Takes the value of an opcode off the text; that of an unknown one stays.
void readOpcode(std::string_view name, std::string_view& text, Opcodes& target) {
    if (name == "sample=") target.sample = takeSampleName(text);
    // Parsed once, as parsing takes the value off the text, then stored in all three.
    if (name == "key=") target.lowKey = target.highKey = target.keyCentre = parseSfzInteger(text);
    for (const auto& [key, member] : integerOpcodes)
        if (name == key) target.*member = parseSfzInteger(text);
    for (const auto& [key, member] : floatOpcodes)
        if (name == key) target.*member = parseSfzFloat(text);
}

SampleZone makeZone(const Opcodes& region) {
    // -1 is kept, so that a high bound of -1 makes a zone that holds no key.
    const auto bound = [](int32_t value) { return int8_t(std::clamp(value, -1, 127)); };
    SampleZone zone;
    zone.rootKey = region.keyTracking == 0.0f ? 0 : region.keyCentre;
    zone.tune = region.tune * 0.01f + float(region.transpose);
    zone.gain = std::pow(10.0f, region.volume * 0.05f);
    zone.lowKey = bound(region.lowKey);
    zone.highKey = bound(region.highKey);
    zone.lowVelocity = bound(region.lowVelocity);
    zone.highVelocity = bound(region.highVelocity);
    return zone;
}

}  // namespace

SampleMapSFZ::SampleMapSFZ(std::string path, std::string_view text, content& manager)
    : MultiSampleMap(std::move(path)) {
    text = text.substr(0, text.find('\0'));
    Opcodes group, region, ignored;
    Opcodes* target = &region;
    const auto finishRegion = [&] {
        if (region.sample.empty()) return;
        std::string file(isAbsolutePath(region.sample) ? "" : getFolder());
        if (ContentRef sample = manager.loadSample(file.append(region.sample), true))
            addZone(makeZone(region), std::move(sample));
    };
    const char* word = text.data();  // start of the current word
    while (!text.empty()) {
        const char character = text.front();
        text.remove_prefix(1);
        const std::string_view name(word, size_t(text.data() - word));
        // Compared as unsigned, or the bytes of UTF-8 letters would count as blanks where char is
        // signed.
        if ((unsigned char)(character) < '!') {
            word = text.data();
        } else if (character == '/') {  // a comment
            while (!text.empty() && ((unsigned char)(text.front()) >= ' ' || text.front() == '\t'))
                text.remove_prefix(1);
        } else if (character == '=') {
            readOpcode(name, text, *target);
        } else if (character == '<') {
            word = text.data() - 1;
        } else if (character == '>') {  // a header
            word = text.data();
            // Opcodes under other headers have no effect, and the region before them still waits
            // to be finished.
            target = &ignored;
            if (name != "<group>" && name != "<region>") continue;
            // The old region is finished before its opcodes are overwritten. A new region starts
            // as a copy of its group; after a group header the copy is empty, so a group alone
            // adds no zone.
            finishRegion();
            if (name == "<group>") group = {};
            region = group;
            target = name == "<group>" ? &group : &region;
        }
    }
    finishRegion();
    sortZones();
}

int32_t parseSfzInteger(std::string_view& text) {
    constexpr int32_t semitones[] = {9, 11, 0, 2, 4, 5, 7};  // a to g
    int32_t semitone = -1;
    const char letter = text.empty() ? '\0' : char(text.front() | 0x20);
    if (letter >= 'a' && letter <= 'g') {
        semitone = semitones[letter - 'a'];
        text.remove_prefix(1);
        const char accidental = text.empty() ? '\0' : text.front();
        if (accidental == '#') ++semitone;
        if (accidental == 'b') semitone = (semitone + 11) % 12;
        if (accidental == '#' || accidental == 'b') text.remove_prefix(1);
    }
    if (text.starts_with('+')) text.remove_prefix(1);
    // Held at ten million, so that ten times it, or twelve times it for a note, still fits an
    // int32_t.
    int32_t number = 0;
    bool negative = false;
    for (; !text.empty() && (isDigit(text.front()) || text.front() == '-'); text.remove_prefix(1)) {
        if (text.front() == '-')
            negative = !negative;
        else
            number = std::min(number * 10 + text.front() - '0', 10'000'000);
    }
    if (negative) number = -number;
    // Octave -1 starts at key 0: "c#4" is 12 * 5 + 1 = 61.
    return semitone < 0 ? number : 12 * (number + 1) + semitone;
}

float parseSfzFloat(std::string_view& text) {
    if (text.starts_with('+')) text.remove_prefix(1);
    double number = 0.0;
    // Still 1 before the point: in "12.25" the first digits make 12, then the point sets 0.1, and
    // 2 and 5 add 0.2 and 0.05.
    double place = 1.0;  // of the next digit, once after the point
    bool negative = false;
    for (; !text.empty(); text.remove_prefix(1)) {
        const char character = text.front();
        if (character == '-') {
            negative = !negative;
        } else if (character == '.') {
            place *= 0.1;
        } else if (!isDigit(character)) {
            break;
        } else if (place == 1.0) {
            number = number * 10.0 + (character - '0');
        } else {
            number += place * (character - '0');
            place *= 0.1;
        }
    }
    return float(negative ? -number : number);
}

}  // namespace Zel::H3M
