#include "tests/engine/instruments/classic/PresetBench.h"

using namespace Zel::H3M;

namespace {

// Until each further period has the length of that frequency's.
double secondsToArrive(const std::vector<float>& sound, double hz) {
    double lastCrossing = 0.0, arrival = 0.0;
    for (size_t i = 1; i < sound.size(); ++i) {
        if (sound[i - 1] >= 0.0f || sound[i] < 0.0f) continue;
        const double crossing = double(i) - sound[i] / (sound[i] - sound[i - 1]);
        if (std::abs((crossing - lastCrossing) * hz / 44100.0 - 1.0) > 0.002) arrival = crossing;
        lastCrossing = crossing;
    }
    return arrival / 44100.0;
}

}  // namespace

TEST(MiniClone, GlidesUpFasterThanDown) {
    PresetBench mini("MiniClone", {{"GlideMode", 0.5f}, {"GlideTime", 1.0f}, {"Osc1Shape", 0.0f}});
    mini.noteOn(57);
    EXPECT_NEAR(mini.pitch(0.2), 220.0, 0.5);
    mini.noteOn(69);
    EXPECT_NEAR(secondsToArrive(mini.listen(1.5), 440.0), 0.726, 0.01);
    mini.noteOff(69);
    EXPECT_NEAR(secondsToArrive(mini.listen(1.5), 220.0), 1.172, 0.01);
}

TEST(MiniClone, HasTheHarmonicsOfItsShapes) {
    const struct {
        int32_t shape;
        double second, third;  // relative to the first
    } cases[] = {
        {0, 0.0, 1.0 / 9.0}, {3, 0.5, 1.0 / 3.0}, {4, 0.5, 1.0 / 3.0}, {5, 0.047, 0.33}, {7, 0.869, 0.673}};
    for (const auto& [shape, second, third] : cases) {
        PresetBench mini("MiniClone", {{"Osc1Shape", float(shape) / 7.0f}});
        mini.noteOn(57);
        mini.play(0.2);
        const std::vector<float> sound = mini.listen(0.5);
        EXPECT_NEAR(amplitudeAt(sound, 440.0) / amplitudeAt(sound, 220.0), second, 0.03) << shape;
        EXPECT_NEAR(amplitudeAt(sound, 660.0) / amplitudeAt(sound, 220.0), third, 0.03) << shape;
    }
}

TEST(MiniClone, RingsAtFullResonanceInBothFilterModels) {
    for (const float model : {0.0f, 1.0f}) {
        PresetBench mini("MiniClone", {{"FilterModel", model},
                                       {"LpfReso", 1.0f},
                                       {"LpfCutoff", 0.5f},
                                       {"LpfContourAmount", 0.0f},
                                       {"Osc1Volume", 0.0f}});
        mini.noteOn(60);
        mini.play(1.0);
        EXPECT_GT(mini.peak(1024), 0.01f) << model;
        EXPECT_NEAR(mini.pitch(), 894.0, 90.0) << model;
    }
}

TEST(MiniClone, RetunesItsUnisonAndKeepsAllThreeVoicesInFastPhrases) {
    PresetBench mini("MiniClone", {{"Polyphony", 1.0f}, {"Env1Release", 0.0f}});
    for (int32_t note = 0; note < 4; ++note) {
        mini.noteOff(45);
        mini.render(note % 2 ? 16 : 512);  // shorter and longer than the release
        mini.noteOn(45);
        mini.render(64);
    }
    mini.noteOn(57);
    mini.play(0.2);
    EXPECT_EQ(mini.voices(), 3);
    EXPECT_NEAR(mini.pitch(), 220.0, 0.5);
}

TEST(MiniClone, RetriggersWithoutAStepWhileItGlides) {
    PresetBench mini("MiniClone", {{"Polyphony", 0.2f},
                                   {"GlideMode", 1.0f},
                                   {"Osc1Shape", 0.0f},
                                   {"LpfCutoff", 0.3f},
                                   {"Env1Attack", 0.3f}});
    mini.noteOn(45);
    mini.play(1.0);
    const float usual = steepestStepOf(mini.listen(0.1));
    for (int32_t key = 46; key < 56; ++key) {
        mini.noteOn(key);
        EXPECT_LT(steepestStepOf(mini.listen(0.0234)), 2.0f * usual) << key;
    }
}

TEST(MiniClone, FollowsItsNotePriority) {
    PresetBench mini("MiniClone", {{"LegatoPriority", 2.0f / 3.0f}});
    mini.noteOn(57);
    mini.noteOn(69);
    EXPECT_NEAR(mini.pitch(0.2), 220.0, 0.5);
    mini.noteOff(57);
    mini.play(0.05);
    EXPECT_NEAR(mini.pitch(), 440.0, 1.0);
}

TEST(MiniClone, HasTheSameLfoWhereverABlockIsCut) {
    const auto hear = [](int32_t blockSize) {
        PresetBench mini("MiniClone", {{"ModSourceLeft", 1.0f / 3.0f},
                                       {"ModMix", 0.0f},
                                       {"ModWheelParameter", 1.0f},
                                       {"VcaModulation", 1.0f},
                                       {"LfoSpeed", 1.0f}});
        mini.noteOn(57, 100, 300);
        return mini.render(4096, blockSize).left;
    };
    const std::vector<float> small = hear(7), large = hear(512);
    ASSERT_GT(peakOf(small), 0.01f);
    for (size_t i = 0; i < small.size(); ++i) ASSERT_NEAR(small[i], large[i], 1e-5f) << i;
}
