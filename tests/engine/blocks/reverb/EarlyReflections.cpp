/*
 * Feeds impulses, noise and constant signals to the early reflections and checks where echoes fall
 * and how rooms change. The block works in place on its first pair of buffers, the feed for the
 * reverb, and writes the reflections to a second pair. Its delay lines live on between calls of
 * run, so a test can fill them before it changes the room or resets.
 */
#include "engine/blocks/reverb/EarlyReflections.h"

#include <gtest/gtest.h>

#include <vector>

#include "engine/core/Noise.h"
#include "tests/support/RealtimeGuard.h"

using namespace Zel::H3M;

namespace {

struct Output {
    std::vector<float> left, right, reflectionsLeft, reflectionsRight;
};

// Sends a signal to both sides, in blocks of the given size.
Output run(EarlyReflections& block, const std::vector<float>& signal, int32_t blockSize) {
    const auto size = int32_t(signal.size());
    // 9 marks samples the block does not write; a room without reflections leaves them as they
    // are.
    const std::vector<float> untouched(signal.size(), 9.0f);
    Output out{signal, signal, untouched, untouched};
    // Made after the buffers, so that their allocation is not counted.
    RealtimeGuard guard;
    for (int32_t at = 0; at < size; at += blockSize) {
        block.process({&out.left[at], &out.right[at]}, {&out.reflectionsLeft[at], &out.reflectionsRight[at]},
                      std::min(blockSize, size - at));
    }
    EXPECT_EQ(guard.violations(), 0) << guard.firstViolation();
    return out;
}

std::vector<float> impulse(size_t size) {
    std::vector<float> signal(size);
    signal[0] = 1.0f;
    return signal;
}

std::vector<int> echoes(const std::vector<float>& signal) {
    std::vector<int> positions;
    for (size_t i = 0; i < signal.size(); ++i) {
        if (std::abs(signal[i]) > 1e-6f) positions.push_back(int(i));
    }
    return positions;
}

}  // namespace

TEST(EarlyReflections, PlaceTheEchoesOfARoom) {
    EarlyReflections block;
    block.prepare(48000.0f);
    block.setDeferred(false);
    block.setType(1);
    block.setReverbDelay(1.0f);
    const Output out = run(block, impulse(20000), 512);
    EXPECT_EQ(echoes(out.reflectionsLeft), (std::vector{560, 580, 681, 796, 949, 1101, 1178, 1632}));
    EXPECT_FLOAT_EQ(out.reflectionsLeft[560], 2.0f * 0.416268f);
    EXPECT_EQ(echoes(out.left), std::vector{11952});
}

TEST(EarlyReflections, ClampDelaysToTheirLines) {
    for (const auto& [lineLength, echo] :
         {std::pair{EarlyReflections::shortLines, 16001}, {EarlyReflections::longLines, 31872}}) {
        EarlyReflections block;
        block.prepare(22050.0f, lineLength);  // works as at 32 kHz
        block.setDeferred(false);
        block.setPreDelay(2.0f);
        block.setReverbDelay(2.0f);
        EXPECT_EQ(echoes(run(block, impulse(40000), 1000).left), std::vector{echo});
    }
}

TEST(EarlyReflections, SoundTheSameInBlocksOfAnySize) {
    std::vector<float> noise(60000);
    SimpleNoise source;
    for (float& x : noise) x = source.nextBipolar();
    Output expected;
    // 1 has to come first, as its output is the reference for the others. Each size gets a new
    // block, so no earlier sound is left in the lines.
    for (int32_t blockSize : {1, 63, 64, 1000}) {
        EarlyReflections block;
        block.setDeferred(false);
        block.setType(9);
        block.setPreDelay(0.9f);
        const Output out = run(block, noise, blockSize);
        if (blockSize == 1) expected = out;
        EXPECT_EQ(out.left, expected.left) << blockSize;
        EXPECT_EQ(out.reflectionsRight, expected.reflectionsRight) << blockSize;
    }
}

TEST(EarlyReflections, CrossfadeToANewRoom) {
    EarlyReflections block;  // at 44100 Hz a crossfade lasts 884 samples
    block.setType(3);
    const std::vector<float> ones(30000, 1.0f);
    const Output before = run(block, ones, 100);
    block.setPreDelay(0.5f);
    block.setType(4);
    // Replaces type 4 before a sample has been processed, so the crossfade leads from type 3
    // straight to a room without reflections.
    block.setType(16);
    const Output out = run(block, std::vector<float>(2100, 1.0f), 100);
    // With a constant input both ends of the crossfade carry 1, so gains that do not add up to 1
    // would show.
    for (const float x : out.left) ASSERT_NEAR(x, 1.0f, 1e-6f) << "the reverb feed goes on";
    EXPECT_NEAR(out.reflectionsLeft[0], before.reflectionsLeft.back(), 0.01f);
    // The 884 samples end within the ninth block of 100, whose last sample is 899, so it is still
    // written, as silence.
    EXPECT_NEAR(out.reflectionsLeft[899], 0.0f, 1e-6f);
    EXPECT_EQ(out.reflectionsLeft[1000], 9.0f);  // no longer written: the room has no reflections
    EXPECT_FALSE(block.areActive());
    for (size_t i = 1; i < 900; ++i)
        ASSERT_NEAR(out.reflectionsLeft[i], out.reflectionsLeft[i - 1], 0.01f) << i;
}

TEST(EarlyReflections, AResetLeavesNoEchoes) {
    EarlyReflections block;
    block.setType(1);
    run(block, std::vector<float>(30000, 1.0f), 100);
    block.reset();
    // Unwritten reflections would keep their 9 and count as echoes, so this also shows that they
    // are still written after the reset.
    const Output out = run(block, std::vector<float>(30000), 100);
    EXPECT_TRUE(echoes(out.left).empty());
    EXPECT_TRUE(echoes(out.reflectionsRight).empty());
}
