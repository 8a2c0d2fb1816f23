#include <gtest/gtest.h>

#include <cmath>

#include "engine/parameters/kxParameterType.h"

#include "tests/support/EffectHarness.h"

TEST(TalkBox, ProcessesEveryThirdSampleAt44100Hz) {
    auto box = makeEffect("TalkBox");
    const Stereo result = box.render(impulse(64));
    EXPECT_NEAR(result.left[0], 0.4131f, 0.001f);
    for (size_t i = 0; i < 64; ++i) {
        if (i % 3 == 0)
            EXPECT_GT(std::abs(result.left[i]), 1e-5f) << i;
        else
            EXPECT_LT(std::abs(result.left[i]), 1e-6f) << i;
    }
}

TEST(TalkBox, SpeaksTheVowelThatItShows) {
    struct Spoken {
        const char* name;
        double loud, soft;  // Hz: a formant, and a gap between two
    };
    for (const auto& [name, loud, soft] : {Spoken{"AH ", 800, 3000}, Spoken{"EE ", 270, 1100}}) {
        auto box = makeEffect("TalkBox");
        const auto* type = box->getParameterInfo(0)->type;
        box.set("Vowel", type->parseText(name, 0.0f));
        EXPECT_EQ(box.text("Vowel"), name);
        box.renderSilence(44100);
        EXPECT_GT(gainInDb(box, loud), gainInDb(box, soft) + 10.0) << name;
    }
}

TEST(TalkBox, KeepsToItsVowelsInThePreRoll) {
    auto box = makeEffect("TalkBox", {{"LfoSync", 1.0f}, {"LfoDepth", 1.0f}, {"LfoRate", 0.0f}});
    box.context.position = -12.0;
    for (int block = 0; block < 400; ++block) {
        box.renderSilence(512);
        EXPECT_GE(box.meter(12), 0.0f);
        EXPECT_LT(box.meter(12), 1.0f);
    }
}

TEST(TalkBox, SyncedSampleAndHoldPicksAVowelForEachNoteValue) {
    auto box =
        makeEffect("TalkBox", {{"LfoSync", 1.0f}, {"LfoRate", 0.6f}, {"LfoWave", 0.8f}, {"LfoDepth", 0.75f}});
    ASSERT_EQ(box.text("LfoRate"), "4 ");
    ASSERT_EQ(box.text("LfoWave"), "S&H ");
    box.context.playing = true;
    int changes = 0;
    float vowel = 0.0f;
    for (int block = 0; block < 16 * 22050 / 512; ++block) {
        box.render(noiseSignal(512));
        changes += std::fabs(box.meter(12) - vowel) > 1e-4f;
        vowel = box.meter(12);
    }
    EXPECT_NEAR(changes, 16, 1);  // in 16 beats
}
