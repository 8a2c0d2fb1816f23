// What the classic instruments have in common: how notes reach them through a patch.
#include "tests/engine/instruments/classic/PresetBench.h"
#include "tests/support/Folders.h"

using namespace Zel::H3M;

namespace {

Stereo renderPatch(EngineHost& host, int32_t frames) {
    Stereo sound{size_t(frames)};
    host.render(sound.left.data(), sound.right.data(), frames);
    return sound;
}

class ClassicNotes : public testing::TestWithParam<const char*> {};
class TimedNotes : public testing::TestWithParam<const char*> {};
const auto nameOf = [](const auto& name) { return std::string(name.param); };

}  // namespace

TEST_P(ClassicNotes, PlayFromMidiAndFallSilent) {
    for (const bool endsByController : {false, true}) {
        PresetBench bench(GetParam());
        bench.host.send(0x90, 60, 100, 5);
        EXPECT_GT(peakOf(renderPatch(bench.host, 8820).left), 0.005f);
        endsByController ? bench.host.send(0xB0, Controller::allNotesOff, 0, 9)
                         : bench.host.send(0x80, 60, 0, 9);
        renderPatch(bench.host, 44100);
        EXPECT_LT(peakOf(renderPatch(bench.host, 512).left), 1e-6f);
        EXPECT_EQ(bench.voices() + bench.reportedVoices(), 0);
    }
}

TEST_P(ClassicNotes, LeaveThePartBeforeThemAsItIs) {
    const auto hear = [](const std::string& follower) {
        EngineHost host(44100.0f, 2, builtContent());
        H3Patch* patch = host.addPatch("<H3Patch><H3Part Type=\"TestSynth\"/>" + follower + "</H3Patch>");
        patch->getPartDsp(0)->handleEvent(H3Event::noteOn(60, 100));
        return renderPatch(host, 2048).left;
    };
    const std::vector<float> alone = hear("");
    ASSERT_GT(peakOf(alone), 0.1f);
    EXPECT_EQ(hear(partWithContent(GetParam())), alone);
}

INSTANTIATE_TEST_SUITE_P(Types, ClassicNotes,
                         testing::Values("VintageBassline", "ElectricPianoModel", "AnaloguePoly", "MiniClone",
                                         "TonewheelOrgan", "VocalCords", "Scratcher"),
                         nameOf);

TEST_P(TimedNotes, EndHoweverShortTheyAre) {
    const struct {
        int32_t on, framesBetween;
        H3Event end;
    } cases[] = {{0, 0, H3Event::noteOff(60, 0)},
                 {20, 0, H3Event::noteOff(60, 20)},
                 {63, 64, H3Event::noteOff(60, 0)},
                 {20, 0, H3Event::controller(Controller::allNotesOff, 0, 20)}};
    for (const auto& [on, framesBetween, end] : cases) {
        PresetBench bench(GetParam());
        bench.noteOn(60, 100, on);
        bench.render(size_t(framesBetween));
        bench.send(end);
        bench.play(1.0);
        EXPECT_EQ(bench.reportedVoices(), 0) << on;
    }
}

TEST_P(TimedNotes, RepeatWhenTheyEndAndBeginAtOneSample) {
    PresetBench bench(GetParam());
    bench.noteOn(60);
    bench.play(0.1);
    bench.noteOff(60, 7);
    bench.noteOn(60, 100, 7);
    bench.play(1.0);
    EXPECT_EQ(bench.reportedVoices(), 1);
}

TEST_P(TimedNotes, NeedTheObserversPermission) {
    PresetBench bench(GetParam());
    bench.dsp->setObserver(nullptr);
    bench.noteOn(60);
    EXPECT_EQ(bench.peak(1024), 0.0f);
}

INSTANTIATE_TEST_SUITE_P(Types, TimedNotes,
                         testing::Values("VintageBassline", "ElectricPianoModel", "AnaloguePoly",
                                         "MiniClone"),
                         nameOf);

TEST(ClassicPedal, HoldsReleasedKeysUntilItRises) {
    for (const char* type : {"ElectricPianoModel", "AnaloguePoly", "MiniClone", "VocalCords"}) {
        PresetBench bench(type);
        bench.noteOn(60);
        bench.control(Controller::sustain, 127);
        bench.noteOff(60);
        bench.play(1.0);
        EXPECT_GT(bench.peak(1024), 0.001f) << type;
        bench.control(Controller::sustain, 0);
        bench.play(1.0);
        EXPECT_EQ(bench.voices(), 0) << type;
    }
}

TEST(ClassicPolyphony, CutsOffVoicesWhenItChangesButKeepsQueuedNotes) {
    for (const char* type : {"ElectricPianoModel", "AnaloguePoly", "MiniClone"}) {
        PresetBench bench(type, {{"Polyphony", 0.8f}});
        for (const int32_t key : {60, 64, 67}) bench.noteOn(key);
        bench.play(0.05);
        EXPECT_EQ(bench.voices(), 3) << type;
        bench.set("Polyphony", 0.0f);
        bench.noteOn(48, 100, 30);
        bench.play(0.05);
        EXPECT_EQ(bench.voices(), 1) << type;
        EXPECT_EQ(bench.reportedVoices(), 1) << type;
    }
}

TEST(ClassicPolyphony, GrowsOnRequest) {
    for (const auto& [type, most] : {std::pair{"ElectricPianoModel", 20}, std::pair{"AnaloguePoly", 10}}) {
        PresetBench bench(type);
        ASSERT_TRUE(bench.dsp->setProperty(code("MrVc"), nullptr, 0));
        for (int32_t key = 40; key < 70; ++key) bench.noteOn(key);
        bench.play(0.01);
        EXPECT_EQ(bench.voices(), most) << type;
    }
}

