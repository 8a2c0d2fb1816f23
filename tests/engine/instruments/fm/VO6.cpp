#include <gtest/gtest.h>

#include <cmath>

#include "engine/core/Noise.h"
#include "engine/instruments/fm/VO6Parameters.h"
#include "engine/samples/WavFileWriter.h"
#include "tests/support/SynthOnBench.h"
#include "tests/support/TemporaryFolder.h"

using namespace Zel::H3M;

namespace {

double hertzOf(double key) {
    return 440.0 * std::exp2((key - 69.0) / 12.0);
}

struct Vo6 : testing::Test {
    // A held sine with the effects' fades over.
    void playSine(int32_t key) {
        synth.set("Op2Level", 0.0f);
        synth.set("Op1Sustain", 1.0f);
        synth.noteOn(key, 127);
        synth.render(4800);
    }
    double level(double hz) {
        return 20.0 * std::log10(std::max(amplitudeAt(synth.render(24000).left, hz, 48000.0), 1e-10));
    }
    // Chooses by text, as a musician does.
    void choose(const char* key, const char* text) {
        const kxParameterInfo& info = *synth.dsp->getParameterInfo(synth.dsp->findParameter(key, 0));
        synth.set(key, info.type->parseText(text, 0.0f));
    }

    InstrumentOnBench synth{"VO6"};
};

}  // namespace

TEST_F(Vo6, KeyScalingFollowsItsKnobAndALegatoNote) {
    choose("PlayMode", "Legato");
    playSine(72);
    const double unscaled = level(hertzOf(72));
    synth.set("Op1Key", 0.25f);  // 6 dB less for each octave above key 60
    synth.render(9600);
    EXPECT_NEAR(level(hertzOf(72)) - unscaled, -6.0, 0.2);
    synth.noteOn(84, 127);
    synth.render(4800);
    EXPECT_NEAR(level(hertzOf(84)) - unscaled, -12.0, 0.2);
}

// Hosts automate parameters by their index, and states name them.
TEST_F(Vo6, KeepsItsParametersInPlace) {
    constexpr std::pair<int32_t, const char*> places[] = {
        {0, "Macro1"},     {8, "Algorithm"},    {13, "Level"},    {14, "Op1Ratio"}, {57, "Op4Bus"},
        {58, "FiltMode"},  {66, "FiltRelease"}, {68, "Lfo1Rate"}, {76, "Lfo2Fade"}, {77, "Sample"},
        {83, "Mod1Src"},   {114, "Mod8Depth"},  {115, "FxAType"}, {116, "FxAP01"},  {140, "FxAP25"},
        {193, "FxM1Type"}, {219, "FxM2Type"},   {244, "FxM2P25"}};
    for (const auto& [index, key] : places) EXPECT_STREQ(synth.dsp->getParameterInfo(index)->key, key);
    EXPECT_EQ(VO6::parameterTable[24].name, std::string_view("Op 1 Bus"));
    EXPECT_EQ(VO6::groupNames[VO6::parameterTable[24].group], std::string_view("Operator 1"));
}

TEST_F(Vo6, FollowsItsModulationList) {
    playSine(69);
    const double plain = level(440.0);
    choose("Mod1Src", "Macro 1");
    choose("Mod1Via", "Mod Wheel");
    choose("Mod1Dest", "Pitch");
    synth.set("Mod1Depth", 1.0f);
    synth.set("Macro1", 1.0f);
    synth.render(9600);
    EXPECT_NEAR(level(440.0), plain, 0.1) << "the wheel is down";
    synth.control(1, 127);
    synth.render(9600);
    EXPECT_NEAR(level(880.0), plain, 0.1);
}

TEST_F(Vo6, TheExpressionPedalIsForTheVolumeUnlessItIsRoutedElsewhere) {
    playSine(69);
    const double plain = level(440.0);
    synth.control(11, 64);
    synth.render(9600);
    EXPECT_NEAR(level(440.0), plain - 11.9, 0.1);
    choose("Mod1Src", "Expression");
    synth.render(9600);
    EXPECT_NEAR(level(440.0), plain, 0.1);
}

TEST_F(Vo6, FollowsTheLfosOfItsPatch) {
    playSine(69);
    const double plain = level(440.0);
    using namespace PatchParameter;
    synth.patch->setParameter(Mod1On, 1.0f);
    synth.patch->setParameter(Mod1Dest, table[Mod1Dest].type->fromStep(1));  // pitch
    synth.patch->setParameter(Mod1Depth, 1.0f);
    EXPECT_NEAR(level(440.0), plain, 0.1) << "it comes with the wheel";
    synth.control(1, 127);
    EXPECT_LT(level(440.0), plain - 6.0);
}

