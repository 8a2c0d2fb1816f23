#include <random>
#include <thread>

#include "engine/core/Noise.h"
#include "tests/engine/instruments/drums/DrumOnBench.h"
#include "tests/support/Folders.h"
#include "tests/support/TemporaryFolder.h"

using namespace Zel::H3M;

namespace {

std::vector<std::pair<std::string, std::string>> allModels() {
    std::vector<std::pair<std::string, std::string>> models;
    for (int32_t instrument = 0; instrument < Drum::instrumentCount; ++instrument)
        for (const std::string_view model : Drum::modelInfo(instrument).type->getStrings())
            models.emplace_back(Drum::parameterTable[Drum::Instrument].type->getStrings()[size_t(instrument)],
                                model);
    return models;
}

// The first second of a hit, which then ends by itself.
std::vector<float> playToItsEnd(DrumOnBench& drum) {
    setWhiteNoiseState(1);
    const std::vector<float> sound = drum.hit(48000).left;
    for (int second = 1; second < 10 && drum.voices() > 0; ++second) drum.render(48000);
    EXPECT_EQ(drum.voices() + drum.reportedVoices(), 0);
    return sound;
}

std::vector<float> valuesOf(const kxDSP& dsp) {
    std::vector<float> values;
    for (int32_t index = 0; index < Drum::parameterCount; ++index) values.push_back(dsp.getParameter(index));
    return values;
}

}  // namespace

TEST(DrumKits, AllSoundDifferAndDoNotDependOnTheKitBefore) {
    const auto models = allModels();
    ASSERT_EQ(models.size(), 54u);
    DrumOnBench drum("Percussion", "Tabla");
    std::vector<std::vector<float>> sounds;
    for (const auto& [instrument, model] : models) {
        SCOPED_TRACE(instrument + " " + model);
        drum.choose(instrument, model);
        EXPECT_NE(drum.text(DrumSynth::firstMacroName), "");
        const std::vector<float> sound = playToItsEnd(drum);
        ASSERT_TRUE(allFinite(sound));
        EXPECT_GT(peakOf(sound), 0.126f);
        EXPECT_LT(peakOf(sound), 1.0f);
        for (const std::vector<float>& other : sounds) EXPECT_GT(largestDifference(sound, other), 0.05f);
        sounds.push_back(sound);
    }
    for (size_t index = models.size(); index-- > 0;) {
        drum.choose(models[index].first, models[index].second);
        drum.set("Volume", drum.get("Volume"));  // not from the cache
        EXPECT_EQ(largestDifference(playToItsEnd(drum), sounds[index]), 0.0f) << models[index].second;
    }
}

TEST(DrumKits, SavedKnobsComeBackInANewPartAndInOneThatPlays) {
    DrumOnBench drum("Snare", "Ring");
    for (const auto& [index, value] : {std::pair{Drum::Instrument, 1.0f / 7},
                                       {Drum::Model, 0.5f},
                                       {Drum::Macro1, 0.8f},
                                       {Drum::Velo2, 0.9f},
                                       {Drum::Velo2Target, 0.25f}})
        drum.patch->setPartParameterByIndex(0, index, value);
    const std::string state = drum.patch->getState(), partState = drum.patch->getPartState(0, false);
    const std::vector<float> values = valuesOf(*drum.dsp), sound = drum.hit(9600, 36, 70).left;

    InstrumentOnBench fresh(48000.0f, state, builtContent());
    DrumOnBench playing("Kick", "Hybrid");
    playing.noteOn(36);
    ASSERT_TRUE(playing.patch->setPartState(0, partState, false, false));
    for (InstrumentOnBench* bench : {&fresh, static_cast<InstrumentOnBench*>(&playing)}) {
        Stereo unheard(96000);
        bench->host.render(unheard.left.data(), unheard.right.data(), 96000);
        const std::vector<float> restored = valuesOf(*bench->dsp);
        for (size_t index = 0; index < values.size(); ++index)
            ASSERT_NEAR(restored[index], values[index], 1e-6f) << Drum::parameterTable[index].key;
        bench->noteOn(36, 70);
        EXPECT_LT(largestDifference(bench->render(9600).left, sound), 1e-3f);
    }
}

TEST(DrumKits, AFolderThatComesLateOrMovesBringsTheKitAndLeavesTheKnobs) {
    const auto expectAfterMove = [](InstrumentOnBench& drum, const std::string& root,
                                    const std::vector<float>& values) {
        drum.host.instance.setProperty(Property::contentFolder, root.c_str(), int32_t(root.size() + 1));
        Stereo unheard(9600);
        drum.host.render(unheard.left.data(), unheard.right.data(), 9600);
        for (size_t index = 0; index < values.size(); ++index)
            EXPECT_NEAR(drum.dsp->getParameter(int32_t(index)), values[index], 1e-6f)
                << Drum::parameterTable[index].key;
    };
    DrumOnBench early("Snare", "Ring"), late("Snare", "Ring", 48000.0f, "");
    expectAfterMove(late, builtContent(), valuesOf(*early.dsp));

    early.patch->setPartParameterByIndex(0, Drum::Macro1, 0.8f);
    const std::vector<float> values = valuesOf(*early.dsp);
    InstrumentOnBench saved(48000.0f, early.patch->getState());
    saved.idle();
    saved.render(1);
    expectAfterMove(saved, builtContent(), values);
    expectAfterMove(early, builtContent("/."), values);
}

