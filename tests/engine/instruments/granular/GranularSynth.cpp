#include "engine/instruments/granular/GranularSynth.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/samples/WavFileWriter.h"
#include "tests/support/SynthOnBench.h"
#include "tests/support/TemporaryFolder.h"

using namespace Zel::H3M;
using namespace Zel::H3M::Granular;

namespace {

// The content folder is "content"; one sample lies outside it.
struct Samples : TemporaryFolder {
    Samples() {
        write("content/list.txt", "Low|High|Ramp|../Outside|Missing\n");
        add("content/Low", sineWave(200.0, 48000, 0.25f, 48000.0).left);
        add("content/High", sineWave(500.0, 4800, 0.25f, 48000.0).left);
        add("Outside", sineWave(300.0, 4800, 0.25f, 48000.0).left);
        std::vector<float> ramp(48000);
        for (size_t i = 0; i < ramp.size(); ++i) ramp[i] = float(i) / 48000.0f;
        add("content/Ramp", ramp);
    }
    void add(const std::string& name, const std::vector<float>& values, int32_t channels = 1) const {
        WavFileWriter(path(name + ".wav"), 48000, 32, channels)
            .writeData(values.data(), 4 * std::ssize(values));
    }
};

// Only grains, unspread and in the middle, with the filter open and the shortest attack.
class Cloud : public SynthOnBench {
public:
    explicit Cloud(const Samples& samples, const std::string& values = "")
        : SynthOnBench(
              "GranularSynth",
              "<VaLevel>0</VaLevel><GrainSpread>0</GrainSpread><GrainStereoSpread>0</GrainStereoSpread>"
              "<FilterCutoff>1</FilterCutoff><FilterResonance>0</FilterResonance><23>0</23>" +
                  values,
              48000.0f, samples.path("content")) {
        idle();
        render(1);
    }
    void choose(std::string_view name) {
        type("SampleFile", name);
        idle();
    }
    void name(std::string_view file) {
        dsp->setProperty(Property::sampleFileName, file.data(), int32_t(file.size()));
        idle();
    }
    void route(const char* source, const char* target, const char* slotType = "Positive") {
        type("138", source);
        type("139", target);
        type("140", "On");
        type("143", slotType);
    }
    double hz() { return pitchOf(render(4800).left, 48000.0); }
    // With the sample "Ramp": where in it the grains play, times their number.
    float position(size_t frames) { return render(frames).left.back() / (0.75f * 0.125f); }
};

const std::string longGrains =
    "<GrainInterval>1</GrainInterval><GrainLength>1</GrainLength><GrainShapeAttack>0</GrainShapeAttack>"
    "<GrainShapeDecay>0</GrainShapeDecay>";

}  // namespace

TEST(GranularSynth, StartsASyncedGrainEverySixteenth) {
    const Samples samples;
    Cloud cloud(samples,
                "<GrainInterval>16</GrainInterval><GrainIntervalSync>1</GrainIntervalSync><GrainLength>0.2</"
                "GrainLength>");
    EXPECT_EQ(cloud.text("GrainInterval"), "16");
    cloud.noteOn(60);
    const std::vector<int32_t> starts = HeardNotes(cloud.render(30000, 7).left).starts;
    ASSERT_EQ(starts.size(), 5u);
    for (size_t i = 2; i < starts.size(); ++i) EXPECT_EQ(starts[i] - starts[i - 1], 6000);
}

TEST(GranularSynth, GrainsStayInTuneLateInALongSampleAndFollowTheBend) {
    const Samples samples;
    samples.add("content/Long", sineWave(1000.0, 48000 * 12, 0.25f, 48000.0).left);
    Cloud cloud(samples, longGrains + "<GrainPosition>0.9</GrainPosition>");
    cloud.name("Long.wav");
    cloud.noteOn(37);
    EXPECT_NEAR(cloud.hz(), 1000.0 * std::exp2(-23.0 / 12.0), 0.2);
    cloud.control(Controller::allSoundOff, 0);
    cloud.bend(11.0f);
    cloud.render(1);
    cloud.noteOn(37);
    EXPECT_NEAR(cloud.hz(), 500.0, 0.5);
}

