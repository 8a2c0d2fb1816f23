/*
 * Records, loads and plays patterns on the SH101 instrument, then checks the displayed steps or
 * the rendered sound. Pattern tests fill the sequencer with recordFourNotes and read it back as
 * one line with patternOf. Sound tests start from values given at construction and measure pitch,
 * note starts or single samples.
 */
#include <gtest/gtest.h>

#include "tests/support/SynthOnBench.h"

using namespace Zel::H3M;

namespace {

const std::string gated = "<VcaMode>Gate</VcaMode><VcoRange>4'</VcoRange>";
const std::string eighths = gated +
                            "<StepSequencerClockSource>DAW</"
                            "StepSequencerClockSource><StepSequencerStepSpeed>8</StepSequencerStepSpeed>";

// Reads five steps, one more than recordFourNotes fills, so a stray extra step would show. Values
// 51 to 55 are the notes and 179 to 183 the gates of the same steps; "~" marks a legato gate.
std::string patternOf(const SynthOnBench& synth) {
    std::string pattern = synth.text("StepSequencerNumPlaybackSteps") + ":";
    for (int32_t step = 0; step < 5; ++step)
        pattern += " " + synth.text(std::to_string(51 + step)) +
                   (synth.text(std::to_string(179 + step)) == "Legato" ? "~" : "");
    return pattern;
}

void recordFourNotes(SynthOnBench& synth) {
    synth.press("StepSequencerClear");
    synth.set("StepSequencerRecord", 1.0f);
    for (const int32_t key : {60, 62, 64, 65}) {
        // Set before the key goes down, and on for key 60 alone, so only the first step is
        // recorded as legato.
        synth.set("StepSequencerLegato", key == 60 ? 1.0f : 0.0f);
        synth.noteOn(key);
        synth.noteOff(key);
    }
    synth.set("StepSequencerRecord", 0.0f);
}

}  // namespace

TEST(SH101, KeepsARecordedPatternThroughPrepareAndItsDocument) {
    SynthOnBench synth("SH101");
    recordFourNotes(synth);
    const std::string expected = "4: C5~ D5 E5 F5 None";
    EXPECT_EQ(patternOf(synth), expected);
    synth.dsp->prepare(nullptr);
    synth.set("StepSequencerRecord", 0.0f);
    synth.set("StepSequencerPlayback", 1.0f);
    EXPECT_EQ(patternOf(synth), expected);

    // Starts with legato on, unlike the instrument whose state it receives, to show that this
    // setting does not spill into the restored gates.
    SynthOnBench loaded("SH101", "<StepSequencerLegato>1</StepSequencerLegato>");
    ASSERT_TRUE(loaded.patch->setPartState(0, synth.patch->getPartState(0, false), false, false));
    loaded.play(1);
    EXPECT_EQ(patternOf(loaded), expected);

    // The shift must take effect exactly once: C5 moves behind F5, within the four played steps,
    // and takes its legato gate along.
    synth.set("StepSequencerTimeShiftLeft", 1.0f);
    synth.dsp->prepare(nullptr);  // before idle has released the button
    EXPECT_EQ(patternOf(synth), "4: D5 E5 F5 C5~ None");
    synth.press("StepSequencerTimeShiftRight");
    EXPECT_EQ(patternOf(synth), expected);
}

TEST(SH101, RecordsTiesAndRestsOnlyWhileRecording) {
    SynthOnBench synth("SH101");
    // Pressed before recording starts, so it must leave no step; the key and the three buttons
    // below make the four expected ones.
    synth.press("StepSequencerTie");
    synth.set("StepSequencerRecord", 1.0f);
    synth.noteOn(61);
    for (const char* button : {"StepSequencerTie", "StepSequencerRest", "StepSequencerTie"})
        synth.press(button);
    synth.set("StepSequencerPlayback", 1.0f);
    EXPECT_EQ(patternOf(synth), "4: C#5 Tie None Tie None");
}

