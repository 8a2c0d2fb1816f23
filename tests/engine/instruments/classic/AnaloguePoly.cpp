#include "tests/engine/instruments/classic/PresetBench.h"

using namespace Zel::H3M;

TEST(AnaloguePoly, MorphsFromTriangleThroughSawToSquare) {
    const struct {
        float shape;
        double second, third;  // harmonics, relative to the first
    } cases[] = {{0.0f, 0.0, 1.0 / 9.0}, {0.334f, 0.5, 1.0 / 3.0}, {0.6684f, 0.0, 1.0 / 3.0}};
    for (const auto& [shape, second, third] : cases) {
        PresetBench poly("AnaloguePoly", {{"Osc1Shape", shape}, {"MixOsc2", 0.0f}, {"Doubling", 0.0f}});
        poly.noteOn(57);
        poly.play(0.2);
        const std::vector<float> sound = poly.listen(0.5);
        EXPECT_NEAR(amplitudeAt(sound, 440.0) / amplitudeAt(sound, 220.0), second, 0.03) << shape;
        EXPECT_NEAR(amplitudeAt(sound, 660.0) / amplitudeAt(sound, 220.0), third, 0.03) << shape;
    }
}

TEST(AnaloguePoly, DoublesToTheRightWithoutClicks) {
    for (const float rate : {44100.0f, 192000.0f}) {
        PresetBench poly("AnaloguePoly",
                         {{"Osc1Shape", 0.0f}, {"MixOsc2", 0.0f}, {"Width", 1.0f}, {"DoublingDetune", 1.0f}},
                         rate);
        poly.noteOn(54);
        poly.play(0.2);
        const Stereo sound = poly.play(0.3);
        EXPECT_NEAR(pitchOf(sound.left, rate), 185.0, 0.5);
        EXPECT_NEAR(pitchOf(sound.right, rate), 185.0 / std::exp2(0.5 / 12.0), 0.5);
        poly.noteOff(54);
        poly.play(0.5);
        poly.noteOn(30);  // its four periods are close to the longest delay
        poly.play(0.2);
        const Stereo longer = poly.play(4.0);
        EXPECT_LT(steepestStepOf(longer.right), 1.5f * steepestStepOf(longer.left));
    }
}

TEST(AnaloguePoly, SweepsASyncedOscillatorWithItsThirdEnvelope) {
    PresetBench poly("AnaloguePoly", {{"MixOsc1", 0.0f},
                                      {"Doubling", 0.0f},
                                      {"Osc2Sync", 1.0f},
                                      {"Env3Dest", 0.2f},
                                      {"Env3Slope1", 0.95f}});
    poly.noteOn(45);
    const auto overtoneShare = [&] {
        const std::vector<float> sound = poly.listen(0.1);
        return amplitudeAt(sound, 330.0) / amplitudeAt(sound, 110.0);
    };
    EXPECT_LT(overtoneShare(), 0.6);
    poly.play(0.47);
    EXPECT_GT(overtoneShare(), 2.0);
}

TEST(AnaloguePoly, GlidesInLegatoAndRestartsInRetrigger) {
    for (const bool retriggers : {false, true}) {
        PresetBench poly("AnaloguePoly", {{"Polyphony", retriggers ? 0.25f : 0.0f},
                                          {"GlideTime", 0.5f},
                                          {"Env2Sus", 0.4f},
                                          {"MixOsc2", 0.0f},
                                          {"Doubling", 0.0f}});
        poly.noteOn(57);
        poly.play(1.0);
        const float sustained = rmsOf(poly.listen(0.05));
        poly.noteOn(69);
        const std::vector<float> sound = poly.listen(0.06);
        EXPECT_EQ(rmsOf(sound) > 2.0f * sustained, retriggers);
        EXPECT_EQ(pitchOf(sound) > 430.0, retriggers);
        poly.noteOff(69);
        poly.play(1.0);
        EXPECT_NEAR(poly.pitch(), 220.0, 1.0);
        EXPECT_EQ(poly.voices(), 1);
    }
}

TEST(AnaloguePoly, FiltersAtAnySlope) {
    for (const float slope : {0.25f, 0.5f, 1.0f}) {
        PresetBench poly("AnaloguePoly",
                         {{"LpfCutoff", 0.1f}, {"LpfSlope", slope}, {"MixOsc2", 0.0f}, {"Doubling", 0.0f}});
        poly.noteOn(69);
        poly.play(0.2);
        const std::vector<float> sound = poly.listen(0.5);
        const double perOctave = 20.0 * std::log10(amplitudeAt(sound, 880.0) / amplitudeAt(sound, 1760.0));
        EXPECT_NEAR(perOctave - 6.0, 24.0 * slope, 2.0);  // the saw itself falls by 6 dB
    }
}

TEST(AnaloguePoly, EndsAVoiceWhosePitchHasRunAwayDownwards) {
    PresetBench poly("AnaloguePoly",
                     {{"Env3Dest", 0.1f}, {"Env3Slope1", 0.0f}, {"Osc2Sync", 1.0f}, {"Osc1Quad", 1.0f}});
    poly.noteOn(60);
    EXPECT_TRUE(allFinite(poly.listen(3.0)));
    EXPECT_EQ(poly.voices(), 0);
}

TEST(AnaloguePoly, KeepsSyncedLfosInRangeBeforeTheSongStarts) {
    const auto peakAt = [](double position) {
        PresetBench poly(
            "AnaloguePoly",
            {{"LFO1Dest", 0.75f}, {"LFO1Depth", 1.0f}, {"ModLfoMode", 1.0f}, {"ModLfoRate", 0.0f}});
        poly.host.context.position = position;
        poly.noteOn(60);
        return poly.peak(4096);
    };
    EXPECT_GT(peakAt(6.0), 0.05f);
    EXPECT_NEAR(peakAt(-2.0), peakAt(6.0), 1e-3f);
}

TEST(AnaloguePoly, ModulatesAtAudioRate) {
    const auto sidebandAt = [](float depth) {
        PresetBench poly("AnaloguePoly", {{"Osc1Shape", 0.0f},
                                          {"MixOsc2", 0.0f},
                                          {"Doubling", 0.0f},
                                          {"Osc2Range", 0.4f},
                                          {"Osc2MicroDetune", 0.0f},
                                          {"Mod1Source", 1.0f},
                                          {"Mod1Dest", 1.0f / 3.0f},
                                          {"Mod1Depth", depth}});
        poly.noteOn(69);
        const std::vector<float> sound = poly.listen(0.2);
        return amplitudeAt(sound, 660.0) / amplitudeAt(sound, 440.0);
    };
    EXPECT_GT(sidebandAt(0.65f), 10.0 * sidebandAt(0.5f));
}
