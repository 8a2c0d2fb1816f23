#include <algorithm>

#include "tools/host/Song.h"

namespace {

struct Note {
    double beat;
    double length;
    uint8_t key;
    uint8_t velocity;
};

constexpr double beatsPerMinute = 108.0;

constexpr Note notes[] = {
    // Bass
    {0, 3.5, 45, 70},
    {4, 3.5, 41, 70},
    {8, 3.5, 48, 70},
    {12, 3.5, 43, 70},
    {16, 4, 45, 70},
    // Broken chords
    {0, 0.5, 69, 60},
    {0.5, 0.5, 72, 50},
    {1, 0.5, 76, 60},
    {1.5, 0.5, 81, 50},
    {2, 0.5, 76, 60},
    {2.5, 0.5, 72, 50},
    {3, 1, 76, 60},
    {4, 0.5, 69, 60},
    {4.5, 0.5, 72, 50},
    {5, 0.5, 77, 60},
    {5.5, 0.5, 81, 50},
    {6, 0.5, 77, 60},
    {6.5, 0.5, 72, 50},
    {7, 1, 77, 60},
    {8, 0.5, 67, 60},
    {8.5, 0.5, 72, 50},
    {9, 0.5, 76, 60},
    {9.5, 0.5, 79, 50},
    {10, 0.5, 76, 60},
    {10.5, 0.5, 72, 50},
    {11, 1, 79, 60},
    {12, 0.5, 67, 60},
    {12.5, 0.5, 71, 50},
    {13, 0.5, 74, 60},
    {13.5, 0.5, 79, 50},
    {14, 0.5, 74, 60},
    {14.5, 0.5, 71, 50},
    {15, 1, 74, 60},
    // A last chord
    {16, 4, 57, 50},
    {16, 4, 64, 50},
    {16, 4, 69, 50},
    {16, 4, 72, 50},
};

}  // namespace

Song builtInPhrase() {
    constexpr double secondsPerBeat = 60.0 / beatsPerMinute;
    Song song{.timings = {{.seconds = 0.0, .beatsPerMinute = beatsPerMinute}}};
    for (const Note& note : notes) {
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