TEST(ClassicSwitches, DontClickUnderANote) {
    const struct {
        const char *type, *key;
        std::vector<std::pair<const char*, float>> sound;
    } cases[] = {{"MiniClone", "FilterModel", {{"Osc1Shape", 0.0f}, {"LpfCutoff", 0.25f}, {"LpfReso", 0.5f}}},
                 {"MiniClone", "VcaModulation", {{"Osc1Shape", 0.0f}, {"LpfCutoff", 0.25f}}},
                 {"VintageBassline", "DriveType", {{"Cutoff", 0.2f}, {"AmpDecay", 1.0f}}}};
    for (const auto& [type, key, sound] : cases) {
        PresetBench bench(type);
        for (const auto& [name, value] : sound) bench.set(name, value);
        bench.noteOn(33);
        bench.play(1.0);
        float usual = 0.0f, steepest = 0.0f;
        for (int32_t turn = 0; turn < 20; ++turn) {
            std::vector<float> switched = bench.listen(0.001);
            bench.set(key, float(turn % 2));
            for (const float sample : bench.listen(0.005)) switched.push_back(sample);
            steepest = std::max(steepest, steepestStepOf(switched));
            bench.play(0.03);
            usual = std::max(usual, steepestStepOf(bench.listen(0.0311)));
        }
        EXPECT_LT(steepest, 2.0f * usual) << type << ' ' << key;
    }
}

// What is muted isn't computed.
TEST(ClassicMixers, BringInAWaveUnderANoteAsIfItHadPlayedAllAlong) {
    const struct {
        const char *type, *level, *shape;
        double ratio;  // of its pitch to the note's
    } cases[] = {{"AnaloguePoly", "MixSubOsc", "SubOscShape", 0.5},
                 {"ModernAnalogV2", "Level2", "Shape2", std::exp2(0.5)},
                 {"ModernAnalogV2", "Sub1", "SubShape1", 0.5}};
    for (const auto& [type, level, shape, ratio] : cases) {
        for (const float value : {0.0f, 0.25f}) {
            const auto play = [&](float levelAtFirst) {
                PresetBench bench(type, {{shape, value}, {level, levelAtFirst}});
                if (level == std::string_view("Level2")) bench.set("Tune2", 0.5625f);
                bench.noteOn(57);
                bench.play(0.3);
                bench.set(level, 0.7f);
                return bench.listen(0.5);
            };
            const std::vector<float> early = play(0.7f), late = play(0.0f);
            EXPECT_LT(steepestStepOf(late), 1.1f * steepestStepOf(early)) << type << ' ' << level;
            EXPECT_LT(peakOf(late), 1.2f * peakOf(early)) << type << ' ' << level;
            const auto heard = [&](const std::vector<float>& sound) {
                return amplitudeAt(std::span(sound).last(11025), 220.0 * ratio);
            };
            EXPECT_NEAR(heard(late) / heard(early), 1.0, 0.05) << type << ' ' << level;
        }
    }
}

TEST(ClassicModWheel, MovesAParameterThatThePatchSaves) {
    for (const auto& [type, key] :
         {std::pair{"ElectricPianoModel", "TremoloDepth"}, std::pair{"MiniClone", "ModWheelParameter"}}) {
        PresetBench bench(type);
        bench.host.send(0xB0, Controller::modWheel, 127, 30);
        renderPatch(bench.host, 64);
        const InstrumentOnBench loaded(44100.0f, bench.patch->getState());
        EXPECT_EQ(loaded.dsp->getParameter(loaded.dsp->findParameter(key, 0)), 1.0f) << type;
    }
}

TEST(ClassicDisplays, ShowTheirOwnTexts) {
    const struct {
        const char *type, *key;
        float value;
        const char* text;
    } cases[] = {{"VintageBassline", "Wave", 0.13f, "60%Oct 40%Sw"},
                 {"VintageBassline", "Wave", 0.33f, "Saw"},
                 {"VintageBassline", "Wave", 0.77f, "70%Sq 30%Sn"},
                 {"VintageBassline", "EQEnv", 0.25f, "Gain 50%"},
                 {"VintageBassline", "Attack", 0.5f, "Neutral"},
                 {"ElectricPianoModel", "PickupType", 0.75f, "50% El-Mag."},
                 {"ElectricPianoModel", "Attack", 0.0f, "100% Hard"},
                 {"ElectricPianoModel", "TremoloRate", 0.0f, "8/4"},
                 {"AnaloguePoly", "Osc2Shape", 0.0f, "Noise"},
                 {"AnaloguePoly", "Osc1Shape", 0.5f, "50% Square"},
                 {"AnaloguePoly", "Osc1Shape", 1.0f, "1% Pulse"},
                 {"AnaloguePoly", "VoiceEQGain", 1.0f, "48"},
                 {"MiniClone", "Env1Attack", 0.5f, "0.50"}};
    for (const auto& [type, key, value, text] : cases) EXPECT_EQ(PresetBench(type).textAt(key, value), text);

    EXPECT_EQ(PresetBench("AnaloguePoly", {{"Osc1Range", 0.0f}}).textAt("Osc1Fine", 0.75f), "35.00");
    EXPECT_EQ(PresetBench("AnaloguePoly", {{"ModLfo2Mode", 1.0f}}).textAt("ModLfo2Rate", 1.0f), "1/32");
    EXPECT_EQ(PresetBench("MiniClone", {{"LfoSync", 1.0f}}).textAt("LfoSpeed", 1.0f), "16");
}
