#include "tests/engine/instruments/classic/PresetBench.h"

using namespace Zel::H3M;

TEST(ElectricPianoModel, IsBrighterWhenStruckHard) {
    for (const float pickup : {0.0f, 1.0f}) {
        const auto overtonesAt = [pickup](int32_t velocity) {
            PresetBench piano("ElectricPianoModel", {{"PickupType", pickup}});
            piano.noteOn(57, velocity);
            const std::vector<float> sound = piano.listen(0.2);
            return (amplitudeAt(sound, 440.0) + amplitudeAt(sound, 660.0)) / amplitudeAt(sound, 220.0);
        };
        EXPECT_GT(overtonesAt(127), 3.0 * overtonesAt(30)) << pickup;
    }
}

TEST(ElectricPianoModel, MovesBetweenTheSidesWithTheModWheel) {
    for (const bool isBypassed : {true, false}) {
        PresetBench piano(
            "ElectricPianoModel",
            {{"TremoloBypass", float(isBypassed)}, {"TremoloSync", 0.0f}, {"TremoloRate", 0.5f}});
        piano.control(Controller::modWheel, 127);
        piano.noteOn(69);
        float leftmost = 1.0f, rightmost = 1.0f;
        for (int32_t window = 0; window < 40; ++window) {
            const Stereo sound = piano.play(0.025);
            leftmost = std::max(leftmost, rmsOf(sound.left) / rmsOf(sound.right));
            rightmost = std::max(rightmost, rmsOf(sound.right) / rmsOf(sound.left));
        }
        EXPECT_EQ(leftmost > 4.0f && rightmost > 4.0f, !isBypassed);
    }
}

TEST(ElectricPianoModel, AddsItsBellAndHammerNoise) {
    PresetBench piano("ElectricPianoModel", {{"BellMix", 1.0f}, {"NoiseMix", 0.5f}});
    piano.noteOn(57);
    const Stereo sound = piano.play(0.05);
    EXPECT_GT(amplitudeAt(sound.left, 220.0 * std::exp2(30.0 / 12.0)), 0.02);
    EXPECT_NE(sound.left, sound.right);
}

TEST(ElectricPianoModel, StaysFiniteAboveTheSampleRate) {
    PresetBench piano("ElectricPianoModel");
    piano.bend(24.0f);
    piano.noteOn(127);
    const std::vector<float> sound = piano.listen(1.0);
    EXPECT_TRUE(allFinite(sound));
    EXPECT_LT(peakOf(sound), 20.0f);
}

TEST(ElectricPianoModel, StealsReleasedNotesFirst) {
    PresetBench piano("ElectricPianoModel", {{"Polyphony", 1.0f / 15.0f}, {"Release", 1.0f}});
    piano.noteOn(57, 100);
    piano.noteOn(64, 110);
    piano.noteOff(64);
    piano.play(0.01);
    piano.noteOn(72);
    const std::vector<float> sound = piano.listen(0.2);
    EXPECT_GT(amplitudeAt(sound, 220.0), 10.0 * amplitudeAt(sound, 329.6));
}
