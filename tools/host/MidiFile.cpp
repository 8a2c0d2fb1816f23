#include <algorithm>
#include <bit>
#include <cmath>
#include <map>
#include <queue>
#include <utility>

#include "engine/core/Codes.h"
#include "engine/util/ByteReader.h"
#include "tools/host/Song.h"

using Zel::H3M::ByteReader;
using Zel::H3M::code;

namespace {

struct TrackEvent {
    int64_t tick;
    uint8_t status;  // 0xFF for a meta event, whose kind is data[0]
    uint8_t data[4];
    bool ofNewNote = false;  // begins a note, or ends one that began at the same tick
};

constexpr uint8_t metaTempo = 0x51;
constexpr uint8_t metaMeter = 0x58;

uint32_t readVariableLength(ByteReader& reader) {
    uint32_t value = 0;
    for (int i = 0; i < 4; ++i) {
        const auto byte = reader.read<uint8_t>();
        value = value << 7 | (byte & 0x7F);
        if (byte < 0x80) break;
    }
    return value;
}

void readTrack(std::span<const uint8_t> bytes, std::vector<TrackEvent>& events) {
    ByteReader reader(bytes, std::endian::big);
    int64_t tick = 0;
    uint8_t running = 0;
    std::map<int, std::queue<int64_t>> sounding;  // the ticks at which the notes of a channel and key began
    while (reader.remaining() > 0) {
        tick += readVariableLength(reader);
        auto byte = reader.read<uint8_t>();
        if (byte >= 0xF0) {
            const uint8_t kind = byte == 0xFF ? reader.read<uint8_t>() : 0;
            const std::span<const uint8_t> text = reader.readBytes(readVariableLength(reader));
            if (kind == metaTempo && text.size() == 3)
                events.push_back({tick, byte, {kind, text[0], text[1], text[2]}});
            if (kind == metaMeter && text.size() >= 2)
                events.push_back({tick, byte, {kind, text[0], text[1], 0}});
            continue;
        }
        const bool hasStatus = byte >= 0x80;
        if (hasStatus) running = byte;
        if (running == 0) return;  // data without a status: not a valid track
        const uint8_t first = hasStatus ? reader.read<uint8_t>() : byte;
        const bool isShort = (running & 0xE0) == 0xC0;  // programs and channel pressure
        const uint8_t second = isShort ? uint8_t(0) : reader.read<uint8_t>();
        if (reader.failed()) return;
        TrackEvent event{tick, running, {first, second}};
        if (running < 0xA0) {
            std::queue<int64_t>& begun = sounding[(running & 0x0F) << 8 | first];
            if (running >= 0x90 && second > 0) {
                begun.push(tick);
                event.ofNewNote = true;
            } else if (!begun.empty()) {
                event.ofNewNote = begun.front() == tick;
                begun.pop();
            }
        }
        events.push_back(event);
    }
}

// division: ticks per quarter note, or when negative frames per second (high byte) and ticks per frame.
Song placeInTime(const std::vector<TrackEvent>& events, int16_t division) {
    Song song{.timings = {{.seconds = 0.0}}};
    const bool inFrames = division < 0;
    const double ticksPerUnit = inFrames ? double(-(division >> 8) * (division & 0xFF)) : double(division);
    double seconds = 0.0;
    int64_t tick = 0;
    for (const TrackEvent& event : events) {
        Song::Timing timing = song.timings.back();
        const double units = double(event.tick - tick) / std::max(ticksPerUnit, 1.0);
        seconds += inFrames ? units : units * 60.0 / timing.beatsPerMinute;
        tick = event.tick;
        if (event.status < 0xF0) {
            song.events.push_back({seconds, {event.status, event.data[0], event.data[1]}});
            continue;
        }
        timing.seconds = seconds;
        const uint32_t microseconds =
            uint32_t(event.data[1]) << 16 | uint32_t(event.data[2]) << 8 | event.data[3];
        if (event.data[0] == metaMeter)
            timing.beatsPerBar =
                std::max(1, int(event.data[1])) * 4.0 / std::exp2(std::min<int>(event.data[2], 6));
        else if (microseconds > 0)
            timing.beatsPerMinute = 60e6 / microseconds;
        song.timings.push_back(timing);
    }
    song.seconds = seconds;
    return song;
}

}  // namespace

std::optional<Song> readMidiFile(std::span<const uint8_t> bytes) {
    ByteReader reader(bytes, std::endian::big);
    if (reader.readCode() != code("MThd")) return {};
    const auto headerSize = reader.read<uint32_t>();
    const auto division = reader.readAt<int16_t>(12);
    if (reader.failed() || division == 0) return {};

    std::vector<TrackEvent> events;
    reader.seek(8 + size_t(headerSize));
    while (reader.remaining() > 8) {
        const uint32_t chunk = reader.readCode();
        const size_t size = std::min<size_t>(reader.read<uint32_t>(), reader.remaining());
        const std::span<const uint8_t> track = reader.readBytes(size);
        if (chunk == code("MTrk")) readTrack(track, events);
    }
    // New notes come last in their tick: the same key may end there in a later track, on any channel.
    std::ranges::stable_sort(events, {},
                             [](const TrackEvent& event) { return std::pair(event.tick, event.ofNewNote); });
    return placeInTime(events, division);
}
