#include <algorithm>
#include <initializer_list>

#include "tools/host/Song.h"

namespace {

struct Note {
    double beat;
    double length;
    uint8_t key;
    uint8_t velocity;
};

constexpr double beatsPerMinute = 108.0;

// Broken chords over a bass, softly at first.
constexpr Note keys[] = {
    {0, 3.5, 45, 70},    {0, 0.5, 69, 60},    {0.5, 0.5, 72, 45},    {1, 0.5, 76, 60},    {1.5, 0.5, 81, 50},
    {2, 0.5, 76, 60},    {2.5, 0.5, 72, 50},  {3, 1, 76, 65},        {4, 3.5, 41, 85},    {4, 0.5, 69, 75},
    {4.5, 0.5, 72, 60},  {5, 0.5, 77, 80},    {5.5, 0.5, 81, 70},    {6, 0.5, 77, 85},    {6.5, 0.5, 72, 75},
    {7, 1, 77, 95},      {8, 3.5, 48, 110},   {8, 0.5, 67, 105},     {8.5, 0.5, 72, 90},  {9, 0.5, 76, 110},
    {9.5, 0.5, 79, 105}, {10, 0.25, 84, 122}, {10.5, 0.25, 79, 115}, {11, 1, 76, 105},    {12, 3.5, 43, 95},
    {12, 0.5, 67, 85},   {12.5, 0.5, 71, 70}, {13, 0.5, 74, 80},     {13.5, 0.5, 79, 65}, {14, 0.5, 74, 65},
    {14.5, 0.5, 71, 55}, {15, 1, 74, 55},     {16, 4, 45, 70},       {16, 4, 57, 50},     {16, 4, 64, 50},
    {16, 4, 69, 50},     {16, 4, 72, 50},
};

constexpr Note bassLine[] = {
    {0, 0.7, 33, 110},    {0.75, 0.2, 33, 55}, {1.5, 0.3, 45, 122}, {2, 0.6, 33, 90},     {2.75, 0.2, 36, 75},
    {3, 0.4, 38, 95},     {3.5, 0.4, 40, 110}, {4, 0.7, 29, 110},   {4.75, 0.2, 29, 55},  {5.5, 0.3, 41, 122},
    {6, 0.6, 29, 90},     {6.75, 0.2, 33, 75}, {7, 0.4, 36, 95},    {7.5, 0.4, 38, 110},  {8, 0.7, 28, 115},
    {8.75, 0.2, 28, 60},  {9.5, 0.3, 40, 125}, {10, 0.25, 28, 80},  {10.5, 0.25, 28, 90}, {11, 0.25, 40, 100},
    {11.5, 0.4, 43, 115}, {12, 4, 33, 100},
};

// Some notes are tied.
constexpr Note melody[] = {
    {0, 1.6, 69, 70},    {1.5, 0.6, 71, 75}, {2, 1, 72, 85},     {3, 0.9, 76, 95},
    {4, 2.1, 74, 100},   {6, 1, 72, 80},     {7, 0.9, 71, 70},   {8, 1.6, 72, 90},
    {9.5, 0.6, 76, 100}, {10, 1.1, 81, 122}, {11, 0.9, 79, 110}, {12, 4, 76, 85},
};

constexpr Note chords[] = {
    {0, 4, 45, 70},  {0, 4, 60, 60},  {0, 4, 64, 60},  {0, 4, 71, 65},  {4, 4, 41, 80}, {4, 4, 60, 70},
    {4, 4, 64, 70},  {4, 4, 69, 75},  {8, 4, 48, 100}, {8, 4, 62, 95},  {8, 4, 67, 95}, {8, 4, 76, 110},
    {12, 6, 43, 60}, {12, 6, 59, 55}, {12, 6, 62, 55}, {12, 6, 74, 60},
};

constexpr Note strokes[] = {
    {0, 0.3, 36, 120},   {0.5, 0.2, 72, 60}, {1, 0.3, 55, 100},  {1.5, 0.2, 72, 80},  {1.75, 0.2, 72, 50},
    {2, 0.3, 36, 110},   {2.5, 0.3, 43, 90}, {3, 0.3, 55, 120},  {3.5, 0.2, 84, 90},  {4, 0.3, 36, 120},
    {4.5, 0.2, 72, 60},  {5, 0.3, 55, 100},  {5.5, 0.3, 50, 70}, {5.75, 0.3, 48, 80}, {6, 0.3, 45, 100},
    {6.5, 0.3, 43, 115}, {7, 0.3, 40, 122},  {8, 4, 33, 127},
};

std::span<const Note> notesFor(std::string_view program) {
    const std::string_view category = program.substr(0, program.find('-'));
    const auto isOneOf = [&](std::initializer_list<std::string_view> names) {
        return std::ranges::find(names, category) != names.end();
    };
    if (isOneOf({"Synth Bass"})) return bassLine;
    if (isOneOf({"Leads", "Winds"})) return melody;
    if (isOneOf({"Pads", "Strings", "Soundscapes"})) return chords;
    if (isOneOf({"Percussion"})) return strokes;
    return keys;
}

}  // namespace

Song phraseFor(std::string_view program) {
    constexpr double secondsPerBeat = 60.0 / beatsPerMinute;
    Song song{.timings = {{.seconds = 0.0, .beatsPerMinute = beatsPerMinute}}};
    for (const Note& note : notesFor(program)) {
        song.events.push_back({note.beat * secondsPerBeat, {0x90, note.key, note.velocity}});
        song.events.push_back({(note.beat + note.length) * secondsPerBeat, {0x80, note.key, 0}});
    }
    // Note-offs come before note-ons of the same time.
    std::sort(song.events.begin(), song.events.end(), [](const Song::Event& a, const Song::Event& b) {
        return a.seconds != b.seconds ? a.seconds < b.seconds : a.bytes[0] < b.bytes[0];
    });
    song.seconds = song.events.back().seconds;
    return song;
}
