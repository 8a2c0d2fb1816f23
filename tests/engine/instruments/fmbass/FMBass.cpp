#include <gtest/gtest.h>

#include "engine/core/Noise.h"
#include "tests/support/SynthOnBench.h"

using namespace Zel::H3M;

namespace {

// With both sweep frequencies at 10 Hz, little but the fundamental is left.
const std::string plainTone = "<Harm1>0</Harm1><Harm2>0</Harm2><SpikeOn>0</SpikeOn><FundVol>1</FundVol>";

double hzOfNext(SynthOnBench& bass, size_t frames = 4800) {
    return pitchOf(bass.render(frames).left, 48000.0);
}

}  // namespace

TEST(FMBass, FollowsKeyTransposeAndBendAndGlidesAllTheWay) {
    SynthOnBench bass("FMBass", plainTone + "<Polyphony>Legato</Polyphony><GlideMode>On</GlideMode>");
    bass.type("Transpose", "24");  // the instrument sounds an octave below its keys
    bass.type("GlideTime", "3 s");
    bass.noteOn(45);
    EXPECT_NEAR(hzOfNext(bass), 220.0, 1.0) << "the first note has nowhere to glide from";
    bass.noteOn(33);
    EXPECT_GT(hzOfNext(bass), 190.0);
    bass.render(48000 * 10);
    EXPECT_NEAR(hzOfNext(bass), 110.0, 0.1);
    bass.bend(12.0f);
    EXPECT_NEAR(hzOfNext(bass), 220.0, 1.0);
    EXPECT_EQ(bass.patch->getParameter(PatchParameter::BendRangeUp), 0.5f);
}

TEST(FMBass, PutsAFormantAtTheSweepFrequency) {
    for (const char* wave : {"Saw", "Sine", "Tri"}) {
        SynthOnBench bass("FMBass", "<FundVol>0</FundVol>");
        bass.type("HarmWave", wave);
        for (const char* key : {"Harm1", "Harm2"}) bass.type(key, "1100");
        bass.noteOn(45);
        bass.render(4800);
        const Stereo sound = bass.render(24000);
        const auto level = [&](double hz) { return amplitudeAt(sound.left, hz, 48000.0); };
        EXPECT_GT(level(990.0) + level(1100.0), 8.0 * (level(330.0) + level(3300.0))) << wave;
    }
}

TEST(FMBass, KickInSweepsDownAndEndsWithACycle) {
    for (const char* start : {"8000", "200", "20"}) {
        SynthOnBench bass("FMBass", "<HSpikeLen>1</HSpikeLen>");
        bass.type("Harm1", "200");
        bass.type("HSpikeFreq", start);
        bass.noteOn(36, 127);
        const Stereo sound = bass.render(2500);
        const std::span<const float> samples = sound.left;
        const float peak = peakOf(samples);
        EXPECT_EQ(amplitudeAt(samples.first(480), 5500.0, 48000.0) > 0.05 * peak, start[0] == '8') << start;
        for (size_t i = 2390; i < 2410; ++i) ASSERT_NEAR(samples[i], samples[i - 1], 0.08f * peak) << start;
    }
}

TEST(FMBass, StaysFiniteWithThePitchSlopeAtEitherEnd) {
    for (const float slope : {0.0f, 1.0f}) {
        for (const float wave : {0.0f, 0.5f, 1.0f}) {
            SynthOnBench bass("FMBass",
                              "<HarmKeytrack>1</HarmKeytrack><HEnvDepth>1</HEnvDepth><HSus>1</HSus>");
            bass.set("PitchEnvSlope", slope);
            bass.set("HarmWave", wave);
            bass.noteOn(40);
            const Stereo sound = bass.render(480000, 512);
            EXPECT_TRUE(allFinite(sound.left) && peakOf(sound.left) < 4.0f) << slope << ' ' << wave;
        }
    }
}

TEST(FMBass, EachInstanceShowsAndSavesItsOwnRateTypes) {
    SynthOnBench synced(
        "FMBass",
        "<LFORate>1/8</LFORate><LFOSync>1</LFOSync><RandRate>1/16</RandRate><RandMode>Sync</RandMode>");
    SynthOnBench free("FMBass");
    const InstrumentOnBench loaded(48000.0f, synced.patch->getState());
    for (const auto& [key, text] : {std::pair{"LFORate", "1/8"}, std::pair{"RandRate", "1/16"}}) {
        const int32_t index = free.dsp->findParameter(key, 0);
        EXPECT_TRUE(free.dsp->getParameterInfo(index)->type->getStrings().empty());
        EXPECT_EQ(synced.text(key), text);
        EXPECT_EQ(loaded.dsp->getParameter(index), synced.dsp->getParameter(index));
    }
}

TEST(FMBass, UnisonVoicesGlideTogetherToTheirDetunedPitchesAndSides) {
    SynthOnBench bass(
        "FMBass", plainTone + "<Unison>1</Unison><UnisonDetune>1</UnisonDetune><GlideMode>On</GlideMode>");
    bass.type("GlideTime", "1 s");
    bass.noteOn(57);
    bass.noteOff(57, 10);
    bass.render(9600);
    bass.noteOn(69);
    const Stereo start = bass.render(2400);
    EXPECT_LT(pitchOf(start.left, 48000.0), 130.0);
    EXPECT_LT(pitchOf(start.right, 48000.0), 130.0);
    bass.render(144000);
    const Stereo end = bass.render(9600);
    EXPECT_NEAR(pitchOf(end.left, 48000.0), 220.0 * std::exp2(0.5 / 12.0), 0.5);
    EXPECT_NEAR(pitchOf(end.right, 48000.0), 220.0 * std::exp2(-0.5 / 12.0), 0.5);
}

TEST(FMBass, TheFreeLfoFollowsItsSyncSwitch) {
    const auto play = [](bool isPreparedAgain) {
        SynthOnBench bass("FMBass", plainTone + "<LFOMW>0</LFOMW><LFOTriggerMode>Beat-Sync</LFOTriggerMode>");
        bass.set("LFOSync", 1.0f);
        if (isPreparedAgain) bass.dsp->prepare(nullptr);
        bass.set("LFOTriggerMode", 0.0f);
        bass.noteOn(45);
        return bass.render(9600).left;
    };
    EXPECT_EQ(play(false), play(true));
}

TEST(FMBass, RandomValuesOnTheBeatDoNotDependOnTheBlockSize) {
    const auto play = [](size_t blockSize) {
        SynthOnBench bass(
            "FMBass", "<RandMode>Beat-Sync</RandMode><RandRate>1/32</RandRate><RandHarmDep>1</RandHarmDep>");
        setWhiteNoiseState(1);
        bass.host.setPlaying(true);
        bass.noteOn(45);
        return bass.play(24000, blockSize).left;
    };
    const std::vector<float> small = play(64), large = play(512);
    for (size_t i = 0; i < small.size(); ++i) ASSERT_NEAR(small[i], large[i], 1e-4f) << i;
}

TEST(FMBass, TheShortestReleaseEndsWithoutAStep) {
    SynthOnBench bass("FMBass", plainTone + "<ARel>0</ARel>");
    bass.noteOn(28, 127);
    bass.render(4800);
    bass.noteOff(28);
    bass.render(200);
    const Stereo tail = bass.render(9600);
    for (size_t i = 1; i < tail.size(); ++i) ASSERT_NEAR(tail.left[i], tail.left[i - 1], 0.002f) << i;
    EXPECT_TRUE(bass.flags & ProcessFlag::outputSilent);
}
