/*
 * Builds small WAV, Wave64, AIFF and CAF files in memory, byte by byte, and checks what the reader
 * makes of them. The helpers at the top assemble headers and chunks, and Loaded runs the reader on
 * the result and keeps the sample, the return value and the message. The tests go from sample
 * formats and refusals through damaged files to loops, root keys, beats and metadata. The last
 * ones check the chunk parser beneath it, with its nesting and its handling of wrong container
 * sizes.
 */
#include "engine/samples/SampleFile.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "engine/core/Codes.h"
#include "tests/support/FileBytes.h"
#include "tests/support/MemoryFile.h"

using namespace Zel::H3M;

namespace {

// Success and message are kept apart because they are independent: a damaged file can load and
// still have a message, and some files are refused without one.
struct Loaded {
    Sample sample{""};
    bool ok = false;
    std::string message;

    explicit Loaded(const std::string& bytes, int32_t maxMegabytes = 5) {
        MemoryFile file(bytes);
        SampleFile reader;
        ok = reader.load(sample, file, maxMegabytes);
        message = reader.getMessage();
    }
    // Converts the sample itself, not a copy, so bits has to be checked before this is called.
    std::vector<float> values() {
        sample.convertToFloat();
        return {sample.getFloats(), sample.getFloats() + sample.frames * sample.channels};
    }
};

std::string aiffFormat(int16_t channels, uint32_t frames, int16_t bits, std::string_view compression = "") {
    // The sample rate is an 80-bit float. The exponent 0x400E is 16383 + 15, and 44100 << 48 puts
    // 44100 at the top of the 64-bit mantissa, where it stands for 44100 / 32768. Times 2 to the
    // 15th, that is 44100 again.
    return bigEndian().chunk("COMM", bigEndian()
                                         .add(channels)
                                         .add(frames)
                                         .add(bits)
                                         .add(uint16_t(0x400E))  // 44100 Hz
                                         .add(uint64_t(44100) << 48)
                                         .text(compression));
}

std::string aiffFile(std::string_view compression, uint32_t frames, int16_t bits, std::string_view data,
                     std::string_view moreChunks = "") {
    // The eight zero bytes before the data are the offset of the first frame and the block size.
    // Only a file with a compression type is an AIFC.
    return audioFile(compression.empty() ? "AIFF" : "AIFC",
                     aiffFormat(1, frames, bits, compression) +
                         bigEndian().chunk("SSND", std::string(8, '\0').append(data)).text(moreChunks));
}

std::string cafChunk(std::string_view id, std::string_view data) {
    return bigEndian().text(id).add(int64_t(data.size())).text(data);
}

std::string cafFile(uint32_t flags, uint32_t bits, std::string_view data, std::string_view moreChunks = "") {
    // Of the flags, 1 means floats and 2 little-endian. The file has one channel, and the sizes of
    // a packet are left at zero. In the data chunk, the samples come after a four-byte edit count.
    const std::string format =
        bigEndian().add(48000.0).text("lpcm").add(flags).zeros(8).add(uint32_t(1)).add(bits);
    return bigEndian()
        .text("caff")
        .zeros(4)
        .text(cafChunk("desc", format))
        .text(moreChunks)
        .text(cafChunk("data", std::string(4, '\0').append(data)));
}

std::string wave64File(const std::string& format, std::string_view data) {
    // Wave64 has 16-byte identifiers, here four letters and zeros, and its 64-bit sizes include
    // the 24 bytes of the chunk's own header. The minus is applied before the remainder, in
    // unsigned arithmetic, so 5 bytes get -5 % 8 = 3 bytes of padding.
    const auto chunk = [](std::string_view id, std::string_view bytes) {
        return littleEndian()
            .text(id)
            .zeros(12)
            .add(int64_t(bytes.size() + 24))
            .text(bytes)
            .zeros(-bytes.size() % 8);
    };
    // Cuts off the identifier and size that wavFormat() has put before the format, as Wave64 has
    // longer ones.
    const std::string chunks = chunk("fmt ", format.substr(8)) + chunk("data", data);
    return littleEndian()
        .text("riff")
        .zeros(12)
        .add(int64_t(chunks.size() + 40))
        .text("wave")
        .zeros(12)
        .text(chunks);
}

// The fraction counts in parts of a semitone, with 0x80000000 for a half. The end is the last
// frame that is played, so 100 to 199 is a loop of 100 frames that ends at 200 in the sample.
std::string smplChunk(int32_t key, uint32_t fraction, int32_t start, int32_t end) {
    return littleEndian().chunk("smpl", littleEndian()
                                            .zeros(12)
                                            .add(key)
                                            .add(fraction)
                                            .zeros(8)
                                            .add(int32_t(1))
                                            .zeros(12)
                                            .add(start)
                                            .add(end)
                                            .zeros(8));
}

}  // namespace

