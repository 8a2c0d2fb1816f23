/*
 * Checks which notes the VocalHarmonizer effect sings, how its delay follows the tempo and how it
 * names a chord. OneHarmony mutes the lead and the other three harmonies, so the output holds a
 * single pitch that can be measured. Settings are given as the texts a user would read, which the
 * type of each parameter turns into a value. Notes and tempo changes reach the effect as events
 * and notifications, apart from the rendering.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "engine/core/Codes.h"
#include "engine/parameters/kxParameterType.h"
#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

namespace {
// One harmony alone, in the middle, without delay.
class OneHarmony : public EffectOnBench {
public:
    OneHarmony() : EffectOnBench("VocalHarmonizer") {
        for (const char* key : {"LeadVol", "On2", "On3", "On4", "TuneHumanize", "TimeHumanize"})
            set(key, 0.0f);
        set("Pan1", 0.5f);
        set("HarmVol", 1.0f);
    }
    // Finds the parameter by its key and lets its own type parse the text, so the tests need not
    // know how choices are spread over 0 to 1.
    void setText(const char* key, const char* text) {
        const int32_t index = (*this)->findParameter(key, 0);
        set(key, (*this)->getParameterInfo(index)->type->parseText(text, 0.0f));
    }
};
}  // namespace

TEST(VocalHarmonizer, SingsIntervalsOfTheKeyFixedOnesAndNotes) {
    // In G major the third above G (-14) is B at -10, in G minor Bb at -11. "Chroma" adds its
    // semitones whatever the scale: B at -10 and 7 more give F# at -3, which C major lacks.
    // "Fixed" ignores the sung note, so A4 is 0 and D6 is 17.
    constexpr struct {
        const char *mode, *note, *key, *scale;
        double sung, wanted;  // semitones from A4
    } cases[] = {
        {"Scale", "3rd+", "G", "Major", -14, -10},  // G: B
        {"Scale", "3rd+", "G", "Minor", -14, -11},  // G: Bb
        {"Scale", "5th-", "G", "Major", -14, -19},  // G: the D below
        {"Chroma", "+7", "C", "Major", -10, -3},   {"Chroma", "-5", "C", "Major", -5, -10},
        {"Fixed", "A4", "C", "Major", -11, 0},     {"Fixed", "D6", "C", "Major", -11, 17},
    };
    for (const auto& [mode, note, key, scale, sung, wanted] : cases) {
        OneHarmony harmonizer;
        // The mode goes first, as the texts that Note1 takes differ from mode to mode.
        harmonizer.setText("Mode1", mode);
        harmonizer.setText("Note1", note);
        harmonizer.setText("Key", key);
        harmonizer.setText("Scale", scale);
        const Stereo output = harmonizer.render(sineWave(440.0 * std::exp2(sung / 12.0), 66150));
        // Leaves out the first second, in which the pitch has yet to settle.
        const double pitch = pitchOf(std::span(output.left).subspan(44100));
        EXPECT_NEAR(12.0 * std::log2(pitch / 440.0), wanted, 0.15)
            << mode << " " << note << " in " << key << " " << scale;
    }
}

TEST(VocalHarmonizer, SingsOnAfterTheLeadUntilItsLastDelayIsOver) {
    OneHarmony harmonizer;
    harmonizer.context.setTempo(80.0);  // four beats are the longest delay that there is: 3 seconds
    // The context holds the new tempo, and this tells the effect about it.
    harmonizer->notify(Transport::tempoChanged, 0.0);
    harmonizer.set("Delay1", 1.0f);
    harmonizer.renderSilence(44100);
    const Stereo output = harmonizer.render(sineWave(200.0, 44100 * 4));
    // A tenth of a second is left free on both sides of the expected 3 seconds.
    EXPECT_LT(peakOf(std::span(output.left).first(44100 * 29 / 10)), 1e-3f);
    EXPECT_GT(peakOf(std::span(output.left).subspan(44100 * 31 / 10)), 0.1f);

    int blocks = 0;
    while (!harmonizer.tailIsOver()) ++blocks;
    // The last of the lead comes out 3 seconds late, so the tail takes at least 259 blocks of 512
    // samples.
    EXPECT_GT(blocks * 512, 44100 * 3);
}

TEST(VocalHarmonizer, NamesTheChordOnTheKeys) {
    OneHarmony harmonizer;
    for (const uint8_t key : {60, 64, 67}) EXPECT_TRUE(harmonizer->handleEvent(H3Event::noteOn(key, 100)));
    int32_t size = 0;
    const void* text = harmonizer->getProperty(code("gTxt"), &size);
    // The size is that of the whole field, not of the text, which ends earlier with a zero.
    EXPECT_EQ(size, 16);
    EXPECT_STREQ(static_cast<const char*>(text), "C-Maj");
    EXPECT_FALSE(harmonizer->handleEvent(H3Event::noteOff(60)));
}