TEST_F(Vo6, TheLfosOfItsPatchReachFilterLevelAndPan) {
    choose("FiltMode", "LP12");
    synth.set("FiltCutoff", VO6::Types::cutoff.toNormalised(440.0f));
    playSine(69);
    using namespace PatchParameter;
    synth.patch->setParameter(Mod1On, 1.0f);
    synth.patch->setParameter(Mod1Depth, 1.0f);
    synth.control(1, 127);
    for (const std::string destination : {"-", "Cutoff", "Reso", "Amp", "Pan"}) {
        synth.patch->setParameter(Mod1Dest, table[Mod1Dest].type->parseText(destination, 0.0f));
        synth.render(24000);
        std::vector<float> peaks;
        for (int i = 0; i < 40; ++i) peaks.push_back(synth.peak(512));
        const auto [lowest, highest] = std::ranges::minmax(peaks);
        EXPECT_EQ(highest > 1.1f * lowest, destination != "-") << destination;
        const Stereo sound = synth.render(4800);
        EXPECT_EQ(sound.left != sound.right, destination == "Pan") << destination;
    }
}

TEST_F(Vo6, SoundsAsNewAfterAResetToItsDefaults) {
    synth.set("Op1Ratio", 0.9f);
    synth.set("Op2Level", 1.0f);
    choose("FiltMode", "HP12");
    synth.dsp->resetParametersToDefaults();
    InstrumentOnBench fresh("VO6");
    for (InstrumentOnBench* bench : {&synth, &fresh}) {
        bench->render(9600);
        bench->noteOn(69);
    }
    EXPECT_NEAR(amplitudeAt(synth.render(9600).left, 440.0, 48000.0),
                amplitudeAt(fresh.render(9600).left, 440.0, 48000.0), 1e-4);
}

TEST_F(Vo6, ItsLfosKeepToTheBeat) {
    for (const char* const trigger : {"Free", "Note", "Beat-Sync"}) {
        choose("Lfo1Sync", "Off");
        choose("Lfo1Shape", "Square");
        choose("Lfo1Trig", trigger);
        choose("Mod1Src", "LFO 1");
        choose("Mod1Dest", "Level");
        synth.set("Mod1Depth", 1.0f);
        synth.dsp->prepare(nullptr);
        choose("Lfo1Sync", "On");  // while it runs
        choose("Lfo1Rate", "1/4");
        synth.noteOn(60);
        for (int32_t half = 0; half < 6; ++half) {  // of a beat at 120 bpm
            synth.render(2400);
            EXPECT_EQ(synth.peak(7200) > 0.01f, half % 2 == 1) << trigger << ", half beat " << half;
            synth.render(2400);
        }
    }
}

// At each control tick, whose length depends on the sample rate.
TEST_F(Vo6, FollowsAKeysPressureInTheSameTimeAtEverySampleRate) {
    const auto levelOnTheWay = [](float sampleRate) {
        SynthOnBench bench("VO6",
                           "<Op2Level>0</Op2Level><Op1Sustain>1</Op1Sustain><Mod1Src>Pressure</Mod1Src>"
                           "<Mod1Dest>Level</Mod1Dest><Mod1Depth>0</Mod1Depth>",
                           sampleRate);
        bench.noteOn(72);
        bench.render(size_t(0.1f * sampleRate));
        bench.send(H3Event::polyPressure(72, 64));
        bench.render(size_t(0.006f * sampleRate));
        return bench.peak(size_t(0.004f * sampleRate));
    };
    const float expected = levelOnTheWay(48000.0f);
    for (const float sampleRate : {44100.0f, 96000.0f, 192000.0f})
        EXPECT_NEAR(levelOnTheWay(sampleRate), expected, 0.1f * expected) << sampleRate;
}

TEST_F(Vo6, AKeysPressureEndsWithItOrWithAReset) {
    choose("PlayMode", "Legato");
    choose("Mod1Src", "Pressure");
    choose("Mod1Dest", "Level");
    synth.set("Mod1Depth", 0.0f);  // pressed keys are silent
    playSine(60);
    for (const auto& [key, end] : {std::pair{60, H3Event::noteOn(67, 127)},
                                   {67, H3Event::noteOff(67)},
                                   {60, H3Event::controller(Controller::resetAllControllers)}}) {
        synth.send(H3Event::polyPressure(key, 127));
        synth.render(4800);
        EXPECT_LT(synth.peak(4800), 0.001f);
        synth.send(end);
        synth.render(4800);
        EXPECT_GT(synth.peak(4800), 0.01f) << int(end.status);
    }
}

