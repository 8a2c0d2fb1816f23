/*
 * Tests the parts that compute a compressor's gain, then the complete dynamics effects by name.
 * The gain computer works on base-ten logarithms of the level, so 1 stands for 20 dB. The effects
 * are measured with steady sines, and by what they do after a silence or at an onset.
 */
#include <gtest/gtest.h>

#include "fixed_block_fx/common/Detectors.h"
#include "fixed_block_fx/dynamics/GainComputer.h"
#include "tests/fixed_block_fx/Instance.h"

using namespace Zel::FixedBlock;

TEST(GainComputer, HasAHardAndASoftKnee) {
    // With 0.5 the knee reaches half a unit to either side of the threshold: no reduction at -1.5,
    // a quadratic start at -1, and the full slope from -0.5 on, 0.5 * 0.5 = 0.25. With 0.48 there
    // is no knee.
    const GainComputer soft(-1.0f, 0.5f, 0.5f), hard(-1.0f, 0.5f, 0.48f);
    EXPECT_EQ(soft.computeGainReduction(-1.5f), 0.0f);
    EXPECT_EQ(soft.computeGainReduction(-1.0f), -0.0625f);
    EXPECT_EQ(soft.computeGainReduction(-0.5f), -0.25f);
    EXPECT_EQ(hard.computeGainReduction(-1.0f), 0.0f);
    // Levels of zero or less have no logarithm and get a gain of 1. 0.316228 is 10 to the -0.5,
    // half a unit above the threshold, so its gain is 10 to the -0.25.
    expectWindow(std::span<const float>(hard.gainsFor({0.0f, -1.0f, 0.316228f})).first(3),
                 {1.0f, 1.0f, 0.56234f});
}

TEST(CompressorDetector, HoldsLocalPeaksAndAttacksLargeJumpsMoreSlowly) {
    MonoBlock levels = {0.1f, 0.5f, 0.3f, 0.2f, 0.4f, 0.6f, 0.1f, 0.2f, 0.1f};
    CompressorDetector().pickPeaks(levels);
    // A peak is known only once a lower sample follows, so 0.5 appears one sample late and is held
    // until 0.6 has been passed. The rising 0.4 is no peak.
    expectWindow(std::span(levels).first(9), {0, 0, 0.5f, 0.5f, 0.5f, 0.5f, 0.6f, 0.6f, 0.2f});
    levels = {1.01f};
    CompressorDetector().followOpto(levels, 0.9f, 0.9995f);
    // This equals one step from 0.01 with a pole of 0.906, slightly slower than the 0.9 passed in.
    EXPECT_NEAR(levels[0], 0.094f * 1.01f + 0.906f * 0.01f, 1e-6f);
}

TEST(Compressors, ReduceASineByTheirRatioAndRecover) {
    for (const char* name : {"Compressor Opto", "Compressor VCA", "Compressor Vintage", "Bus Compressor"}) {
        Instance compressor(name, {{"Thresh", -25}, {"Ratio", 2}, {"Attack", 0}, {"Rels", 0}});
        // The reduction is 20 * (1 - 1 / 2.5) = 12 dB.
        EXPECT_NEAR(compressor.dbAt(1000.0, 1.0f), -12.0, 0.4)
            << name;  // 20 dB above the threshold, at 2.5:1
        compressor.render(Stereo(44100));
        EXPECT_NEAR(compressor.dbAt(1000.0, 0.05f), 0.0, 0.2) << name;
    }
}

TEST(Compressors, InputActsTwiceInThoseThatColour) {
    for (auto [name, db] :
         {std::pair{"Compressor Opto", 12.0}, {"Compressor Vintage", 12.0}, {"Compressor VCA", 6.0}})
        EXPECT_NEAR(Instance(name, {{"Input", 6}}).dbAt(1000.0), db, 0.2) << name;
}

TEST(BusCompressor, OldskoolCutsToTwelveBitsAtHalfTheRate) {
    Instance compressor("Bus Compressor", {{"Oldskool", 1}});
    // -0.3 * 2048 is -614.4, of which the whole steps remain.
    EXPECT_NEAR(compressor.render(Stereo(512, -0.3f)).left.back(), -614.0f / 2048.0f, 1e-6f);
    // Half the rate is 22050 Hz, so this sine folds down to 22050 - 21050 = 1000 Hz.
    const Stereo aliased = compressor.render(sineWave(21050.0, 8820));
    EXPECT_NEAR(amplitudeAt(aliased.left, 1000.0), 0.25, 0.01);
}

TEST(TransientShaper, RaisesAnOnsetAndThenSettles) {
    Instance shaper("Transient Shaper", {{"Attack", 100}, {"Release", 0}, {"Output", 100}});
    const Stereo note = shaper.render(leftOnly(sineWave(1000.0, 44100, 0.1f)));
    EXPECT_GT(peakOf(std::span(note.left).first(500)), 0.25f);
    EXPECT_NEAR(peakOf(lastOf(note.left, 500)), 0.1f * (1.0f + 0.04f * 24 * 0.1f), 1e-3f);
}
