/*
 * Checks WAV output in two ways: byte for byte against a file built by hand, and by reading a
 * written sample back. The writer takes float data first and the tempo chunk after it, and its
 * file is read once the writer is destroyed. Failure to open or write has to show in the return
 * values. The round trip at the end covers the choice of bit depth as well as frames and tempo.
 */
#include "engine/samples/WavFileWriter.h"

#include <gtest/gtest.h>

#include "engine/samples/SampleFile.h"
#include "tests/support/FileBytes.h"
#include "tests/support/TemporaryFolder.h"

using namespace Zel::H3M;

namespace {

// The file must exist, since the result of opening it is used unchecked. The size is filled in by
// readFileBytes.
std::string readAll(const std::string& path) {
    const std::unique_ptr<H3File> file = h3OpenFile(path, false);
    int32_t size = 0;
    const std::unique_ptr<uint8_t[]> bytes = readFileBytes(*file, size, 0);
    return {reinterpret_cast<const char*>(bytes.get()), size_t(size)};
}

}  // namespace

TEST(WavFileWriter, WritesARecordingAndItsTempo) {
    const TemporaryFolder folder;
    const std::string path = folder.path("a.wav");
    const float values[] = {1.0f, -1.0f, 1.0f};
    {
        WavFileWriter writer(path, 48000, 24, 1);
        EXPECT_TRUE(writer.writeData24(values, 3));
        EXPECT_TRUE(writer.writeAcidChunk(90.0f));
    }
    // The RIFF size of 78 is 4 for WAVE, 24 for the format chunk, 8 + 9 + 1 for the data with its
    // padding byte and 8 + 24 for the tempo chunk. Full scale is 0x7FFFFF upwards but 0x800000
    // downwards, and the explicit length of 9 keeps the zero bytes in the string.
    const std::string expected = littleEndian()
                                     .text("RIFF")
                                     .add(int32_t(78))
                                     .text("WAVEfmt ")
                                     .add(int32_t(16))
                                     .add(int16_t(1))
                                     .add(int16_t(1))
                                     .add(int32_t(48000))
                                     .add(int32_t(144000))
                                     .add(int16_t(3))
                                     .add(int16_t(24))
                                     .chunk("data", std::string("\xFF\xFF\x7F\0\0\x80\xFF\xFF\x7F", 9))
                                     .text("acid")
                                     .add(int32_t(24))
                                     .add(int32_t(5))
                                     .zeros(12)
                                     .add(int16_t(4))
                                     .add(int16_t(4))
                                     .add(90.0f);
    EXPECT_EQ(readAll(path), expected);
}

TEST(WavFileWriter, ReturnsFalseWithoutAFile) {
    const TemporaryFolder folder;
    // The folder named missing doesn't exist, so the file can't be created.
    WavFileWriter writer(folder.path("missing/a.wav"), 48000, 24, 1);
    const float value = 0.0f;
    EXPECT_FALSE(writer.writeData24(&value, 1));
    EXPECT_FALSE(writer.writeAcidChunk(90.0f));
#ifdef __linux__
    // This device can be opened, but writing to it fails for lack of space. The error must already
    // show in writeData24, not just on closing.
    WavFileWriter full("/dev/full", 48000, 24, 1);
    EXPECT_FALSE(full.writeData24(&value, 1));
#endif
}

TEST(Sample, WritesWhatItHolds) {
    const TemporaryFolder folder;
    const std::string path = folder.path("a.wav");
    // Bits in memory, the most allowed in the file, and the bits expected there: the limit lowers
    // 32 to 24 but never raises 16 to 32.
    for (const auto& [bits, mostBits, fileBits] : {std::tuple(16, 32, 16), {32, 32, 32}, {32, 24, 24}}) {
        Sample sample("");
        sample.frames = 2;
        sample.channels = 2;
        sample.transients = {{0, 0.0f}, {2, 4.0f}};
        sample.tempo = 100.0f;
        // Both arrays hold the same frames: 16384 / 32768 = 0.5 and -8192 / 32768 = -0.25. The
        // integers fill just 8 of the 16 bytes allocated below.
        const std::string integers =
            littleEndian().add(int16_t(0)).add(int16_t(16384)).add(int16_t(0)).add(int16_t(-8192));
        const std::string floats = littleEndian().add(0.0f).add(0.5f).add(0.0f).add(-0.25f);
        auto data = std::make_unique<uint8_t[]>(16);
        (bits == 16 ? integers : floats).copy(reinterpret_cast<char*>(data.get()), 16);
        sample.setFrames(std::move(data), bits);
        ASSERT_TRUE(sample.writeWav(path, mostBits));

        Sample back("");
        // The opened file lives only for this statement, so load must have taken all it needs
        // before the conversion to float.
        EXPECT_TRUE(SampleFile().load(back, *h3OpenFile(path, false)));
        back.convertToFloat();
        EXPECT_EQ(back.fileBits, fileBits);
        EXPECT_EQ(back.tempo, 100.0f);
        EXPECT_NEAR(back.getFloats()[1], 0.5f, 1e-6f);
        EXPECT_NEAR(back.getFloats()[3], -0.25f, 1e-6f);
    }
}
