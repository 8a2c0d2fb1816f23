#include <gtest/gtest.h>

#include "tests/support/SynthOnBench.h"

using namespace Zel::H3M;

namespace {

double partial(const Stereo& sound, double hz) {
    return amplitudeAt(std::span(sound.left).last(24000), hz, 48000.0);
}

Stereo playA(const std::string& values) {
    SynthOnBench synth("J106", values);
    synth.noteOn(57);
    return synth.render(36000);
}

}  // namespace

TEST(J106, ArpeggiatesAtTheSameSamplesWithAnyBlockSize) {
    std::vector<int32_t> starts[2];
    for (const size_t block : {7, 512}) {
        SynthOnBench synth("J106",
                           "<ArpeggiatorSpeed>8</ArpeggiatorSpeed><ArpeggiatorOnOff>1</ArpeggiatorOnOff>"
                           "<ArpeggiatorMode>Up</ArpeggiatorMode><ArpeggiatorRange>2</"
                           "ArpeggiatorRange><VcaMode>Gate</VcaMode>");
        for (const uint8_t key : {60, 64, 67}) synth.host.send(0x90, key, 100);
        const HeardNotes heard(synth.play(80000, block).left);
        EXPECT_EQ(heard.keys, (std::vector{60, 64, 67, 72, 76, 79, 60}));
        for (size_t i = 0; i < heard.starts.size(); ++i)
            EXPECT_NEAR(heard.starts[i], 12000.0 * double(i), 3.0);
        starts[block == 7] = heard.starts;
    }
    EXPECT_EQ(starts[0], starts[1]);
}

TEST(J106, MixesItsWavesAndFiltersThem) {
    const Stereo saw = playA(""), square = playA("<Osc1Saw>0</Osc1Saw><Osc1Pulse>1</Osc1Pulse>");
    EXPECT_NEAR(partial(saw, 440.0) / partial(saw, 220.0), 0.5, 0.03);
    EXPECT_LT(partial(square, 440.0), 0.01 * partial(square, 220.0));
    EXPECT_GT(partial(playA("<SubOn>1</SubOn><SubLevel>1</SubLevel>"), 110.0), partial(saw, 220.0));
    EXPECT_LT(partial(playA("<VcfCutoff>0.3</VcfCutoff>"), 2200.0), 0.01 * partial(saw, 2200.0));
    EXPECT_LT(partial(playA("<HpfFrequency>1</HpfFrequency>"), 220.0), 0.25 * partial(saw, 220.0));
    EXPECT_EQ(saw.left, saw.right);
    const Stereo chorused = playA("<ChorusMode1>1</ChorusMode1>");
    EXPECT_NE(chorused.left, chorused.right);
}

// Voices share their filters' SIMD lanes in groups of four, and move to other lanes when one ends.
TEST(J106, SixOverlappingNotesSoundAsTheirSum) {
    const auto play = [](int32_t first, int32_t last) {
        SynthOnBench synth("J106",
                           "<Polyphony>Poly</Polyphony><VcaMode>Gate</VcaMode>"
                           "<VcfCutoff>0.5</VcfCutoff><VcfReso>0.7</VcfReso>");
        for (int32_t note = first; note <= last; ++note) synth.noteOn(48 + 5 * note);
        synth.render(1000);
        synth.noteOff(48);
        return synth.render(24000).left;
    };
    std::vector<float> rest = play(0, 5);
    const float peak = peakOf(rest);
    for (int32_t note = 0; note < 6; ++note)
        std::ranges::transform(rest, play(note, note), rest.begin(), std::minus());
    EXPECT_LT(peakOf(rest), 1e-3f * peak);
}

TEST(J106, RecordsAChordAndPlaysItFromOneKey) {
    SynthOnBench synth("J106", "<OscVoiceMode>CHORD</OscVoiceMode>");
    for (const int32_t key : {64, 60, 67}) synth.noteOn(key);
    synth.press("ChordModeRecord");
    EXPECT_EQ(synth.text("ChordModeRecord"), "Off");
    synth.set("ChordModeRecord", 1.0f);
    synth.dsp->prepare(nullptr);  // forgets the keys, and must not record again
    EXPECT_EQ(synth.text("ChordModeShift1") + synth.text("ChordModeShift2") + synth.text("ChordModeShift3"),
              "470");
    synth.noteOn(57);
    const Stereo sound = synth.render(36000);
    for (const double hz : {277.18, 329.63})
        EXPECT_NEAR(partial(sound, hz) / partial(sound, 220.0), 0.5, 0.05);
}

TEST(J106, SustainsThroughItsHoldParameterAndRingsOutItsRelease) {
    SynthOnBench synth("J106", "<EnvRelease>0.5</EnvRelease>");
    synth.control(Controller::sustain, 127);
    synth.noteOn(60);
    synth.noteOff(60, 10);
    synth.render(96000);
    EXPECT_EQ(synth.text("ArpeggiatorHold"), "On");
    const float held = synth.peak(1000);
    synth.control(Controller::sustain, 0);
    synth.render(9600);
    EXPECT_GT(synth.peak(1000), 0.2f * held);
    synth.render(48000);
    EXPECT_TRUE(synth.flags & ProcessFlag::outputSilent);
}

TEST(J106, KeepsItsChorusNoiseEvenThroughoutASlicedBlock) {
    SynthOnBench synth("J106",
                       "<ChorusMode1>1</ChorusMode1><ChorusNoiseOnOff>1</"
                       "ChorusNoiseOnOff><ChorusDryWetMix>0</ChorusDryWetMix>");
    for (int32_t offset = 10; offset < 250; offset += 10)
        synth.send(H3Event::controller(1, offset / 10, offset));
    const Stereo noise = synth.render(256, 256);
    EXPECT_FALSE(synth.flags & ProcessFlag::outputSilent);
    EXPECT_NEAR(rmsOf(std::span(noise.left).last(128)), 0.0005 / std::sqrt(3.0), 0.00006);
}

TEST(J106, GlidesOnlyBetweenOverlappingKeysInLegatoMode) {
    SynthOnBench synth("J106",
                       "<Polyphony>Legato</Polyphony><GlideMode>Legato</GlideMode><GlideTime>1</GlideTime>");
    synth.noteOn(57);
    EXPECT_NEAR(pitchOf(synth.render(4800).left, 48000.0), 220.0, 1.0);
    synth.noteOn(69);
    synth.render(117600);  // half of the five seconds
    EXPECT_NEAR(pitchOf(synth.render(4800).left, 48000.0), 330.0, 2.0);
}
