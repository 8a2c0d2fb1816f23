#include "engine/instruments/classic/modern/ModernAnalogV2.h"

#include <gtest/gtest.h>

#include "tests/engine/instruments/classic/ClassicBench.h"
#include "tests/support/Folders.h"
#include "tests/support/TemporaryFolder.h"

using namespace Zel::H3M;

namespace {

constexpr double middleC = 261.63;

struct Synth : ClassicBench {
    explicit Synth(float sampleRate = 48000.0f) : ClassicBench("ModernAnalogV2", sampleRate) {}

    void route(const char* source, const char* destination, float depth = 1.0f) {
        choose("MMSrc1", source);
        choose("MMDst1", destination);
        edit("MMDepth1", depth);
    }
    void loadShapes() {
        idle();
        render(64);
    }
    int32_t voicesLeft() {
        render(24000);
        return voices();
    }
};

struct ModernAnalog : testing::Test, Synth {};

TEST_F(ModernAnalog, HasItsTableAndTypesThatFollowOtherValues) {
    ASSERT_EQ(Modern::parameters.size(), 559);
    for (const auto& [key, index] : {std::pair{"Osc1On", 32},
                                     {"Filter1Input", 66},
                                     {"Env1Del", 105},
                                     {"Mod2Preset", 185},
                                     {"MM2Dst1", 441},
                                     {"PolyMode", 501},
                                     {"Unused00", 527},
                                     {"Rsrvd49", 558}})
        EXPECT_EQ(indexOf(key), index) << key;
    edit("InitPhase1", 0.495f);
    EXPECT_EQ(shown("InitPhase1"), "180 deg");
    choose("Shape1", "Physical");
    EXPECT_EQ(shown("InitPhase1"), "-");
    choose("Filter2Mode", "Sallen HP6");
    EXPECT_EQ(shown("Filter2DistMode"), "Soft");
    EXPECT_EQ(shown("Mod1Step1Length"), "1/8");
    edit("Mod1Sync", 0.0f);
    EXPECT_EQ(shown("Mod1Step1Length"), "416 ms");
    choose("GlideMode", "Seq-Legato");
    EXPECT_EQ(shown("GlideTime"), "25 %");
    EXPECT_EQ(shown("GlideMax"), "-");
}

TEST(ModernAnalogV2, EveryShapeSoundsThroughEveryFilterMode) {
    Synth synth(22050.0f);
    for (const std::string filter : {"Filter1", "Filter2"}) {
        synth.edit(filter + "Cutoff", 0.4f);
        synth.edit(filter + "Reso", 0.8f);
    }
    for (const std::string_view shape : synth.typeOf("Shape1").getStrings()) {
        synth.choose("Shape1", shape);
        for (const char* key : {"Filter1Mode", "Filter2Mode"}) {
            for (const std::string_view mode : synth.typeOf(key).getStrings()) {
                synth.choose(key, mode);
                synth.noteOn(57);
                const float peak = synth.peak(6000);
                EXPECT_TRUE(peak > 1e-3f && peak < 50.0f) << shape << " through " << mode << ": " << peak;
                synth.dsp->releaseVoices();
            }
            synth.edit(key, 0.0f);
        }
    }
}

// Their delay lines follow the pitch.
TEST(ModernAnalogV2, ModelsThatRingSoundAlikeOnABentAndAPlainKey) {
    for (const char* shape : {"Feedback", "Physical"}) {
        const auto levelOf = [&](int32_t key, float bend) {
            Synth synth;
            synth.choose("Shape1", shape);
            synth.edit("O1_P2", 0.0f);  // bows the string
            synth.noteOn(key);
            synth.render(4800);
            synth.bend(bend);
            synth.render(48000);
            return amplitudeAt(synth.listen(), 329.63, 48000.0);
        };
        EXPECT_NEAR(levelOf(57, 7.0f) / levelOf(64, 0.0f), 1.0, 0.1) << shape;
    }
}

TEST(ModernAnalogV2, TheOpenPhaserIsStableAtALowRate) {
    Synth synth(22050.0f);
    synth.choose("Filter1Mode", "Phaser");
    synth.edit("Filter1Post", 0.7f);
    synth.noteOn(60);
    const auto sound = synth.listen();
    EXPECT_TRUE(allFinite(sound));
    EXPECT_LT(peakOf(sound), 2.0f);
}

TEST_F(ModernAnalog, FiltersThatFeedEachOtherStayFinite) {
    choose("Filter1Input", "Filt 2 Out");
    choose("Filter1Mode", "Bell Q8");
    edit("Filter1Cutoff", 0.5f);
    for (const char* key : {"Filter1Reso", "FilterOut1", "FilterOut2"}) edit(key, 1.0f);
    noteOn(60);
    const Stereo sound = render(96000);
    EXPECT_TRUE(allFinite(sound.left));
    EXPECT_LT(peakOf(sound.left), 1000.0f);
}

TEST(ModernAnalogV2, ANoteIsTheSameAtHighRatesAndInAnyBlocks) {
    const auto play = [](size_t factor, int32_t blockSize) {
        Synth synth(48000.0f * float(factor));
        synth.edit("Env2Dec", 0.2f);
        synth.edit("Env2Sus", 0.4f);
        synth.noteOn(60);
        return synth.render(9600 * factor, blockSize).left;
    };
    const auto plain = play(1, 64);
    EXPECT_NEAR(pitchOf(std::span(plain).last(4096), 48000.0), middleC, 0.5);
    for (const size_t factor : {1, 2, 4}) {
        for (const int32_t blockSize : {1, 7, 1024}) {
            const auto sound = play(factor, blockSize);
            const size_t latency = factor == 1 ? 0 : 2;  // of the interpolation
            for (size_t i = 0; i + latency < plain.size(); ++i)
                ASSERT_NEAR(sound[(i + latency) * factor], plain[i], 1e-5f)
                    << factor << "x, blocks of " << blockSize;
        }
    }
}

TEST(ModernAnalogV2, LeavesThePartsBeforeItAudibleAtHighRates) {
    EngineHost host(96000.0f);
    host.addPatch(
        R"(<H3Patch><H3Part Type="TestSynth"/><H3Part Type="ModernAnalogV2"><MasterVol>0</MasterVol></H3Part></H3Patch>)");
    host.send(0x90, 60, 100);
    Stereo sound(4096);
    host.render(sound.left.data(), sound.right.data(), 4096);
    EXPECT_GT(peakOf(sound.left), 0.1f);
}

TEST_F(ModernAnalog, SmartUnisonSharesItsVoicesBetweenKeys) {
    edit("Unison", 1.0f);
    noteOn(60);
    EXPECT_EQ(voicesLeft(), 10);
    noteOn(67);
    EXPECT_EQ(voicesLeft(), 10);
    noteOff(60);
    EXPECT_EQ(voicesLeft(), 5);
    dsp->setProperty(ModernAnalogV2::killVoice, nullptr, 0);
    int32_t size = 0;
    EXPECT_EQ(*static_cast<const int32_t*>(dsp->getProperty(ModernAnalogV2::voiceCount, &size)), 4);
}

TEST_F(ModernAnalog, TheSecondUnisonVoiceComesAfterTheWholeDelay) {
    for (const char* key : {"Unison", "UnisonDelay"}) edit(key, 1.0f);
    choose("UnisonVoices", "2");
    noteOn(60);
    EXPECT_EQ(peakOf(render(24000).right), 0.0f);
    EXPECT_GT(peakOf(render(500).right), 0.01f);
}

TEST_F(ModernAnalog, LegatoGlidesNoFurtherThanGlideMax) {
    choose("PolyMode", "Mono");
    choose("GlideMode", "Legato");
    choose("GlideShape", "Exp");
    choose("GlideMax", "5");
    edit("GlideTime", 0.6f);
    noteOn(60);
    render(640);
    noteOn(76);
    EXPECT_NEAR(pitch(), middleC * std::exp2(11.0 / 12.0), 1.0);
    render(96000);
    EXPECT_NEAR(pitch(), middleC * std::exp2(16.0 / 12.0), 1.0);
    EXPECT_EQ(voices(), 1);
}

TEST_F(ModernAnalog, MonoRetriggerReturnsToTheHeldKeyWithAllVoices) {
    choose("PolyMode", "Mono (Retr)");
    edit("Unison", 1.0f);
    choose("UnisonVoices", "2");
    for (const int32_t key : {60, 72}) noteOn(key);
    EXPECT_EQ(voicesLeft(), 2);
    noteOff(72);
    EXPECT_EQ(voicesLeft(), 10);
    noteOff(60);
    EXPECT_EQ(voicesLeft(), 0);
}

TEST_F(ModernAnalog, MatrixRowsFollowTheirSwitchesAndControlSources) {
    edit("Macro1", 0.625f);
    route("Macro1", "Pitch");  // a quarter of four octaves
    noteOn(60);
    EXPECT_NEAR(pitch(), 2.0 * middleC, 1.0);
    edit("MMOn1to5", 0.0f);
    EXPECT_NEAR(pitch(), middleC, 0.5);
    edit("MMOn1to5", 1.0f);
    choose("MMCtrlSrc1", "Wheel");
    edit("MMCtrlMod1", 1.0f);
    EXPECT_NEAR(pitch(), middleC, 0.5);
    control(Controller::modWheel, 127);
    EXPECT_NEAR(pitch(), 2.0 * middleC, 1.0);
}

TEST_F(ModernAnalog, VelocityToAmpSilencesTheSoftestNote) {
    route("Velo", "Amp");
    noteOn(60, 1);
    EXPECT_EQ(peak(4800), 0.0f);
    noteOn(62, 127);
    EXPECT_GT(peak(4800), 0.01f);
}

TEST_F(ModernAnalog, AShapeBringsItsDefaultsButNotWhileASoundIsLoaded) {
    choose("Shape2", "Poly-Saw");
    choose("Shape1", "Pulse");
    EXPECT_EQ(get("O1_P1"), 0.5f);
    EXPECT_EQ(get("Wide2"), 1.0f);
    edit("O1_P1", 1.0f);
    edit("Wide2", 0.0f);
    choose("Mod1Step2Shape", "UP Full");
    EXPECT_EQ(shown("Mod1Preset"), "Custom");
    choose("Mod1Preset", "C");

    const ClassicBench loaded(48000.0f, patch->getState());
    for (int32_t index = 0; index < 559; ++index)
        EXPECT_EQ(loaded.dsp->getParameter(index), dsp->getParameter(index))
            << dsp->getParameterInfo(index)->key;
}

TEST_F(ModernAnalog, TheShapesOfBankAMoveTheSound) {
    setText(ModernAnalogV2::ContentRoot, builtContent());
    setText(ModernAnalogV2::Bank1, "Bank A");
    choose("Mod1Preset", "Square");
    loadShapes();
    EXPECT_EQ(shown("Mod1Preset"), "Square");
    EXPECT_NE(patch->getState().find("CNST Lo"), std::string::npos);
    route("Mod LFO1", "Pitch", 0.5f + 0.5f * std::pow(0.25f, 0.4f));
    noteOn(60);
    for (const double ratio : {2.0, 0.5, 2.0})
        EXPECT_NEAR(pitchOf(listen(7200), 48000.0), ratio * middleC, 2.0);
}

TEST_F(ModernAnalog, AShapeComesBackBeforeItsBankIsNamed) {
    setText(ModernAnalogV2::Bank1, "Bank A");
    choose("Mod1Preset", "Pump");
    ClassicBench loaded(48000.0f, patch->getState());
    loaded.setText(ModernAnalogV2::Bank1, "Bank A");
    EXPECT_EQ(loaded.shown("Mod1Preset"), "Pump");
}

TEST_F(ModernAnalog, ShapeFilesStayWithinTheirModulatorAndTheirFolder) {
    const TemporaryFolder folder;
    folder.write("LFO/Mine/A.lfo", "Param 0: 7\nParam 4: 0.5\nParam 36: 1\nnonsense\n");
    folder.write("A.lfo", "Param 4: 0.9\n");
    setText(ModernAnalogV2::ContentRoot, folder.path(""));
    for (const char* bank : {"Mine", ".."}) setText(ModernAnalogV2::Bank1, bank);
    loadShapes();
    EXPECT_EQ(get("Mod1NumSteps"), 1.0f);
    EXPECT_EQ(get("Mod1Step1Length"), 0.5f);
    EXPECT_EQ(shown("Mod2Preset"), "A");

    const int32_t slot = 1;
    dsp->setProperty(ModernAnalogV2::StoreShape1, &slot, sizeof slot);
    render(64);
    EXPECT_EQ(shown("Mod1Preset"), "User B");
    edit("Mod1Step1Length", 0.0f);
    choose("Mod1Preset", "User B");
    loadShapes();
    EXPECT_EQ(get("Mod1Step1Length"), 0.5f);
}

TEST(ModernAnalogV2, PlaysTheIntervalsOfTheSequencerAboveIt) {
    ClassicBench bench(48000.0f, R"(<H3Patch>
        <H3Part Type="StepSequencerV2" Children="1"><SeqOn>1</SeqOn><SeqNotesOn>0</SeqNotesOn>
            <SeqNote2a>7</SeqNote2a><SeqNote3a>-12</SeqNote3a></H3Part>
        <H3Part Type="ModernAnalogV2"><MMSrc1>Seq Note</MMSrc1><MMDepth1>1</MMDepth1><MMDst1>Pitch</MMDst1></H3Part>
        </H3Patch>)");
    bench.host.send(0x90, 60, 100);
    for (const double semitones : {0.0, 7.0, -12.0}) {
        Stereo step(6000);
        bench.host.render(step.left.data(), step.right.data(), 6000);
        EXPECT_NEAR(pitchOf(std::span(step.left).subspan(1000, 4096), 48000.0),
                    middleC * std::exp2(semitones / 12.0), 1.5);
    }
}

}  // namespace
