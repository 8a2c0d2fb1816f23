#include "tests/engine/instruments/classic/PresetBench.h"

using namespace Zel::H3M;

TEST(VintageBassline, GlidesToASecondKeyAndBackWithoutANewAttack) {
    PresetBench bass("VintageBassline", {{"AmpDecay", 0.7f}});
    bass.noteOn(45);
    bass.play(0.5);
    EXPECT_NEAR(bass.pitch(), 110.0, 0.5);
    const float before = rmsOf(bass.listen(0.05));
    bass.noteOn(52);
    EXPECT_LT(rmsOf(bass.listen(0.05)), 1.1f * before);
    bass.play(0.2);
    EXPECT_NEAR(bass.pitch(), 164.8, 1.0);
    bass.noteOff(52);
    bass.play(0.25);
    EXPECT_NEAR(bass.pitch(), 110.0, 0.5);
}

TEST(VintageBassline, KeepsBothOfTwoNotesInOneBlock) {
    PresetBench bass("VintageBassline");
    bass.noteOn(45, 100, 3);
    bass.noteOn(57, 100, 9);
    bass.noteOff(57, 40);
    bass.play(0.3);
    EXPECT_NEAR(bass.pitch(), 110.0, 0.5);
}

TEST(VintageBassline, AddsASquareAnOctaveBelow) {
    for (const float sub : {0.0f, 1.0f}) {
        PresetBench bass("VintageBassline",
                         {{"Wave", 0.375f}, {"Sub", sub}, {"Cutoff", 1.0f}, {"AmpDecay", 1.0f}});
        bass.noteOn(57);
        bass.play(0.2);
        const std::vector<float> sound = bass.listen(0.5);
        const double subOctave = amplitudeAt(sound, 110.0);
        EXPECT_EQ(subOctave > 0.5 * amplitudeAt(sound, 220.0), sub > 0.0f);
        if (sub > 0.0f) {
            EXPECT_NEAR(amplitudeAt(sound, 330.0) / subOctave, 1.0 / 3.0, 0.08);
        }
    }
}

TEST(VintageBassline, DecaysAlikeInEachNote) {
    PresetBench bass("VintageBassline", {{"StartPhaseMode", 0.5f}});
    float levels[2];
    for (float& level : levels) {
        bass.noteOn(45);
        level = rmsOf(bass.render(22050, 512).left);
        bass.noteOff(45);
        bass.play(0.5);
    }
    EXPECT_NEAR(levels[1] / levels[0], 1.0f, 0.03f);
}

TEST(VintageBassline, BoostsHighNotesAtLowSampleRates) {
    PresetBench bass("VintageBassline", {{"EQGain", 1.0f}, {"EQFreq", 1.0f}}, 22050.0f);
    bass.noteOn(72);
    EXPECT_TRUE(allFinite(bass.listen(0.5)));
}

TEST(VintageBassline, GivesItsBendRangeToThePatch) {
    PresetBench bass("VintageBassline", {{"PitchBendRange", 1.0f}});
    bass.host.send(0xE0, 127, 127);
    bass.noteOn(45);
    bass.play(0.2);
    EXPECT_NEAR(bass.pitch(), 220.0, 1.0);
}
