#include <gtest/gtest.h>

#include "engine/core/Noise.h"
#include "engine/instruments/classic/h3synth/SuperAnalog.h"
#include "tests/engine/instruments/classic/ClassicBench.h"
#include "tests/support/TemporaryFolder.h"

using namespace Zel::H3M;

namespace {

constexpr double middleC = 261.63;

struct SuperAnalogTest : testing::Test, ClassicBench {
    SuperAnalogTest() : ClassicBench("SuperAnalog") {
        setWhiteNoiseState(12345);
        edit("Detune", 0.0f);
    }

    void route(const char* source, const char* destination, float depth, const std::string& row = "1") {
        choose("ModSource" + row, source);
        choose("ModDest" + row, destination);
        edit("ModDepth" + row, depth);
    }
    // The ratio of the highest to the lowest pitch during a second.
    double vibrato() {
        std::vector<double> pitches;
        for (int i = 0; i < 24; ++i) pitches.push_back(pitchOf(render(2048).left, 48000.0));
        std::erase(pitches, 0.0);
        return pitches.empty() ? 0.0 : std::ranges::max(pitches) / std::ranges::min(pitches);
    }
    int32_t voicesLeft() {
        render(24000);
        return voices();
    }
};

TEST(SuperAnalogOscillator, HasAMinimumPhaseImpulse) {
    const auto& rows = SuperAnalogOscillator::getImpulseTable().rows;
    EXPECT_NEAR(rows[4][3], 0.806f, 0.01f);
    EXPECT_NEAR(rows[0][0], 0.0f, 0.001f);
    EXPECT_NEAR(rows[63][31], 0.0f, 0.001f);
}

TEST_F(SuperAnalogTest, HasItsTableAndTypesThatFollowOtherValues) {
    EXPECT_EQ(dsp->getParameterCount(false), 189);
    EXPECT_EQ(indexOf("Level"), 61);
    EXPECT_EQ(indexOf("ModSource1"), 109);
    EXPECT_EQ(indexOf("PrivateParameterPlaceholder"), 195);
    EXPECT_EQ(shown("AmpDecay"), "1.00 s");
    edit("AmpSync", 1.0f);
    EXPECT_TRUE(shown("AmpDecay").ends_with("/16th"));
    EXPECT_EQ(shown("FiltDecay"), "1.00 s");
    EXPECT_EQ(shown("AmpAttackCurve"), "50 %");
    route("LFO 3", "Pitch", 1.0f);
    EXPECT_EQ(shown("ModDepth1"), "+12.00 semi");
}

TEST_F(SuperAnalogTest, IsInTuneAndFollowsTheBend) {
    noteOn(60);
    EXPECT_NEAR(pitch(), middleC, 0.5);
    bend(-12.0f);
    EXPECT_NEAR(pitch(), middleC / 2, 0.5);
    edit("PitchBend", 0.0f);
    EXPECT_NEAR(pitch(), middleC, 0.5);
}

TEST_F(SuperAnalogTest, TheResonantPeakTracksTheKey) {
    edit("Octave", 0.0f);  // dense harmonics show the filter's curve
    edit("Cutoff", 0.85f);
    edit("Resonance", 1.0f);
    const auto peakHz = [this](int32_t key) {
        noteOn(key);
        const auto sound = listen(2400);
        control(Controller::allSoundOff, 0);
        double best = 0.0, loudest = 0.0;
        for (double hz = 500.0; hz < 3000.0; hz += 10.0)
            if (const double level = amplitudeAt(sound, hz, 48000.0); level > loudest)
                loudest = level, best = hz;
        return best;
    };
    const double low = peakHz(60);
    EXPECT_NEAR(peakHz(72) / low, 2.0, 0.06);
}

TEST_F(SuperAnalogTest, ARowFromLfo3GivesVibrato) {
    noteOn(60);
    render(4800);
    EXPECT_NEAR(vibrato(), 1.0, 0.005);
    route("LFO 3", "Pitch", 0.7f);
    EXPECT_GT(vibrato(), 1.1);
}

TEST_F(SuperAnalogTest, ThePatchsLfoReachesANoteThatSounds) {
    noteOn(60);
    render(4800);
    const auto setInPatch = [this](const char* key, const char* text) {
        const int32_t index = patch->findParameter(key, 0);
        ASSERT_GE(index, 0) << key;
        patch->setParameter(index, patch->getParameterInfo(index)->type->parseText(text, 0.0f));
    };
    setInPatch("Mod1Dest", "Pitch");
    patch->setParameter(patch->findParameter("Mod1Depth", 0), 0.75f);
    control(Controller::modWheel, 127);
    EXPECT_GT(vibrato(), 1.05);
}

TEST_F(SuperAnalogTest, MonoLegatoMovesOneVoiceAndIgnoresKeysOutsideItsZone) {
    for (const char* key : {"Mono", "Legato"}) edit(key, 1.0f);
    edit("KeyLow", 48.0f / 127.0f);
    noteOn(36);
    noteOn(60);
    noteOn(72);
    EXPECT_NEAR(pitch(), 2 * middleC, 1.0);
    EXPECT_EQ(voices(), 1);
    noteOff(72);
    EXPECT_NEAR(pitch(), middleC, 0.5);
    noteOff(60);
    EXPECT_EQ(voicesLeft(), 0);
}

TEST_F(SuperAnalogTest, TheNextLegatoKeyIsPressedAnew) {
    for (const char* key : {"Mono", "Legato"}) edit(key, 1.0f);
    route("Poly Press", "Pitch", 1.0f);
    noteOn(60);
    send(H3Event::polyPressure(60, 127));
    EXPECT_NEAR(pitch(), 2 * middleC, 1.0);
    noteOn(67);
    EXPECT_NEAR(pitch(), std::exp2(7.0 / 12.0) * middleC, 1.0);
}

TEST_F(SuperAnalogTest, MonoWithoutLegatoRestartsTheHeldKey) {
    edit("Mono", 1.0f);
    noteOn(60);
    noteOn(72);
    noteOff(72);
    EXPECT_EQ(voicesLeft(), 1);
    EXPECT_NEAR(pitch(), middleC, 0.5);
}

TEST_F(SuperAnalogTest, TheSostenutoHoldsOnlyTheKeysThatItCaught) {
    noteOn(60);
    control(Controller::sostenuto, 127);
    noteOn(67);
    for (const int32_t key : {60, 67}) noteOff(key);
    EXPECT_EQ(voicesLeft(), 1);
    EXPECT_NEAR(pitch(), middleC, 0.5);
    control(Controller::resetAllControllers, 0);
    EXPECT_EQ(voicesLeft(), 0);
}

TEST_F(SuperAnalogTest, KeyPolyLimitsRepeatedKeys) {
    choose("KeyPoly", "2");
    for (int i = 0; i < 5; ++i) noteOn(60);
    EXPECT_EQ(voicesLeft(), 2);
}

TEST_F(SuperAnalogTest, OneShotOutlastsTheKeyEvenWithAModulatedAttack) {
    edit("OneShot", 1.0f);
    route("Vel", "Amp Attack", 0.55f);
    noteOn(60);
    render(64);
    noteOff(60);
    EXPECT_EQ(voicesLeft(), 1);
}

TEST_F(SuperAnalogTest, ABusCarriesOneRowIntoTheNextAndDelaysTheStart) {
    route("Constant", "Bus A", 1.0f);
    route("Bus A", "Delay", 0.625f, "2");  // 0.25 is a quarter of a second
    noteOn(60);
    EXPECT_EQ(peak(11990), 0.0f);
    EXPECT_GT(peak(100), 0.01f);
}

TEST_F(SuperAnalogTest, SyncedEnvelopesOpenInASongWithoutTempo) {
    host.context.setTempo(0.0);
    notify(Transport::tempoChanged);
    edit("AmpSync", 1.0f);
    noteOn(60);
    const Stereo sound = render(4800);
    EXPECT_TRUE(allFinite(sound.left));
    EXPECT_GT(peakOf(sound.left), 0.01f);
}

// Sampler

struct SamplerTest : testing::Test, ClassicBench {
    SamplerTest() : ClassicBench("Sampler") {
        folder.write("low.wav", sineFile(200.0, 44100));
        folder.write("high.wav", sineFile(500.0, 44100));
    }
    TemporaryFolder folder;
};

TEST_F(SamplerTest, EachKeyGetsItsZoneAtItsPitch) {
    ASSERT_TRUE(load(folder.write("two.sfz",
                                  "<region> sample=low.wav lokey=40 hikey=59 pitch_keycenter=48\n"
                                  "<region> sample=high.wav lokey=60 hikey=90 pitch_keycenter=72\n")));
    for (const auto& [key, hz] : {std::pair{48, 200.0}, {55, 299.66}, {60, 250.0}, {84, 1000.0}}) {
        noteOn(key);
        EXPECT_NEAR(pitch(), hz, hz * 0.003) << key;
        control(Controller::allSoundOff, 0);
    }
    noteOn(20);
    EXPECT_EQ(peakOf(listen()), 0.0f);
}

TEST_F(SamplerTest, AZoneIsAsLoudAsItsMapSays) {
    ASSERT_TRUE(load(folder.write("two.sfz",
                                  "<region> sample=low.wav hikey=59 pitch_keycenter=48\n"
                                  "<region> sample=low.wav lokey=60 pitch_keycenter=60 volume=-12\n")));
    noteOn(48);
    const float full = peak(4800);
    control(Controller::allSoundOff, 0);
    render(4800);
    noteOn(60);
    EXPECT_NEAR(peak(4800) / full, 0.251f, 0.01f);
}

TEST_F(SamplerTest, ANoteEndsWithItsSampleOnTheMapThatItStartedWith) {
    ASSERT_TRUE(load(folder.path("low.wav")));
    noteOn(60);
    ASSERT_TRUE(load(folder.path("high.wav")));
    for (int i = 0; i < 50; ++i) {
        render(64);
        idle();
    }
    EXPECT_NEAR(pitch(), 200.0, 1.0);
    render(48000);
    EXPECT_EQ(voices(), 0);
    noteOn(60);
    EXPECT_NEAR(pitch(), 500.0, 1.0);
}

TEST_F(SamplerTest, PlaysKeysTransposedBeyondTheKeyboard) {
    ASSERT_TRUE(load(folder.path("low.wav")));
    H3Event note = H3Event::noteOn(126, 100);
    note.transpose = 12;
    send(note);
    EXPECT_GT(peak(480), 0.01f);
}

TEST_F(SamplerTest, ALegatoNoteSoundsWhenTheHeldOnesSampleHasEnded) {
    ASSERT_TRUE(load(folder.path("low.wav")));
    for (const char* key : {"Mono", "Legato"}) edit(key, 1.0f);
    noteOn(60);
    render(60000);
    ASSERT_EQ(voices(), 0);
    noteOn(72);
    EXPECT_NEAR(pitch(), 400.0, 2.0);
}

TEST_F(SamplerTest, AFailedLoadKeepsTheMapAndFailsAgain) {
    ASSERT_TRUE(load(folder.path("low.wav")));
    for (const std::string& path :
         {folder.path("none.wav"), folder.path("none.wav"), folder.write("a.txt", "text")})
        EXPECT_FALSE(load(path));
    noteOn(60);
    EXPECT_NEAR(pitch(), 200.0, 1.0);
}

}  // namespace
