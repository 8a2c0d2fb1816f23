#include "engine/instruments/classic/scratcher/Scratcher.h"

#include <atomic>
#include <thread>

#include "engine/samples/Sample.h"
#include "tests/engine/instruments/classic/PresetBench.h"
#include "tests/support/TemporaryFolder.h"

using namespace Zel::H3M;

namespace {

// Two seconds of a sine, in the first of the channels.
std::string writeSine(const TemporaryFolder& folder, double hz, int32_t channels = 1) {
    const std::vector<float> sine = sineWave(hz, 88200).left;
    auto frames = std::make_unique<uint8_t[]>(sine.size() * size_t(channels) * sizeof(float));
    for (size_t i = 0; i < sine.size(); ++i)
        reinterpret_cast<float*>(frames.get())[i * size_t(channels)] = sine[i];
    Sample sample("");
    sample.channels = channels;
    sample.frames = int32_t(sine.size());
    sample.setFrames(std::move(frames), 32);
    const std::string path = folder.path(std::to_string(int(hz)) + ".wav");
    EXPECT_TRUE(sample.writeWav(path));
    return path;
}

// Key 61 turns the record at its own speed for four beats.
void addSteadyPattern(PresetBench& scratcher) {
    ASSERT_TRUE(scratcher.setText("Pos_061", "2\n0, 0, 0\n4, 4, 0"));
    ASSERT_TRUE(scratcher.setText("Fade061", "1\n0, 1, 0"));
}

}  // namespace

TEST(ScratchCurve, ReadsAndWritesItsText) {
    const std::pair<const char*, const char*> cases[] = {
        {"2\n0, 1, 0\r\n1.9592, 0.15, -2", "2\n0.0, 1.0, 0.0\r\n1.9592, 0.15, -2.0"},
        {"1.6,,\t 1, inf, word", "2\n1.0, 0.0, 0.0\r\n0.0, 0.0, 0.0"}};
    for (const auto& [text, written] : cases)
        EXPECT_EQ(ScratchCurve::fromText(text).value().toText(), written);
    for (const char* refused : {"", "0", "10001", "-3", "1e30", "nan"})
        EXPECT_FALSE(ScratchCurve::fromText(refused)) << refused;
}

TEST(Scratcher, PlaysTheSlopeOfItsCurve) {
    const struct {
        float speed, pitch;
        int32_t channels;
        double hz;
    } cases[] = {{0.5f, 0.5f, 1, 200.0}, {0.7f, 0.5f, 2, 200.0}, {0.5f, 0.75f, 4, 400.0}};
    for (const auto& [speed, pitch, channels, hz] : cases) {
        const TemporaryFolder folder;
        PresetBench scratcher("Scratcher", {{"Speed", speed}, {"Pitch", pitch}});
        ASSERT_TRUE(scratcher.setText("Content", writeSine(folder, 200.0, channels)));
        addSteadyPattern(scratcher);
        scratcher.noteOn(61, 64);
        scratcher.play(0.1);
        EXPECT_NEAR(scratcher.pitch(), hz, 1.0);
    }
}

TEST(Scratcher, KeepsTheTempoThroughALongPattern) {
    const TemporaryFolder folder;
    PresetBench scratcher("Scratcher");
    ASSERT_TRUE(scratcher.setText("Content", writeSine(folder, 200.0)));
    // The record turns from the 32nd beat on, after 16 seconds.
    ASSERT_TRUE(scratcher.setText("Pos_061", "3\n0, 0, 0\n32, 0, 0\n36, 4, 0"));
    ASSERT_TRUE(scratcher.setText("Fade061", "1\n0, 1, 0"));
    scratcher.noteOn(61, 64);
    scratcher.play(15.99);
    EXPECT_LT(scratcher.peak(440), 1e-4f);
    EXPECT_GT(scratcher.peak(441), 1e-3f);
}

TEST(Scratcher, StandsAfterItsPatternAndAtTempoZero) {
    PresetBench scratcher("Scratcher");
    scratcher.noteOn(60);
    scratcher.play(0.9);
    scratcher.noteOn(61);                               // has no pattern
    EXPECT_GT(peakOf(scratcher.listen(0.08)), 0.005f);  // up to 1.96 beats
    scratcher.play(0.1);
    EXPECT_LT(scratcher.peak(512), 1e-4f);
    scratcher.host.context.setTempo(0.0);
    scratcher.noteOn(60);
    const std::vector<float> sound = scratcher.listen(0.1);
    EXPECT_TRUE(allFinite(sound));
    EXPECT_LT(peakOf(sound), 1e-4f);
}

TEST(Scratcher, KeepsCurvesAndSampleUntilTheNextNote) {
    const TemporaryFolder folder;
    PresetBench scratcher("Scratcher");
    ASSERT_TRUE(scratcher.setText("Content", writeSine(folder, 200.0)));
    addSteadyPattern(scratcher);
    scratcher.noteOn(61, 64);
    EXPECT_FALSE(scratcher.setText("Content", folder.path("missing.wav")));
    ASSERT_TRUE(scratcher.setText("Content", writeSine(folder, 300.0)));
    ASSERT_TRUE(scratcher.setText("Pos_061", "2\n0, 0, 0\n1, 2, 0"));
    scratcher.noteOn(1);  // has no pattern
    for (int32_t round = 0; round < 100; ++round) {
        scratcher.render(64);
        scratcher.idle();
    }
    EXPECT_NEAR(scratcher.pitch(), 200.0, 1.0);
    scratcher.noteOn(61, 64);
    scratcher.play(0.05);
    EXPECT_NEAR(scratcher.pitch(), 600.0, 3.0);
}

TEST(Scratcher, SavesAnEditedCurve) {
    PresetBench scratcher("Scratcher");
    const ScratchCurve curve{{{0.0f, NAN, 0.0f}, {1.0f, 0.5f, 0.25f}}};
    for (const int32_t slot : {-1, 128, 127}) {
        const Scratcher::CurveRecord edit{slot, Scratcher::Fade, &curve};
        EXPECT_EQ(scratcher.dsp->setProperty(Scratcher::replaceCurve, &edit, sizeof edit), slot == 127);
    }
    scratcher.setText("Name127", "Mine");
    PresetBench loaded("Scratcher");
    ASSERT_TRUE(loaded.patch->setPartState(0, scratcher.patch->getPartState(0, false), false, false));
    EXPECT_EQ(loaded.getText("Fade127"), "2\n0.0, 0.0, 0.0\r\n1.0, 0.5, 0.25");
    EXPECT_EQ(loaded.getText("Name127"), "Mine");
    EXPECT_EQ(loaded.dsp->findParameter("Pos_060", 0), 186);
}

TEST(ScratcherThreads, PlaysWhileCurvesAndSamplesAreReplaced) {
    PresetBench scratcher("Scratcher");
    std::atomic<bool> isEditing = true;
    std::thread audio([&] {
        for (int32_t round = 0; isEditing; ++round) {
            scratcher.noteOn(60 + round % 3);
            EXPECT_TRUE(allFinite(scratcher.render(128).left));
        }
    });
    for (int32_t round = 0; round < 300; ++round) {
        scratcher.setText("Content", round / 50 % 2 ? "Attacks/Breath.wav" : "Attacks/Pick.wav");
        scratcher.setText("Pos_060", "2\n0, 0, 0\n1, " + std::to_string(round % 3));
        scratcher.idle();
    }
    isEditing = false;
    audio.join();
}
