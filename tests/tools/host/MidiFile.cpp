#include <gtest/gtest.h>

#include <string_view>
#include <vector>

#include "tools/host/Song.h"

using namespace std::string_view_literals;

namespace {

std::optional<Song> read(std::string_view bytes) {
    return readMidiFile({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
}

// 96 ticks a beat; one track sets the tempo, the other plays.
constexpr auto file =
    "MThd\0\0\0\6\0\1\0\2\0\x60"
    "MTrk\0\0\0\x17"
    "\0\xFF\x58\4\3\3\x18\x08"    // 3/8
    "\x60\xFF\x51\3\x03\xD0\x90"  // after a beat twice as fast
    "\0\xF0\1\xF7"
    "\0\xFF\x2F\0"
    "MTrk\0\0\0\x0F"
    "\0\x90\x3C\x64"
    "\x60\x3C\0"  // running status
    "\x60\xC0\x05"
    "\0\xFF\x2F\0"
    "\0"sv;

}  // namespace

TEST(MidiFile, PlacesAllTracksInTime) {
    const auto song = read(file);
    ASSERT_TRUE(song);
    ASSERT_EQ(song->events.size(), 3u);
    EXPECT_DOUBLE_EQ(song->events[1].seconds, 0.5);
    EXPECT_DOUBLE_EQ(song->events[2].seconds, 0.75);
    EXPECT_EQ(song->events[1].bytes[0], 0x90);
    EXPECT_EQ(song->events[1].bytes[1], 0x3C);
    EXPECT_EQ(song->events[2].bytes[1], 5);
    EXPECT_DOUBLE_EQ(song->timings.back().beatsPerMinute, 240.0);
    EXPECT_DOUBLE_EQ(song->timings.back().beatsPerBar, 1.5);
}

// A synthesizer with one note for each key would otherwise lose the second.
TEST(MidiFile, AKeyEndsBeforeItBeginsAgainAtTheSameTick) {
    const auto song = read(
        "MThd\0\0\0\6\0\1\0\2\0\x60"
        "MTrk\0\0\0\x0D"
        "\x60\x90\x3C\1"  // begins where the other track ends
        "\x60\x3C\2"      // begins again before it ends
        "\0\x3C\0"
        "\x60\x3C\0"
        "MTrk\0\0\0\x0D"
        "\0\x91\x3C\3"
        "\x60\x3C\0"
        "\0\x3E\4"  // has no length
        "\0\x3E\0"sv);
    ASSERT_TRUE(song);
    std::vector<int> velocities;
    for (const Song::Event& event : song->events) velocities.push_back(event.bytes[2]);
    EXPECT_EQ(velocities, (std::vector<int>{3, 0, 1, 4, 0, 0, 2, 0}));
}

TEST(MidiFile, ReadsWhatIsLeftOfADamagedOne) {
    EXPECT_FALSE(read("RIFF"));
    for (size_t size = 0; size < file.size(); ++size)
        EXPECT_LE(read(file.substr(0, size)).value_or(Song()).events.size(), 3u);
}