TEST(DrumKits, FilesSetValuesAndMacrosAndHarmfulLinesAreSkipped) {
    const TemporaryFolder root;
    root.write(
        "Tom/Ninety.adss",
        "Param 28: 1\r\nParam 29: 7\r\nParam 32: -0.5\r\nParam 0: -1\r\nParam 265: 1\r\nParam 2147483647: 1");
    root.write("Tom/Ninety.adsm",
               "ParamOffset\t16\nMacro\t0\tParam\t30\t0\t0.8453608\t0\tDef\t0.1\tTune\n"
               "Macro 0 Param 37 0.2 0.6 1 Def 0.5 Other\nMacro 1 Param -9 0 1 0 Def 0.5 Itself\n"
               "Macro 2 Param -17 0 1 0 Def 1 Model\nMacro 3 Param 2147483647 0 1 0 Def 1 Far\nPitch\t30\n");
    DrumOnBench drum("Tom", "Ninety", 48000.0f, root.path(""));
    EXPECT_EQ(drum.get("KOn"), 0.0f);
    EXPECT_EQ(drum.get("MKtLevel"), 1.0f);
    EXPECT_EQ(drum.get("MKtDecay"), 0.0f);
    EXPECT_EQ(drum.get("Macro1"), 0.5f) << "the last line's default";
    EXPECT_FLOAT_EQ(drum.get("MKtHarmLevel"), 0.6f);
    EXPECT_EQ(drum.text(DrumSynth::firstMacroName), "Tune");
    EXPECT_EQ(drum.text(DrumSynth::pitchText), "440Hz (A)");
    drum.type("MKtFreq", "435");
    EXPECT_EQ(drum.text(DrumSynth::pitchText), "435Hz (A-20)");
    for (int32_t macro = 1; macro < 4; ++macro)
        EXPECT_STREQ(drum.dsp->getParameterInfo(Drum::Macro1 + macro)->name, "");

    EXPECT_GT(peakOf(drum.hit(4800).left), 0.05f) << "a membrane needs no samples";
    drum.render(48000);
    drum.set("MKtOn", 0.0f);
    for (const char* key : {"KOn", "MK9On", "MGnOn", "MSm1On", "MRmOn"}) drum.set(key, 1.0f);
    EXPECT_EQ(peakOf(drum.hit(4800).left), 0.0f);
}

TEST(DrumKits, NotesWaitForTheFirstKitAndAnInstrumentStartsAtItsFirstModel) {
    auto bench = InstrumentOnBench::withContent("DrumSynth");
    bench.noteOn(36);
    EXPECT_EQ(bench.peak(480), 0.0f);
    DrumOnBench drum("Kick", "Trance");
    drum.set("Velo", 0.2f);
    drum.type("Instrument", "Snare");
    drum.idle();
    drum.type("Instrument", "Clap");  // before the snare is adopted
    drum.render(1);
    EXPECT_EQ(drum.get("KOn"), 1.0f);
    drum.settle();
    EXPECT_EQ(drum.get("Model"), 0.0f);
    EXPECT_EQ(drum.get("KOn"), 0.0f);
    EXPECT_EQ(drum.get("Velo"), 1.0f);
}

TEST(DrumKits, ASetOfSamplesWithOneUnfitFileIsNotTaken) {
    const TemporaryFolder root;
    std::filesystem::copy(builtContent("/Noises"), root.path("Noises"));
    std::filesystem::copy(root.path("Noises/CY05.wav"), root.path("Noises/RD07.wav"),
                          std::filesystem::copy_options::overwrite_existing);
    DrumOnBench drum("Kick", "Eighty", 48000.0f, root.path(""));
    EXPECT_EQ(peakOf(drum.hit(480).left), 0.0f);
    drum.dsp->setProperty(DrumSynth::contentRoot, builtContent().c_str(), int32_t(builtContent().size() + 1));
    EXPECT_GT(peakOf(drum.hit(480).left), 0.05f);
}

TEST(DrumSynthThreads, ModelsAndContentRootsChangeDuringARoll) {
    DrumOnBench drum("Snare", "Ring");
    std::atomic<bool> isOver = false;
    std::thread audio([&] {
        std::minstd_rand random;
        for (int hit = 0; hit < 3000; ++hit) {
            if (hit % 16 == 0)
                drum.setParameter(hit % 32 ? Drum::Model : Drum::Instrument, float(random() % 100) / 99.0f);
            EXPECT_TRUE(allFinite(drum.hit(128).left));
        }
        isOver = true;
    });
    for (int round = 0; !isOver; ++round) {
        drum.dsp->idle();
        drum.text(DrumSynth::pitchText);
        drum.dsp->getParameterInfo(Drum::Macro1);
        const std::string root = builtContent(round % 2 ? "" : "/.");
        if (round < 4) drum.dsp->setProperty(Property::contentFolder, root.data(), int32_t(root.size()));
        std::this_thread::yield();
    }
    audio.join();
}