TEST(GranularSynth, TheFirstGrainHasItsOwnNotesPositionAndDirection) {
    const struct {
        const char* slotType;
        float reverse, start;
    } cases[] = {{"Positive", 0, 0.7f}, {"Negative", 0, 0.3f}, {"Bipolar", 1, 0.4f}, {"Reversed", 1, 0.2f}};
    const Samples samples;
    for (const auto& [slotType, reverse, start] : cases) {
        Cloud cloud(
            samples,
            longGrains +
                "<SampleFile>Ramp</SampleFile><GrainPosition>0.5</GrainPosition><142>0.4</142><64>0.5</64>");
        cloud.route("Velocity1", "Grain Position", slotType);
        cloud.set("ReverseProbability", reverse);
        cloud.noteOn(60, 127);
        EXPECT_NEAR(cloud.position(2400), start + (reverse > 0 ? -0.05f : 0.05f), 0.002f) << slotType;
    }
}

TEST(GranularSynth, SteadyStateBeginsWithAFullCloud) {
    const Samples samples;
    Cloud cloud(samples, longGrains + "<SampleFile>Ramp</SampleFile><GrainPosition>0.05</GrainPosition>");
    cloud.type("GrainLength", "1000");
    cloud.type("GrainInterval", "99");
    cloud.type("SteadyStateTriggerMode", "Steady State");
    cloud.noteOn(60);
    EXPECT_NEAR(cloud.position(480), 11.0f * 0.06f, 0.01f);
}

TEST(GranularSynth, OscillatorModeRepeats1024FramesAndCanBeLeftUnderANote) {
    const Samples samples;
    Cloud cloud(samples,
                "<SampleFile>Ramp</SampleFile><SamplePlaybackMode>Oscillator</"
                "SamplePlaybackMode><GrainPosition>1</GrainPosition>");
    cloud.noteOn(84);
    EXPECT_NEAR(cloud.hz(), 48000.0 / 256.0, 0.2);
    cloud.set("SamplePlaybackMode", 0.0f);
    cloud.set("GrainPosition", 0.1f);
    cloud.render(96000);
    EXPECT_GT(cloud.peak(24000), 0.01f);
}

TEST(GranularSynth, ReadsNothingOutsideOddSamples) {
    const Samples samples;
    for (const int32_t frames : {1, 2, 3, 500, 1050}) {
        for (const int32_t channels : {1, 2, 3}) {
            const std::string name = std::to_string(frames) + "x" + std::to_string(channels);
            samples.add("content/" + name, std::vector<float>(size_t(frames * channels), 0.5f), channels);
            for (const float mode : {0.0f, 1.0f}) {
                Cloud cloud(samples,
                            "<Polyphony>Poly</Polyphony><ReverseProbability>0.5</"
                            "ReverseProbability><GrainInterval>0</GrainInterval>");
                cloud.name(name + ".wav");
                cloud.set("SamplePlaybackMode", mode);
                cloud.set("GrainSpread", 1.0f);
                for (int32_t key = 0; key < 128; key += 9) cloud.noteOn(key);
                EXPECT_TRUE(allFinite(cloud.render(4800).right)) << name;
            }
        }
    }
}

TEST(GranularSynth, AHeldNoteFollowsTheChosenSampleButNotOutOfTheFolder) {
    const Samples samples;
    Cloud cloud(samples, "<SampleFile>Missing</SampleFile>" + longGrains);
    cloud.noteOn(60);
    EXPECT_EQ(cloud.peak(480), 0.0f);
    cloud.choose("Low");
    EXPECT_NEAR(cloud.hz(), 200.0, 1.0);
    cloud.name("High.wav");
    EXPECT_NEAR(cloud.hz(), 500.0, 2.0);
    cloud.choose("../Outside");
    cloud.render(480);
    EXPECT_LT(cloud.peak(4800), 1e-6f);
    cloud.name("./../Outside.wav");
    EXPECT_LT(cloud.peak(4800), 1e-6f);
}

