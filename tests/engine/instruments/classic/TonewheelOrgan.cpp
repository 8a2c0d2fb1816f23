#include <cstring>

#include "tests/engine/instruments/classic/PresetBench.h"
#include "tests/support/TemporaryFolder.h"

using namespace Zel::H3M;

namespace {

// All twelve groups share one loop of constant wheels.
std::string bankFile(float logOfSpeed, int32_t start, int32_t length) {
    std::string bytes(112, '\0');
    std::memcpy(&bytes[4], &logOfSpeed, 4);
    for (size_t group = 0; group < 12; ++group) {
        std::memcpy(&bytes[16 + 4 * group], &start, 4);
        std::memcpy(&bytes[64 + 4 * group], &length, 4);
    }
    return bytes.append(32, '\x7F');
}

}  // namespace

TEST(TonewheelOrgan, PlaysItsFootagesAtAnyRate) {
    for (const float rate : {8000.0f, 44100.0f, 96000.0f}) {
        PresetBench organ("TonewheelOrgan", {}, rate);
        organ.noteOn(69);
        organ.play(0.05);
        const std::vector<float> eightFoot = organ.listen(0.5);
        EXPECT_NEAR(amplitudeAt(eightFoot, 440.0, rate), 2e-9 * 1120 * 32767, 0.003);
        EXPECT_LT(amplitudeAt(eightFoot, 220.0, rate), 0.001);
        organ.set("Drawbar1", 0.75f);
        organ.play(0.05);
        EXPECT_NEAR(amplitudeAt(organ.listen(0.5), 220.0, rate), 2e-9 * 560 * 32767, 0.002);
    }
}

TEST(TonewheelOrgan, NearlyStopsAtAFullDownwardBend) {
    PresetBench organ("TonewheelOrgan");
    organ.noteOn(117);
    organ.send(H3Event::pitchBend(-1.0f, 2, 2));
    organ.play(0.1);
    EXPECT_NEAR(organ.pitch(0.3), 7040.0 * 0.01 * std::exp2(-2.0 / 12.0), 0.5);
}

TEST(TonewheelOrgan, ClicksOnlyWithKeyClick) {
    for (const float click : {0.0f, 1.0f}) {
        PresetBench organ("TonewheelOrgan", {{"KeyClick", click}});
        organ.noteOn(36);
        EXPECT_EQ(steepestStepOf(organ.listen(0.05)) > 0.005f, click > 0.0f);
    }
}

TEST(TonewheelOrgan, RefusesDamagedBanksAndSumsFullChords) {
    const TemporaryFolder folder;
    PresetBench organ("TonewheelOrgan", {{"Drawbar6", 1.0f}, {"Drawbar9", 1.0f}});
    int32_t number = 0;
    for (const std::string& bytes : {std::string(111, '\0'), bankFile(NAN, 56, 16), bankFile(1.4f, 56, 16),
                                     bankFile(0.0f, -8, 16), bankFile(0.0f, 57, 16), bankFile(0.0f, 56, 0),
                                     bankFile(0.0f, 56, 12), bankFile(0.0f, INT32_MAX, 16)})
        EXPECT_FALSE(organ.setText("Content", folder.write(std::to_string(++number), bytes))) << number;
    EXPECT_EQ(organ.getText("Content"), folder.path("8")) << "the name is kept, in case the file comes back";

    for (int32_t key = 0; key < 128; ++key) organ.noteOn(key);
    organ.play(0.01);
    ASSERT_TRUE(organ.setText("Content", folder.write("good", bankFile(1.38f, 56, 16))));
    organ.play(0.01);
    EXPECT_NEAR(organ.peak(64), 2e-9 * 128 * 3 * 1120 * 0x7F7F, 0.01);
}
