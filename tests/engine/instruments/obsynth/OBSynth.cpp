#include <gtest/gtest.h>

#include "tests/support/SynthOnBench.h"

using namespace Zel::H3M;

namespace {

const std::string exact =
    "<VoicesPitchCalibration>1</VoicesPitchCalibration><PitchStability>1</PitchStability>"
    "<VoicesPanCalibration>1</VoicesPanCalibration>";
const std::string open = exact + "<FltCutoff>1</FltCutoff>";

Stereo playA(const std::string& values) {
    SynthOnBench synth("OBSynth", values);
    synth.noteOn(57);
    synth.render(4800);
    return synth.render(24000);
}

double partial(const Stereo& sound, double hz) {
    return amplitudeAt(sound.left, hz, 48000.0);
}

}  // namespace

TEST(OBSynth, NamesItsGeneratedRowsAndSwitchesTypesForEachInstance) {
    SynthOnBench synth("OBSynth", "<GlobalLfoSpeed>16</GlobalLfoSpeed><GlobalLfoSync>1</GlobalLfoSync>"),
        other("OBSynth");
    EXPECT_EQ(synth.dsp->getParameterCount(false), 586);
    for (const auto& [key, index, name] : {std::tuple{"300", 300, "[1] Note 13"},
                                           {"448", 448, "[2] Velocity 1"},
                                           {"575", 575, "Step Gate32"},
                                           {"GlobalLfoStep10", 245, "Global LFO Step 10"},
                                           {"Env3FltModeAmount", 585, "Env3->Flt Mode Amount"}}) {
        EXPECT_EQ(synth.dsp->findParameter(key, 0), index);
        EXPECT_STREQ(synth.dsp->getParameterInfo(index)->name, name);
    }
    EXPECT_EQ(synth.text("GlobalLfoSpeed"), "16");
    EXPECT_EQ(other.text("GlobalLfoSpeed"), "0.02");
    EXPECT_EQ(other.text("ArpeggiatorSpeed"), "8");
}

TEST(OBSynth, DetunesEightUnisonVoicesAtEveryOversampling) {
    SynthOnBench synth("OBSynth",
                       open + "<UnisonVoices>8</UnisonVoices><UnisonDetuneAmount>1</UnisonDetuneAmount>");
    synth.noteOn(105);  // 3520 Hz, where 3 cents are 6 Hz
    for (const char* factor : {"x1", "x4", "x2"}) {
        synth.type("Oversampling", factor);
        synth.render(2400);
        const Stereo sound = synth.render(24000);
        const auto level = [&](double cents) { return partial(sound, 3520.0 * std::exp2(cents / 1200.0)); };
        for (const double cents : {0.0, 68.0, -60.0, -80.0, 55.0, -38.0, 71.0, -75.0})
            EXPECT_GT(std::max({level(cents - 0.5), level(cents), level(cents + 0.5)}), 8.0 * level(25.0))
                << factor << " " << cents;
    }
}

TEST(OBSynth, MorphsItsOscillatorsAndItsFilter) {
    const Stereo saw = playA(open), triangle = playA(open + "<Osc1Shape>0</Osc1Shape>");
    EXPECT_NEAR(partial(saw, 440.0) / partial(saw, 220.0), 0.5, 0.02);
    EXPECT_NEAR(partial(triangle, 660.0) / partial(triangle, 220.0), 1.0 / 9.0, 0.01);
    EXPECT_NEAR(partial(playA(open + "<SubMix>1</SubMix><SubShape>0.5</SubShape>"), 110.0),
                partial(saw, 220.0), 0.01);

    const std::string at880 =
        exact + "<VoicesCutoffCalibration>1</VoicesCutoffCalibration><FltCutoff>0.49738</FltCutoff>";
    const auto gain = [&](const char* values, double hz) {
        return partial(playA(at880 + values), hz) / partial(saw, hz);
    };
    EXPECT_NEAR(gain("", 880.0), 0.5, 0.03);
    EXPECT_NEAR(gain("<FltPoleXfade>1</FltPoleXfade>", 880.0), 0.25, 0.03);
    EXPECT_LT(gain("<FltMode>0.5</FltMode>", 880.0), 0.03);
    EXPECT_LT(gain("<FltMode>1</FltMode>", 220.0), 0.08);
    EXPECT_NEAR(gain("<FltBandPassXfade>1</FltBandPassXfade><FltRez>0.75</FltRez>", 880.0), 2.0, 0.1);
}