TEST(GranularSynth, EachInstanceHasItsOwnListAndSavesTheNameOfItsChoice) {
    const Samples samples, others;
    others.write("content/list.txt", "High|Low|Ramp");
    Cloud cloud(samples, "<SampleFile>Ramp</SampleFile>");
    const InstrumentOnBench loaded(48000.0f, cloud.patch->getState(), others.path("content"));
    EXPECT_EQ(loaded.dsp->getParameter(SampleFile), 1.0f);
    EXPECT_EQ(cloud.text("SampleFile"), "Ramp");

    cloud.name("Low.wav");
    cloud.dsp->prepare(nullptr);
    int32_t size = 0;
    EXPECT_STREQ(static_cast<const char*>(cloud.dsp->getProperty(Property::sampleFileName, &size)),
                 "Ramp.wav");
    EXPECT_EQ(size, 8);
}

TEST(GranularSynth, FindsItsSampleWhenTheFolderComesLate) {
    const Samples samples;
    SynthOnBench synth("GranularSynth", "<VaLevel>0</VaLevel>");
    synth.idle();
    const std::string folder = samples.path("content");
    synth.host.instance.setProperty(Property::contentFolder, folder.c_str(), int32_t(folder.size() + 1));
    synth.idle();
    synth.noteOn(60);
    EXPECT_GT(synth.peak(9600), 0.01f);
}

TEST(GranularSynth, TheFilterRingsAtTwiceItsCutoff) {
    SynthOnBench synth("GranularSynth",
                       "<VaShape>0.5</VaShape><VaLevel>0.005</VaLevel><FilterResonance>1</FilterResonance>");
    synth.noteOn(69);
    const auto levelAt = [&](const char* cutoff) {
        synth.type("FilterCutoff", cutoff);
        synth.render(96000);
        return synth.peak(4800);
    };
    EXPECT_GT(levelAt("220"), 5.0f * std::max(levelAt("200"), levelAt("240")));
}

TEST(GranularSynth, ThePitchStepperAndASyncedLoopKeepTime) {
    const Samples samples;
    Cloud cloud(samples,
                "<SamplePlaybackMode>Oscillator</SamplePlaybackMode><SampleFile>Ramp</SampleFile>"
                "<50>Pitch Stepper</50><51>4</51><54>4</54><93>1</93><95>+12</95><97>-12</97><98>+24</98>");
    cloud.route("Lfo1", "Grain Transpose");
    cloud.set("GrainTranspose", 0.0f);
    cloud.noteOn(84);
    for (const double ratio : {2.0, 1.0, 0.5, 4.0, 2.0}) {
        cloud.render(1200);
        EXPECT_NEAR(cloud.hz(), 187.5 * ratio, 1.0);
    }

    SynthOnBench looping("GranularSynth", "<20>LOOP</20><21>4</21><23>0</23><25>0</25><26>0.6</26>");
    looping.noteOn(60);
    const std::vector<int32_t> starts = HeardNotes(looping.render(60000).left).starts;
    ASSERT_EQ(starts.size(), 3u);
    EXPECT_NEAR(starts[2] - starts[0], 48000, 100);
}

TEST(GranularSynthThreads, SamplesAndWindowsAreReplacedUnderAHeldChord) {
    const Samples samples;
    Cloud cloud(samples, "<GrainInterval>0.1</GrainInterval>");
    for (const int32_t key : {48, 60, 64, 67}) cloud.noteOn(key);
    std::atomic<int32_t> idles = 0;
    std::atomic<bool> isDone = false;
    std::thread audio([&] {
        for (int32_t block = 0; block < 200 || idles < 200; ++block) {
            cloud.setParameter(SampleFile, float(block / 3 % 5) / 4.0f);
            cloud.setParameter(GrainShapeCurve, float(block % 7) / 7.0f);
            EXPECT_TRUE(allFinite(cloud.render(128).left));
        }
        isDone = true;
    });
    for (; !isDone; ++idles) cloud.idle();
    audio.join();
}
