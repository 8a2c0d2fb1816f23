/*
 * Loads regions described by a text, which gives a sample rate, a name and a list of segments, and
 * checks the WAV file that is made of them. The fixture writes three short source files whose
 * samples count upwards, so an expected value tells which frame it came from. A temporary folder
 * stands for the session.
 */
#include "engine/samples/ProToolsRegion.h"

#include <gtest/gtest.h>

#include "engine/content/content.h"
#include "tests/support/FileBytes.h"
#include "tests/support/TemporaryFolder.h"

using namespace Zel::H3M;

namespace {

struct SessionPaths : DefaultH3PathHandler {
    explicit SessionPaths(const std::string& folder) : folder(folder) {}
    std::optional<std::string> getVariable(std::string_view name) override {
        return name == "%Session" ? std::optional(folder) : std::nullopt;
    }

    const std::string folder;
};

class SessionRegion : public testing::Test {
protected:
    SessionRegion() {
        FileBytes left = littleEndian(), right = littleEndian(), raw = bigEndian();
        // Read as floats, frame i is i/32 in x.L.wav and i/16 in the other two files.
        for (int i = 0; i < 10; ++i) {
            left.add(int16_t(i * 1024));
            right.add(float(i) / 16.0f);
            raw.add(int16_t(i * 2048));
        }
        folder.write("x.L.wav", wavFile(1, 1, 16, left));
        folder.write("x.R.wav", wavFile(3, 1, 32, right));
        folder.write("raw", raw);
    }

    ContentRef load(const std::string& text) { return manager.load("\1" + text, true); }

    // Has to be declared before manager, whose initializer asks it for its path.
    TemporaryFolder folder;
    content manager{std::make_unique<SessionPaths>(folder.path(""))};
};

}  // namespace

TEST_F(SessionRegion, BecomesAFileOfItsSegments) {
    // A segment has a position, the first frame to take from its file and the one behind the last.
    // 1002 4 20 puts 16 frames at 1002, so the region runs from 1000 to 1018 and has 18 frames.
    // The line that is no segment is passed over.
    const std::string text = "48000 Verse 1\n1000 0 4\t" + folder.path("x.L.wav") + "\n1000 0 4\t" +
                             folder.path("x.R.wav") + "\nnonsense\n1002 4 20\t" + folder.path("x.L.wav");
    const ContentRef region = load(text);
    ASSERT_TRUE(region && region->asSample());
    EXPECT_EQ(region->getPath(), folder.path("Verse 1.wav"));
    const Sample& sample = *region->asSample();
    EXPECT_EQ(sample.sampleRate, 48000.0f);
    EXPECT_EQ(sample.channels, 2);
    ASSERT_EQ(sample.frames, 18);
    const std::vector<float> start(sample.getFloats(), sample.getFloats() + 8);
    // The third segment is added to the left channel only: frame 2 there is 2u from the first
    // segment plus 4u from the third.
    const float u = 1.0f / 32.0f;
    EXPECT_EQ(start, (std::vector{0 * u, 0 * u, 1 * u, 2 * u, (2 + 4) * u, 4 * u, (3 + 5) * u, 6 * u}));
    EXPECT_EQ(sample.getFloats()[2 * 8], 0.0f);  // behind the end of the file

    EXPECT_EQ(load(text)->getPath(), folder.path("Verse 1.1.wav"));
    // A new content object knows nothing of the first load, so the region must really be a file on
    // disk.
    EXPECT_EQ(content().load(folder.path("Verse 1.wav"), false)->asSample()->frames, 18);
}

TEST_F(SessionRegion, ReadsHeaderlessFiles) {
    const ContentRef region = load("48000 raw\n0 8 10\t" + folder.path("raw"));
    ASSERT_TRUE(region);
    EXPECT_EQ(region->asSample()->channels, 1);
    EXPECT_EQ(region->asSample()->getFloats()[1], 9.0f / 16.0f);
}

TEST_F(SessionRegion, IsStereoWhereTwoSegmentsCoverTheSameFrames) {
    const std::string file = "\t" + folder.path("raw");
    for (const auto& [second, channels] : {std::pair{"0 0 4", 2}, {"4 0 4", 1}}) {
        const ContentRef region = load("48000 pair\n0 0 4" + file + "\n" + second + file);
        ASSERT_TRUE(region);
        EXPECT_EQ(region->asSample()->channels, channels) << second;
    }
}

TEST_F(SessionRegion, IsRejectedWhenMalformed) {
    const std::string file = "\t" + folder.path("x.L.wav");
    for (const std::string& text :
         {std::string(), std::string("48000 x"), "39999 x\n0 0 4" + file, "48000 x\n0 4 0" + file,
          "48000 x\n0 0 2147483647" + file, "2147483647 x\n0 0 2147483647" + file})
        EXPECT_FALSE(load(text)) << text;
}

TEST_F(SessionRegion, StaysInTheSessionFolder) {
    // Slashes and the backslash become underscores, so the dots no longer lead to a parent folder.
    const ContentRef region = load("48000 ../../x\\y\n0 0 4\t" + folder.path("x.L.wav"));
    ASSERT_TRUE(region);
    EXPECT_EQ(region->getPath(), folder.path(".._.._x_y.wav"));
}