TEST_F(Vo6, Filters) {
    playSine(95);  // an octave above the cutoff
    const double plain = level(hertzOf(95));
    synth.set("FiltCutoff", VO6::Types::cutoff.toNormalised(float(hertzOf(83))));
    for (const auto& [mode, gain] :
         {std::pair{"LP12", -12.6}, {"LP24", -24.3}, {"BP12", -3.3}, {"HP12", -0.4}}) {
        choose("FiltMode", mode);
        synth.render(9600);
        EXPECT_NEAR(level(hertzOf(95)) - plain, gain, 0.3) << mode;
    }
    choose("FiltMode", "LP24");
    synth.set("FiltKey", 1.0f);
    synth.render(9600);
    EXPECT_GT(level(hertzOf(95)) - plain, -1.0) << "three octaves up";
}

TEST_F(Vo6, TheFilterIsSwitchedWhileItMoves) {
    playSine(60);
    choose("Mod1Src", "LFO 1");
    choose("Mod1Dest", "Cutoff");
    synth.set("Mod1Depth", 1.0f);
    synth.set("Lfo1Rate", 1.0f);
    synth.set("FiltReso", 1.0f);
    for (const char* other : {"Off", "LP12"}) {
        for (int32_t i = 0; i < 50; ++i) {
            choose("FiltMode", i % 2 ? "LP24" : other);
            ASSERT_LT(synth.peak(9600), 4.0f) << other;
        }
    }
}

TEST_F(Vo6, PlaysLegatoWithAGlide) {
    synth.set("Op2Level", 0.0f);
    choose("PlayMode", "Legato");
    synth.set("GlideTime", VO6::Types::glideTime.toNormalised(0.5f));
    synth.set("Op1Decay", FmTypes::stageTime.toNormalised(0.25f));
    synth.noteOn(57);
    synth.render(48000);
    const float settled = synth.peak(4800);
    synth.noteOn(69);
    EXPECT_NEAR(synth.peak(4800), settled, 0.002f) << "the envelope runs on";
    synth.render(24000);
    EXPECT_GT(level(440.0), -30.0);
    synth.noteOff(69);
    synth.noteOff(57);
    synth.render(48000);
    synth.noteOn(69);
    synth.render(480);
    EXPECT_GT(level(440.0), -30.0) << "no glide without an overlap";
}

TEST_F(Vo6, StartsNotesWithASampleFromItsFolder) {
    const TemporaryFolder folder;
    folder.write("Attacks/list.txt", "Click|../list|Buzz\n");
    std::vector<float> sound(4800);
    for (size_t i = 0; i < sound.size(); ++i) sound[i] = i / 24 % 2 ? 0.5f : -0.5f;
    WavFileWriter(folder.path("Attacks/Buzz.wav"), 48000, 32, 1).writeData(sound.data(), 4800 * 4);
    const std::string path = folder.path("");
    synth.host.instance.setProperty(Property::contentFolder, path.c_str(), int32_t(path.size() + 1));
    const int32_t index = synth.dsp->findParameter("Sample", 0);
    EXPECT_EQ(synth.dsp->getParameterInfo(index)->type->getStrings().size(), 3u) << "Off and two names";

    synth.set("Op1Level", 0.0f);
    synth.set("SampleVel", 0.0f);
    choose("Sample", "Buzz");
    synth.noteOn(60);
    EXPECT_EQ(synth.peak(480), 0.0f) << "it has yet to be loaded";
    synth.dsp->idle();
    synth.noteOn(60);
    EXPECT_NEAR(synth.peak(480), 0.08f, 0.002f);
    synth.render(48000);
    EXPECT_LT(synth.peak(480), 1e-6f) << "it is over";

    choose("Mod1Src", "Macro 1");
    choose("Mod1Dest", "Pitch");
    synth.set("Mod1Depth", 0.0f);
    synth.set("Macro1", 1.0f);
    synth.render(9600);
    synth.noteOn(60);
    EXPECT_NEAR(pitchOf(synth.render(4800).left, 48000.0), 500.0, 5.0) << "an octave lower";

    H3Patch* later = synth.host.addPatch(synth.patch->getState());
    EXPECT_EQ(later->getPartDsp(0)->getParameter(index), 1.0f) << "later patches know the folder";
}

// Slots

TEST_F(Vo6, ChangesEffectsWithoutAGap) {
    playSine(60);
    const double plain = level(hertzOf(60));
    for (const char* effect : {"Chorus", "Phaser", "Compressor", "Off", "Ensemble"}) {
        choose("FxAType", effect);
        for (int call = 0; call < 10; ++call) {
            if (call == 3) synth.dsp->idle();
            const Stereo sound = synth.render(480);
            EXPECT_GT(rmsOf(sound.left), 0.03f) << effect;
        }
    }
    choose("FxAType", "SpringReverb?");
    choose("FxAType", "Off");
    synth.dsp->idle();
    synth.render(4800);
    EXPECT_NEAR(level(hertzOf(60)), plain, 0.01);
}

