#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

// Notes and controllers with their times, in order.
struct Song {
    struct Event {
        double seconds;
        uint8_t bytes[3];  // a MIDI message of a channel
    };
    struct Timing {
        double seconds;  // from here on
        double beatsPerMinute = 120.0;
        double beatsPerBar = 4.0;  // quarter notes
    };

    std::vector<Event> events = {};
    std::vector<Timing> timings = {};  // one at least, at 0
    double seconds = 0.0;              // up to the last event
};

// A few bars that suit the category of a program, such as "Leads-Cutting-Razor Lantern".
Song phraseFor(std::string_view program);

// Reads a standard MIDI file, all tracks together. Empty if it isn't one; a truncated file gives the events
// up to its end.
std::optional<Song> readMidiFile(std::span<const uint8_t> bytes);