TEST(SampleFile, ReadsEveryDepthAndByteOrder) {
    const std::string little16 = littleEndian().add(int16_t(16384)).add(int16_t(-32768));
    const std::string big16 = bigEndian().add(int16_t(16384)).add(int16_t(-32768));
    const std::string little24("\0\0\x40\0\0\x80", 6), big24("\x40\0\0\x80\0\0", 6);
    const std::string little32 = littleEndian().add(0.5f).add(-1.0f);
    const std::string big32 = bigEndian().add(0.5f).add(-1.0f);
    const std::string little64 = littleEndian().add(0.5).add(-1.0);
    const std::string big64 = bigEndian().add(0.5).add(-1.0);
    // The numbers are the depth after loading and the depth in the file: 8 bits become 16, while
    // 24 and 64 become 32. All cases hold 0.5 and -1. In 8-bit WAV files samples are unsigned, so
    // 0xC0 is (192 - 128) / 128 = 0.5 and 0 is -1.
    const std::tuple<const char*, std::string, int, int> cases[] = {
        {"WAV 8", wavFile(1, 1, 8, std::string("\xC0\0", 2)), 16, 8},
        {"WAV 16", wavFile(1, 1, 16, little16), 16, 16},
        {"WAV 24", wavFile(-2, 1, 24, little24), 32, 24},
        {"WAV 32", wavFile(3, 1, 32, little32), 32, 32},
        {"WAV 64", wavFile(3, 1, 64, little64), 32, 64},
        {"Wave64", wave64File(wavFormat(1, 1, 16), little16), 16, 16},
        {"AIFF 16", aiffFile("", 2, 16, big16), 16, 16},
        {"AIFF 24", aiffFile("", 2, 24, big24), 32, 24},
        {"AIFC sowt", aiffFile("sowt", 2, 16, little16), 16, 16},
        {"AIFC fl32", aiffFile("fl32", 2, 32, big32), 32, 32},
        {"AIFC FL64", aiffFile("FL64", 2, 64, big64), 32, 64},
        {"CAF 16", cafFile(0, 16, big16), 16, 16},
        {"CAF little-endian 24", cafFile(2, 24, little24), 32, 24},
    };
    for (const auto& [name, bytes, bits, fileBits] : cases) {
        SCOPED_TRACE(name);
        Loaded loaded(bytes);
        ASSERT_TRUE(loaded.ok) << loaded.message;
        EXPECT_EQ(loaded.message, "");
        EXPECT_EQ(loaded.sample.bits, bits);
        EXPECT_EQ(loaded.sample.fileBits, fileBits);
        EXPECT_EQ(loaded.values(), (std::vector{0.5f, -1.0f}));
        EXPECT_EQ(loaded.sample.sampleRate, name[0] == 'C' ? 48000.0f : 44100.0f);
    }
}

TEST(SampleFile, ReplacesAnImpossibleSampleRate) {
    for (const int32_t rate : {0, -1, 818'000'000}) {
        std::string bytes = wavFile(1, 1, 16, "abcd");
        // The rate is at byte 24: 12 bytes of RIFF header, 8 of chunk header, 2 of format and 2 of
        // channels come before it.
        bytes.replace(24, 4, std::string(littleEndian().add(rate)));
        EXPECT_EQ(Loaded(bytes).sample.sampleRate, 44100.0f) << rate;
    }
}