TEST_F(Vo6, PreparesEffectsWithTheirNewestValues) {
    playSine(60);
    const double plain = level(hertzOf(60));
    choose("FxAType", "ThreeBandEQ");
    synth.dsp->idle();           // builds it
    synth.set("FxAP08", 0.25f);  // its output, to -10 dB
    synth.dsp->prepare(&synth.host.context);
    playSine(60);
    EXPECT_NEAR(level(hertzOf(60)), plain - 10.0, 0.1);
}

TEST_F(Vo6, GivesEachSlotTheParametersOfItsEffect) {
    const int32_t first = synth.dsp->findParameter("FxBP01", 0);
    EXPECT_TRUE(synth.dsp->isParameterHidden(first));
    choose("FxBType", "Compressor");
    for (const bool isBuilt : {false, true}) {
        const kxParameterInfo& info = *synth.dsp->getParameterInfo(first);
        EXPECT_STREQ(info.key, "FxBP01");
        EXPECT_EQ(synth.dsp->getParameter(first), info.defaultValue) << isBuilt;
        EXPECT_FALSE(synth.dsp->isParameterHidden(first));
        EXPECT_TRUE(synth.dsp->isParameterHidden(first + 24));
        synth.dsp->idle();
    }
    synth.set("FxBP02", 0.123f);
    choose("FxBType", "Compressor");
    EXPECT_EQ(synth.dsp->getParameter(first + 1), 0.123f) << "the same effect again";
    choose("FxBType", "Chorus");
    EXPECT_EQ(synth.dsp->getParameter(first + 1), synth.dsp->getParameterInfo(first + 1)->defaultValue);
}

TEST_F(Vo6, SoundsTheSameWhenLoaded) {
    const auto play = [](InstrumentOnBench& instrument) {
        setWhiteNoiseState(1);
        instrument.dsp->prepare(nullptr);
        instrument.noteOn(48);
        instrument.noteOn(64);
        return instrument.render(24000).left;
    };
    choose("Algorithm", "5");
    choose("Op3Ratio", "1.41");
    choose("FiltMode", "LP24");
    synth.set("FiltCutoff", 0.6f);
    choose("Op3Bus", "B");
    choose("FxBType", "Ensemble");
    synth.set("FxBP01", 0.9f);
    choose("FxM1Type", "Compressor");
    const std::vector<float> sound = play(synth);

    const std::string state = synth.patch->getState();
    EXPECT_NE(state.find("<FxBType>Ensemble</FxBType>"), state.npos);
    InstrumentOnBench loaded(48000.0f, state);
    EXPECT_EQ(loaded.patch->getState(), state);
    const std::vector<float> again = play(loaded);
    for (size_t i = 0; i < sound.size(); ++i) ASSERT_NEAR(sound[i], again[i], 1e-5f) << "sample " << i;
}

// A knob that moves a value of an effect around its default leaves it there when it is in the middle.
TEST_F(Vo6, KnobsMoveTheValuesOfAnEffectAroundItsDefaults) {
    InstrumentOnBench loaded(48000.0f,
                             "<H3Patch><H3Part Type=\"VO6\"><FxBType>Compressor</FxBType>"
                             "<H3Assign Source=\"Edit1\" Dest=\"FxBP02\" Mode=\"Relative\"/>"
                             "</H3Part></H3Patch>");
    const int32_t index = loaded.dsp->findParameter("FxBP02", 0);
    const float defaultValue = loaded.dsp->getParameterInfo(index)->defaultValue;
    EXPECT_GT(defaultValue, 0.0f);
    loaded.patch->setParameter(PatchParameter::Edit1, 0.75f);
    EXPECT_NE(loaded.dsp->getParameter(index), defaultValue);
    loaded.patch->setParameter(PatchParameter::Edit1, 0.5f);
    EXPECT_NEAR(loaded.dsp->getParameter(index), defaultValue, 1e-6f);
}

// A preset replaces all that was set before it, in the slots too.
TEST_F(Vo6, LoadsAPresetWhileItPlays) {
    const std::string fresh = synth.patch->getPartState(0, false);
    choose("FxAType", "Chorus");
    synth.set("FxAP01", 0.9f);
    synth.patch->setPartState(0, fresh, false, false);
    synth.host.instance.idle();
    synth.noteOn(60);
    float left[64] = {}, right[64] = {};
    synth.host.render(left, right, 64);  // applies it
    EXPECT_EQ(synth.patch->getPartState(0, false), fresh);
}
