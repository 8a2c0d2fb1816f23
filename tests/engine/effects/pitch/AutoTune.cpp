/*
 * Sends sines of known pitch through the AutoTune effect and compares the pitch that comes out,
 * the note shown and the tune meter with a table. Pitches count in semitones from A4, so noteToHz
 * and the logarithm in the test undo each other. Noise, which has no pitch, must pass with "-" as
 * its note.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <string>

#include "engine/core/Codes.h"
#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

namespace {
double noteToHz(double semitonesFromA4) {
    return 440.0 * std::exp2(semitonesFromA4 / 12.0);
}
std::string noteShown(EffectOnBench& effect) {
    int32_t size = 0;
    const void* text = effect->getProperty(code("note"), &size);
    return {static_cast<const char*>(text), size_t(size)};
}
}  // namespace

TEST(AutoTune, PullsAVoiceToTheNotesOfTheScale) {
    // Keys count up from A, so 3 is C. C# at -8 is as near to C (-9) as to D (-7), and the upper
    // one wins. With the root alone, -17 goes to the A at -12, five away, and not to the one at
    // -24, seven away.
    constexpr struct {
        float key, scale;  // steps
        double sung, wanted;
        const char* note;
    } cases[] = {
        {0, 9, -11.6, -12, "A"},  // Chromatic
        {0, 9, -4.45, -4, "F"},   //
        {3, 0, -8.0, -7, "D"},    // C major: C# goes up
        {3, 0, -9.2, -9, "C"},    //
        {3, 13, -6.0, -9, "C"},   // Root
        {0, 13, -17.0, -12, "A"},
    };
    for (const auto& [key, scale, sung, wanted, note] : cases) {
        auto tuner =
            makeEffect("AutoTune", {{"RetuneTime", 0.0f}, {"Key", key / 11.0f}, {"Scale", scale / 13.0f}});
        const Stereo output = tuner.render(sineWave(noteToHz(sung), 44100));
        const double pitch = pitchOf(std::span(output.left).subspan(22050));
        EXPECT_NEAR(12.0 * std::log2(pitch / 440.0), wanted, 0.02) << sung << " in " << tuner.text("Scale");
        EXPECT_EQ(noteShown(tuner), note);
        // The meter ends at one semitone: from -17 to -12 it shows 1, not 5.
        EXPECT_NEAR(tuner.meter(code("tune")), std::clamp(wanted - sung, -1.0, 1.0), 0.05);
    }
}

TEST(AutoTune, LetsThroughWhatHasNoPitch) {
    auto tuner = makeEffect("AutoTune", {{"Detection", 0.75f}});
    const Stereo noise = noiseSignal(44100);
    const Stereo output = tuner.render(noise);
    EXPECT_EQ(noteShown(tuner), "-");
    EXPECT_NEAR(rmsOf(std::span(output.left).subspan(4410)), rmsOf(noise.left) / std::sqrt(2.0f), 0.05f);
}