TEST(SampleFile, ReadsShortAndLongFilesAlike) {
    std::string data;
    for (int i = 0; i < 300'000; ++i) data += char(i * 31 >> 3);
    const std::string bytes = wavFile(1, 2, 24, data, smplChunk(60, 0, 100, 199));
    // A limit of 0 megabytes makes the second sample too long to be loaded whole. Both have 300000
    // / 6 = 50000 frames, which take 8 bytes each as 32-bit stereo. The loop comes after the data
    // and has to be found in both cases.
    Loaded whole(bytes), streamed(bytes, 0);
    EXPECT_EQ(whole.sample.frames, 50'000);
    EXPECT_EQ(whole.sample.getSize(), 400'000u);
    EXPECT_EQ(whole.values(), streamed.values());
    EXPECT_EQ(streamed.sample.loopEnd, 200);
}

TEST(SampleFile, SaysWhatItDoesNotRead) {
    const std::string data(8, '\0');
    // An empty message is an expectation too: these files are refused without a reason. In the
    // last case byte 46 follows 12 bytes of file header, 26 of COMM chunk and 8 of SSND header.
    const std::pair<std::string, const char*> cases[] = {
        {wavFile(1, 1, 32, data), "Unsupported bit depth (32)"},
        {wavFile(3, 1, 40, data), "Unsupported bit depth (40)"},
        {wavFile(85, 1, 16, data), "Unsupported format (85)"},
        {audioFile("WAVE", littleEndian().chunk("data", data)), "Unknown data format"},
        {wavFile(1, 0, 16, data), "Unknown data format"},
        {wavFile(1, 32767, 16, data), "Unknown data format"},
        {aiffFile("ulaw", 8, 8, data), "Unsupported data format (ulaw)"},
        {aiffFile("", 8, 8, data), "Unsupported bit depth (8)"},
        {cafFile(1, 32, data), "Unsupported bit depth (32)"},
        {wavFile(1, 1, 16, "", littleEndian().chunk("zeli", data)), "Unsupported Lattix file"},
        {audioFile("WAVE", littleEndian().text("fmt ").add(int32_t(100)).zeros(16)), "File is corrupt"},
        {"", "Invalid file length"},
        {"RIFF", ""},
        {"no audio at all", ""},
        {audioFile("WAVE", littleEndian().chunk("fmt ", data)), ""},
        {aiffFile("", 8, 16, "").replace(46, 4, "\x7F\0\0\0", 4), ""},  // offset of the first frame
    };
    for (const auto& [bytes, message] : cases) {
        const Loaded loaded(bytes);
        EXPECT_FALSE(loaded.ok) << message;
        EXPECT_EQ(loaded.message, message) << bytes.size();
    }
}

TEST(SampleFile, KeepsWhatCameBeforeDamage) {
    const std::string data(2000, '\1');
    // The last chunk claims 5000 bytes and has 100. The sound before it is complete, 2000 / 2 =
    // 1000 frames, so loading succeeds with a message.
    const std::string bytes =
        wavFile(1, 1, 16, data, littleEndian().text("junk").add(int32_t(5000)).zeros(100));
    const Loaded loaded(bytes);
    EXPECT_TRUE(loaded.ok);
    EXPECT_EQ(loaded.message, "File is corrupt");
    EXPECT_EQ(loaded.sample.frames, 1000);
}

TEST(SampleFile, TakesTheFirstSoundAndNoMoreFramesThanThereAre) {
    const std::string data(400, '\1');
    const std::string second = wavFormat(3, 1, 64) + littleEndian().chunk("data", std::string(8000, '\2'));
    const Loaded two(wavFile(1, 2, 16, data, second));
    EXPECT_EQ(two.sample.frames, 100);
    EXPECT_EQ(two.sample.getSize(), 400u);
    // The smaller number wins. 400 bytes hold 133 whole frames of 3 bytes, and the odd byte is
    // dropped however many frames the header claims. In the next line the header's 50 is the
    // smaller one.
    EXPECT_EQ(Loaded(aiffFile("", 0xFFFFFFFF, 24, data)).sample.frames, 133);
    EXPECT_EQ(Loaded(aiffFile("", 50, 24, data)).sample.frames, 50);
}

TEST(SampleFile, SilencesNaNs) {
    const float nan = std::numeric_limits<float>::quiet_NaN();
    const std::string data = littleEndian().add(nan).add(20.0f).add(HUGE_VALF).add(-3e38f).add(12.0f);
    EXPECT_EQ(Loaded(wavFile(3, 1, 32, data)).values(), (std::vector{0.0f, 20.0f, 0.0f, 0.0f, 0.0f}));
}

TEST(SampleFile, ReadsLoops) {
    struct Case {
        const char* name;
        std::string bytes;
        int loopEnd, loopLength;
        const char* message;
    };
    const std::string data(2000, '\1');  // 1000 frames
    // Each marker has a number, a frame and a name that starts with its length and is padded to an
    // even size. The later frame comes first, so markers have to be found by number, not by order.
    const std::string markers = bigEndian()
                                    .add(int16_t(2))
                                    .add(int16_t(7))
                                    .add(uint32_t(900))
                                    .text(std::string("\3end", 4))
                                    .add(int16_t(3))
                                    .add(uint32_t(100))
                                    .text(std::string("\2in\0", 4));
    // The loop goes from marker 3 to marker 7, so from frame 100 to 900. This chunk is put before
    // the markers in the file, and the loop can only be worked out when both have been read.
    const std::string instrument = bigEndian()
                                       .add(int8_t(48))
                                       .add(int8_t(50))
                                       .zeros(6)
                                       .add(int16_t(1))
                                       .add(int16_t(3))
                                       .add(int16_t(7))
                                       .zeros(6);
    // The chunk claims nine markers and holds two, so reading has to stop at its end.
    const std::string cafMarkers = bigEndian()
                                       .zeros(4)
                                       .add(uint32_t(9))
                                       .text("slbg")
                                       .add(10.5)
                                       .zeros(16)
                                       .text("slen")
                                       .add(20.0)
                                       .zeros(16);
    // A loop that ends too late keeps its length: 900 to 1099 is 200 frames, and with the end
    // moved to 1000 it starts at 800. One that starts too early is cut: -5 to 9 is 15 frames, of
    // which the 10 from 0 remain. For 0x7FFFFFFF, adding 1 to the last frame would overflow 32
    // bits.
    const Case cases[] = {
        {"smpl", wavFile(1, 1, 16, data, smplChunk(60, 0, 100, 199)), 200, 100, ""},
        {"backwards", wavFile(1, 1, 16, data, smplChunk(60, 0, 500, 100)), 0, 0, ""},
        {"end too late", wavFile(1, 1, 16, data, smplChunk(60, 0, 900, 1099)), 1000, 200, "Invalid loop end"},
        {"last possible", wavFile(1, 1, 16, data, smplChunk(60, 0, 0, 0x7FFFFFFF)), 1000, 1000,
         "Invalid loop end"},
        {"start too early", wavFile(1, 1, 16, data, smplChunk(60, 0, -5, 9)), 10, 10, "Invalid loop length"},
        {"AIFF markers",
         aiffFile("", 1000, 16, data, bigEndian().chunk("INST", instrument).chunk("MARK", markers)), 900, 800,
         ""},
        {"CAF markers", cafFile(0, 16, data, cafChunk("mark", cafMarkers)), 20, 10, ""},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const Loaded loaded(c.bytes);
        EXPECT_TRUE(loaded.ok);
        EXPECT_EQ(loaded.sample.loopEnd, c.loopEnd);
        EXPECT_EQ(loaded.sample.loopLength, c.loopLength);
        EXPECT_EQ(loaded.message, c.message);
    }
}

TEST(SampleFile, ReadsRootKeysAndTunings) {
    const std::string data(200, '\1');
    const auto acid = [](int32_t flags, int32_t key, float tune, float tempo) {
        return littleEndian().chunk("acid", littleEndian().add(flags).add(key).add(tune).zeros(8).add(tempo));
    };
    const auto cafPitch = [](float pitch) { return cafChunk("inst", bigEndian().add(pitch).zeros(8)); };
    // Key, tuning and tempo are 60, 0 and 0 if nothing valid is found. A fraction of a half or
    // more goes to the next key, so 60.5 is 61 with -0.5, and 59.75 is 60 with -0.25. Of the key
    // 0x147 only the low bits count. A tempo of 999 is taken and 1000 is not, and with flags of 0
    // the whole acid chunk has no effect.
    const std::tuple<std::string, int, float, float> cases[] = {
        {wavFile(1, 1, 16, data), 60, 0.0f, 0.0f},
        {wavFile(1, 1, 16, data, smplChunk(60, 0x40000000, 0, 9)), 60, 0.25f, 0.0f},
        {wavFile(1, 1, 16, data, smplChunk(60, 0x80000000, 0, 9)), 61, -0.5f, 0.0f},
        {wavFile(1, 1, 16, data, smplChunk(-1, 0, 0, 9)), 127, 0.0f, 0.0f},
        {wavFile(1, 1, 16, data, acid(6, 0x147, 0.5f, 999.0f)), 0x47, 0.5f, 999.0f},
        {wavFile(1, 1, 16, data, acid(6, 50, NAN, 1000.0f)), 50, 0.0f, 0.0f},
        {wavFile(1, 1, 16, data, acid(0, 50, 1.0f, 100.0f)), 60, 0.0f, 0.0f},
        {cafFile(0, 16, data, cafPitch(59.75f)), 60, -0.25f, 0.0f},
        {cafFile(0, 16, data, cafPitch(NAN)), 60, 0.0f, 0.0f},
    };
    for (const auto& [bytes, key, tune, tempo] : cases) {
        const Loaded loaded(bytes);
        EXPECT_TRUE(loaded.ok);
        EXPECT_EQ(loaded.sample.rootKey, key);
        EXPECT_EQ(loaded.sample.tune, tune);
        EXPECT_EQ(loaded.sample.tempo, tempo);
    }
}

TEST(SampleFile, FindsTheBeatsOfALoop) {
    // Eight beats in 88200 frames, which are 2 seconds, make 240 beats per minute.
    const std::string beats = bigEndian()
                                  .zeros(4)
                                  .add(int32_t(8))
                                  .add(int16_t(48))
                                  .zeros(2)
                                  .add(int16_t(4))
                                  .add(int16_t(4))
                                  .zeros(68);
    // The number of transients is at byte 74, and each takes 24 bytes. Frame 22050 is half a
    // second, which is beat 2 at 4 beats a second. The fifth one expected below is not in the
    // file: it marks the end of the loop at beat 8.
    FileBytes transients = bigEndian().zeros(74).add(int16_t(4)).zeros(4);
    for (const int32_t frame : {0, 11025, 22050, 33075}) transients.add(frame).zeros(20);
    const std::string chunks = bigEndian().chunk("basc", beats).chunk("trns", transients);
    const Loaded loaded(aiffFile("", 88200, 16, std::string(176400, '\1'), chunks));
    const Sample& sample = loaded.sample;
    EXPECT_FLOAT_EQ(sample.tempo, 240.0f);
    ASSERT_EQ(sample.transients.size(), 5u);
    EXPECT_FLOAT_EQ(sample.transients[2].beat, 2.0f);
    EXPECT_EQ(sample.transients[4].frame, 88200);
    EXPECT_FLOAT_EQ(sample.transients[4].beat, 8.0f);
    EXPECT_EQ(sample.loopLength, 88200);

    // With a count that is negative or larger than the four that are there, no transient is kept
    // at all.
    for (const int16_t count : {-1, 5, 32767}) {
        std::string damaged = transients;
        damaged[74] = char(count >> 8);
        damaged[75] = char(count);
        EXPECT_TRUE(Loaded(aiffFile("", 4, 16, "12345678", bigEndian().chunk("trns", damaged)))
                        .sample.transients.empty());
    }
}

TEST(SampleFile, KeepsAMatchingPitchAnalysis) {
    const auto maker = [](int32_t bytes) {
        // The records before PitA are the same in both files, so its size alone decides whether it
        // is kept.
        const std::string records = littleEndian()
                                        .text("StPi")
                                        .add(int32_t(16))
                                        .zeros(16)
                                        .text("PitA")
                                        .add(bytes)
                                        .zeros(size_t(bytes));
        return Loaded(wavFile(1, 1, 16, std::string(2000, '\1'), littleEndian().chunk("Kxob", records)));
    };
    const Loaded kept = maker(40), invalid = maker(48);
    ASSERT_TRUE(kept.sample.findMetadata(code("PitA")));
    EXPECT_EQ(kept.sample.findMetadata(code("PitA"))->getData().size(), 40u);
    EXPECT_FALSE(invalid.sample.findMetadata(code("PitA")));
}

TEST(ChunkParser, DescendsIntoListsButNotForEver) {
    struct Parser : ChunkParser {
        bool handleChunk(uint32_t container, uint32_t id, int32_t size) override {
            // Lists are left out of the record, but still go to the base class, which descends
            // into them and calls this method again for their contents.
            if (id != code("LIST")) found.emplace_back(container, id);
            return ChunkParser::handleChunk(container, id, size);
        }
        std::vector<std::pair<uint32_t, uint32_t>> found;
    };
    // Three bytes make an odd size, so the parser has to skip a byte of padding to find what
    // follows. The empty chunk is not expected among those found.
    const std::string inner = littleEndian().chunk("name", "odd").chunk("more", "");
    std::string nested = littleEndian().chunk("LIST", "info" + inner);
    {
        Parser parser;
        const std::string bytes = audioFile("WAVE", nested + littleEndian().chunk("last", "xx"));
        MemoryFile file(bytes);
        EXPECT_TRUE(parser.parse(file));
        EXPECT_EQ(parser.found, (std::vector<std::pair<uint32_t, uint32_t>>{{code("info"), code("name")},
                                                                            {code("WAVE"), code("last")}}));
    }
    // Every size in the 41 nested lists is right, so it is the depth alone that makes the parser
    // give up.
    for (int i = 0; i < 40; ++i) nested = littleEndian().chunk("LIST", "info" + nested);
    Parser parser;
    const std::string bytes = audioFile("WAVE", nested);
    MemoryFile file(bytes);
    EXPECT_FALSE(parser.parse(file));
    EXPECT_EQ(parser.getMessage(), "File is corrupt");
}

TEST(ChunkParser, BelievesTheFileOverItsContainer) {
    const std::string good = wavFile(1, 1, 16, std::string(200, '\1'));
    // The right size is that of the file less 8. One that is 4 too small would cut off the last
    // two frames, and the largest possible one reaches far beyond the file, yet all 100 frames are
    // read.
    for (const int32_t size : {int32_t(good.size()) - 12, int32_t(good.size()) - 8, 0x7FFFFFFF}) {
        std::string bytes = good;
        std::memcpy(bytes.data() + 4, &size, 4);
        EXPECT_EQ(Loaded(bytes).sample.frames, 100) << size;
    }
}

TEST(SampleFile, ReadsTheSubFormatOfAnExtensibleWav) {
    const auto file = [](int16_t subFormat, int16_t bits) {
        // The format -2 says that the real one is in the extension of 22 bytes, as the first two
        // bytes of a 16-byte identifier.
        const std::string format = littleEndian()
                                       .add(int16_t(-2))
                                       .add(int16_t(1))
                                       .add(int32_t(44100))
                                       .add(int32_t(4 * 44100))
                                       .add(int16_t(4))
                                       .add(bits)
                                       .add(int16_t(22))
                                       .add(bits)
                                       .zeros(4)
                                       .add(subFormat)
                                       .zeros(14);
        return audioFile("WAVE",
                         littleEndian().chunk("fmt ", format).chunk("data", littleEndian().add(0.5f)));
    };
    EXPECT_EQ(Loaded(file(3, 32)).values(), std::vector{0.5f});
    // The frame size is 4 bytes in all of these files, so even the one that says 24 bits is
    // refused as 32. The last message names the sub-format, not -2.
    const std::pair<std::string, const char*> refused[] = {{file(1, 32), "Unsupported bit depth (32)"},
                                                           {file(1, 24), "Unsupported bit depth (32)"},
                                                           {file(6, 32), "Unsupported format (6)"}};
    for (const auto& [bytes, message] : refused) {
        const Loaded loaded(bytes);
        EXPECT_FALSE(loaded.ok);
        EXPECT_EQ(loaded.message, message);
    }
}