TEST(SH101, StartsItsPatternOnTheBeatOfAPreRoll) {
    SynthOnBench synth("SH101", eighths);
    recordFourNotes(synth);
    for (const char* gate : {"179", "180", "181", "182"}) synth.set(gate, 0.3f);
    synth.set("StepSequencerPlayback", 1.0f);
    synth.play(48000);
    // Eighths are 12000 samples apart, so -1.125 quarters lies 3000 samples before -1. That is
    // eighth -2, which wraps to the third of four steps, so 64 sounds first.
    synth.host.context.position = -1.125;
    synth.host.setPlaying(true);
    const HeardNotes heard(synth.play(46000).left);
    EXPECT_EQ(heard.keys, (std::vector{64, 65, 60, 62}));
    for (size_t i = 0; i < heard.starts.size(); ++i)
        EXPECT_NEAR(heard.starts[i], 3005.0 + 12000.0 * double(i), 10.0);
}

TEST(SH101, KeepsALockedPatternWhileOtherValuesAreLoaded) {
    SynthOnBench synth("SH101", "<StepSequencerLocked>1</StepSequencerLocked>");
    recordFourNotes(synth);
    synth.dsp->setProperty(code("opbs"), nullptr, 0);
    // Between the two property calls the locked pattern ignores its own values, while the cutoff
    // still takes 0.5 and reads "50".
    for (const char* key : {"51", "StepSequencerNumPlaybackSteps", "VcfCutoff"}) synth.set(key, 0.5f);
    synth.dsp->setProperty(code("opas"), nullptr, 0);
    EXPECT_EQ(patternOf(synth), "4: C5~ D5 E5 F5 None");
    EXPECT_EQ(synth.text("VcfCutoff"), "50");
}

TEST(SH101, TunesItsRangesAndSubOscillator) {
    const std::string subOnly = gated + "<OscSaw>0</OscSaw><SubLevel>1</SubLevel>";
    // Key 69 gives 440 Hz at 4'. At 16' it is two octaves lower, 110 Hz, and the transpose of 12
    // doubles that to 220. The sub oscillator alone sounds one octave down, or two as "2 narrow".
    const std::pair<std::string, double> cases[] = {
        {gated, 440.0},
        {"<VcoRange>16'</VcoRange><GlobalTranspose>12</GlobalTranspose>", 220.0},
        {subOnly, 220.0},
        {subOnly + "<SubType>2 narrow</SubType>", 110.0}};
    for (const auto& [values, hz] : cases) {
        SynthOnBench synth("SH101", values);
        synth.noteOn(69);
        EXPECT_NEAR(pitchOf(synth.render(9600, 1).left, 48000.0), hz, 0.5) << values;
    }
}

TEST(SH101, RepeatsAHeldNoteWithItsLfo) {
    SynthOnBench synth("SH101",
                       gated + "<VcaEnvTrig>Lfo</VcaEnvTrig><LfoSpeed>8</LfoSpeed><LfoSync>1</LfoSync>");
    synth.noteOn(69);
    const HeardNotes heard(synth.render(40000, 512).left);
    ASSERT_EQ(heard.starts.size(), 4u);
    // Repeats come every 12000 samples, so the fourth starts at 36000 and a fifth would fall
    // beyond the 40000 rendered.
    EXPECT_NEAR(heard.starts[3], 36000.0, 30.0);
}

TEST(SH101, CrushesAndHoldsSamplesInItsLoFiStage) {
    SynthOnBench synth("SH101",
                       "<LofiOnOff>1</LofiOnOff><LofiDryWet>1</LofiDryWet><BitCrushAmount>1</BitCrushAmount>"
                       "<DecimatorAmount>1</DecimatorAmount><OutputVolume>1</OutputVolume>");
    synth.noteOn(48);
    const Stereo sound = synth.render(3200);
    // Silence would pass both checks in the loop, so rule it out first.
    EXPECT_GT(peakOf(sound.left), 0.0f);
    for (size_t i = 0; i < sound.size(); ++i) {
        // Integer division finds the first sample of each group of 31, for example 40 / 31 * 31 =
        // 31. Comparing left with right also shows that both channels hold the same value.
        ASSERT_EQ(sound.left[i], sound.right[i / 31 * 31]) << i;
        ASSERT_EQ(std::fmod(sound.left[i], 0.0625f), 0.0f) << i;
    }
}