TEST(OBSynth, SyncsOscillator1ToOscillator2) {
    const std::string fifthUp = open + "<Osc1Frequency>0.572917</Osc1Frequency>";
    EXPECT_NEAR(pitchOf(playA(fifthUp).left, 48000.0), 329.6, 1.0);
    EXPECT_NEAR(pitchOf(playA(fifthUp + "<OscSync>1</OscSync>").left, 48000.0), 220.0, 1.0);
}

TEST(OBSynth, FollowsARouteOnlyWhileItsSwitchIsOn) {
    const std::string route =
        open +
        "<Env3Amount>1</Env3Amount><Env3Sustain>1</Env3Sustain><VoicesEnvCalibration>1</"
        "VoicesEnvCalibration><Env3Osc1PitchAmount>0.75</Env3Osc1PitchAmount>";
    EXPECT_NEAR(pitchOf(playA(route).left, 48000.0), 220.0, 1.0);
    EXPECT_NEAR(pitchOf(playA(route + "<Env3Osc1PitchOnOff>1</Env3Osc1PitchOnOff>").left, 48000.0), 440.0,
                1.0);

    const Stereo panned = playA(open + "<PanSpread>1</PanSpread>");
    EXPECT_GT(rmsOf(panned.left), 50.0f * rmsOf(panned.right)) << "the first note goes to the left";
}

TEST(OBSynth, GlidesFromAKeyOfTheSameBlockButNotWithinTheThreshold) {
    for (const auto& [threshold, hz] : {std::pair{"0", 222.0}, {"0.5", 440.0}}) {
        SynthOnBench synth("OBSynth",
                           open +
                               "<GlideMode>All</GlideMode><GlideTime>1</GlideTime><GlideTimeMode>Fixed "
                               "Time</GlideTimeMode><GlideThreshold>" +
                               threshold + "</GlideThreshold>");
        synth.noteOn(57);
        synth.noteOn(69, 100, 50);
        EXPECT_NEAR(pitchOf(synth.render(2400).left, 48000.0), hz, 3.0);
    }
}

TEST(OBSynth, RecordsChordsAndPlaysThemBack) {
    SynthOnBench synth("OBSynth",
                       open +
                           "<Polyphony>Poly</Polyphony><StepSequencerOn>1</"
                           "StepSequencerOn><StepSequencerPlaybackMode>Record</StepSequencerPlaybackMode>");
    synth.noteOn(57, 90);
    synth.render(2304);
    synth.noteOn(64, 100, 10);
    synth.noteOn(60, 100, 200);  // a new chord, in the block in which the first one ends
    synth.render(256, 256);
    synth.control(Controller::allNotesOff, 0);
    synth.render(64);
    synth.type("StepSequencerPlaybackMode", "Playback");
    std::string pattern;
    for (const char* key : {"288", "320", "352", "416", "289", "321", "StepSequencerNumPlaybackSteps"})
        pattern += synth.text(key) + " ";
    EXPECT_EQ(pattern, "A4 E5 None 90 C5 None 2 ");

    synth.host.context.position = 0.0;
    synth.host.setPlaying(true);
    const Stereo first = synth.play(11000), second = synth.play(12000);
    for (const double hz : {220.0, 329.63}) EXPECT_GT(partial(first, hz), 10.0 * partial(first, 261.63));
    EXPECT_GT(partial(second, 261.63), 3.0 * partial(second, 220.0));
}
