// What the instruments that own their voices all have to get right.
#include <gtest/gtest.h>

#include <random>

#include "engine/core/Noise.h"
#include "engine/voices/H3DrexSynth.h"
#include "tests/support/SynthOnBench.h"

using namespace Zel::H3M;

namespace {

class AnalogueModels : public testing::TestWithParam<const char*> {
protected:
    int32_t below(int32_t limit) { return int32_t(random() % uint32_t(limit)); }
    void playAtRandom(SynthOnBench& synth, const std::vector<int32_t>& playModes);

    std::minstd_rand random{5};
};

// Polyphony and unison, and those of the arpeggiator and the sequencer, with the first steps of the pattern.
std::vector<int32_t> playModesOf(const kxDSP& dsp) {
    std::vector<int32_t> indices;
    for (int32_t index = 0; index < dsp.getParameterCount(false); ++index) {
        const std::string_view key = dsp.getParameterInfo(index)->key,
                               name = dsp.getParameterInfo(index)->name;
        const bool isEarlyStep =
            key[0] <= '9' && (name.ends_with(" 1") || name.ends_with(" 2") || name.ends_with("Gate1"));
        const bool isVoicing = key == "Polyphony" || key == "Unison" || name == "Mode1";
        if (key.starts_with("Arp") || key.starts_with("StepSeq") || isVoicing || isEarlyStep)
            indices.push_back(index);
    }
    return indices;
}

void AnalogueModels::playAtRandom(SynthOnBench& synth, const std::vector<int32_t>& playModes) {
    constexpr int32_t keys[] = {0, 60, 64, 67}, controllers[] = {64, 64, 64, 64, 121, 123};
    for (int32_t block = 0; block < 150; ++block) {
        for (int32_t offset = below(300); offset < 256; offset += below(150)) {
            const int32_t what = below(10), index = playModes[size_t(below(int32_t(playModes.size())))];
            if (what < 3) synth.noteOn(keys[below(4)], 100, offset);
            if (what == 3 || what == 4) synth.noteOff(keys[below(4)], offset);
            if (what == 5) synth.send(H3Event::controller(controllers[below(6)], 127 * below(2), offset));
            if (what > 5) synth.setParameter(index, below(2) ? float(below(2)) : float(below(130)) / 129.0f);
        }
        synth.host.setPlaying(block % 50 != 49);
        synth.play(256);
    }
    for (const int32_t key : keys) synth.noteOff(key);
    synth.control(Controller::sustain, 0);
}

}  // namespace

TEST_P(AnalogueModels, FallSilentAfterAnyRunOfKeysAndSwitches) {
    for (int32_t run = 0; run < 40; ++run) {
        SynthOnBench synth(GetParam(), "", 8000.0f);
        const std::vector<int32_t> playModes = playModesOf(*synth.dsp);
        playAtRandom(synth, playModes);
        for (const int32_t index : playModes) synth.setParameter(index, 0.0f);
        synth.render(24000);
        ASSERT_EQ(synth.reportedVoices(), 0) << "run " << run;
        ASSERT_TRUE(synth.flags & ProcessFlag::outputSilent) << "run " << run;
    }
}

TEST_P(AnalogueModels, LeaveTheSoundOfAnEarlierPartAsItIs) {
    const auto play = [](const std::string& parts) {
        setWhiteNoiseState(1);
        InstrumentOnBench bench(48000.0f, "<H3Patch>" + parts + "</H3Patch>");
        bench.host.send(0x90, 60, 100, 30);
        Stereo sound(4096);
        bench.host.render(sound.left.data(), sound.right.data(), 4096);
        return sound.right;
    };
    const std::string demo = "<H3Part Type=\"DrexSynthDemo\"/>",
                      model = "<H3Part Type=\"" + std::string(GetParam()) + "\"/>";
    const std::vector<float> first = play(demo), second = play(model), both = play(demo + model);
    EXPECT_GT(peakOf(second), 0.01f);
    for (size_t i = 0; i < both.size(); ++i) ASSERT_NEAR(both[i], first[i] + second[i], 1e-6f) << i;
}

TEST_P(AnalogueModels, StayFiniteWithTheCutoffAboveTheSampleRateAndWithoutATempo) {
    for (const float rate : {8000.0f, 16000.0f}) {
        SynthOnBench synth(
            GetParam(),
            "<FltCutoff>1</FltCutoff><FltRez>1</FltRez><VcfReso>1</VcfReso><VcfEnvAmount>1</VcfEnvAmount>",
            rate);
        synth.noteOn(60);
        const Stereo sound = synth.render(16000);
        EXPECT_TRUE(allFinite(sound.left) && peakOf(sound.left) < 100.0f) << rate;

        synth.host.context.beatsPerSample = synth.host.context.samplesPerBeat = 0.0;
        synth.host.context.playing = true;
        synth.notify(Transport::tempoChanged | Transport::started);
        for (const int32_t index : playModesOf(*synth.dsp)) {
            synth.setParameter(index, 1.0f);
            synth.noteOn(62);
            ASSERT_TRUE(allFinite(synth.render(128).left));
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Types, AnalogueModels,
                         testing::Values("J106", "OBSynth", "SH101", "FMBass", "GranularSynth"),
                         [](const auto& name) { return std::string(name.param); });

TEST(AnalogueModelsInAPatch, GiveItTheirBendRangesButNotWhileItIsSaved) {
    for (const char* type : {"J106", "OBSynth"}) {
        SynthOnBench synth(type, "<PitchBendUpRange>12</PitchBendUpRange>");
        EXPECT_EQ(synth.patch->getParameter(PatchParameter::BendRangeUp), 0.5f);
        synth.patch->postPartParameter(0, synth.dsp->findParameter("PitchBendUpRange", 0), 0.5f);
        synth.patch->getState();
        EXPECT_EQ(synth.patch->getParameter(PatchParameter::BendRangeUp), 0.5f);
        synth.play(1);
        EXPECT_EQ(synth.patch->getParameter(PatchParameter::BendRangeUp), 0.25f);
    }
}

// Any thread may resume an instrument, but only the audio side sets values in a patch.
TEST(AnalogueModelsInAPatch, PassABendRangeOnAfterTheyResume) {
    SynthOnBench synth("J106");
    const float former = synth.patch->getParameter(PatchParameter::BendRangeUp);
    synth.dsp->setProperty(Property::suspend, nullptr, 0);
    synth.set("PitchBendUpRange", 1.0f);
    synth.dsp->setProperty(Property::resume, nullptr, 0);
    EXPECT_EQ(synth.patch->getParameter(PatchParameter::BendRangeUp), former);
    synth.play(1);
    EXPECT_EQ(synth.patch->getParameter(PatchParameter::BendRangeUp), 0.5f);
}

TEST(BendRanges, OfAPatchSurviveSavingAndLoading) {
    const auto rangeOf = [](const InstrumentOnBench& bench) {
        return std::lround(24.0f * bench.patch->getParameter(PatchParameter::BendRangeUp));
    };
    for (const std::string type : {"J106", "OBSynth", "GranularSynth", "FMBass", "MiniClone", "AnaloguePoly",
                                   "VintageBassline", "ModernAnalogV2"}) {
        for (const int32_t semitones : {7, 2}) {  // 2 is what a patch has without an instrument
            InstrumentOnBench bench(type);
            bench.patch->setParameter(PatchParameter::BendRangeUp, float(semitones) / 24.0f);
            InstrumentOnBench loaded(48000.0f, bench.patch->getState());
            EXPECT_EQ(rangeOf(loaded), semitones) << type;
            loaded.patch->prepare(nullptr);
            EXPECT_EQ(rangeOf(loaded), semitones) << type;
        }
    }
}
