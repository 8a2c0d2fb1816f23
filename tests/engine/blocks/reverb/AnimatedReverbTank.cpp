/*
 * Checks the swing that moves delay lengths up and down, first alone and then inside the tank.
 * DelaySwing advances one step at a time and gives an offset and its mirror image, which the tank
 * adds to delays chosen by its mode. An impulse shows them as shifted echo positions, while decay
 * and glide run through shared helpers.
 */
#include "engine/blocks/reverb/AnimatedReverbTank.h"

#include <gtest/gtest.h>

#include "tests/engine/blocks/reverb/Tails.h"

using namespace Zel::H3M;

namespace {

constexpr auto process = [](AnimatedReverbTank& tank, float* left, float* right, int32_t count) {
    tank.process(left, right, count);
};

}  // namespace

TEST(DelaySwing, SwingsWithoutAJumpAtAnySpeed) {
    for (float hertz : {0.05f, 0.7f, 12.0f}) {
        DelaySwing swing;
        swing.prepare(192000.0f, 4799);
        // The peak offset is depth * (rate / 2) / sqrt(hertz), so this depth gives 1000 samples at
        // each speed.
        const float depth = 1000.0f * std::sqrt(hertz) / 96000.0f;  // 1000 samples
        swing.setSpeedAndDepth(hertz, depth);
        swing.restart();
        float smallest = 1000.0f, largest = 0.0f, before = 0.0f, steepest = 0.0f;
        for (int i = 0; i < int(3.0f * 192000.0f / hertz); ++i) {
            swing.step();
            const float offset = swing.getOffset();
            steepest = std::max(steepest, std::abs(offset - before));
            smallest = std::min(smallest, offset);
            largest = std::max(largest, offset);
            before = offset;
            ASSERT_NEAR(offset + swing.getOppositeOffset(), 1000.0f, 1.0f);
        }
        EXPECT_NEAR(smallest, 0.0f, 0.1f);
        EXPECT_NEAR(largest, 1000.0f, 1.5f);
        // A way up or down takes 96000 / hertz steps: at 12 Hz that is 0.125 samples a step on
        // average, and up to 0.27 are allowed.
        EXPECT_LT(steepest, 2.1f * 1000.0f * hertz / 96000.0f + 0.01f) << hertz;
    }
}

TEST(DelaySwing, TakesNewSettingsAtTheEndOfASwing) {
    DelaySwing swing;
    swing.prepare(48000.0f, 1199);
    swing.setSpeedAndDepth(1.0f, 100.0f / 24000.0f);  // 100 samples, 24000 steps each way
    for (int i = 0; i < 100; ++i) swing.step();
    // Takes effect only when the rise ends at 100. It asks for 0.5 * 24000 / sqrt(4) = 6000
    // samples, so the next rise stops at the limit of 1199 given to prepare.
    swing.setSpeedAndDepth(4.0f, 0.5f);  // more than there is room for
    for (int i = 100; i < 24000; ++i) swing.step();
    EXPECT_NEAR(swing.getOffset(), 100.0f, 0.1f);
    for (int i = 0; i < 6010; ++i) swing.step();  // back at the new speed
    EXPECT_NEAR(swing.getOffset(), 0.0f, 0.1f);
    for (int i = 0; i < 6000; ++i) swing.step();
    EXPECT_EQ(swing.getOffset(), 1199.0f);
}

TEST(AnimatedReverbTank, MovesTheLinesOfItsMode) {
    // Without density and feedback each side gets an echo of each of its four lines; the modulated ones come
    // later.
    const auto echoes = [](int32_t mode) {
        AnimatedReverbTank tank;
        tank.prepare(48000.0f);
        tank.setDeferred(false);
        tank.setDensity(0.0f);
        tank.setDecay(0.0f);
        tank.setAmbience(0.0f);
        tank.setMode(mode);
        tank.setModulation(0.001f, 100.0f * std::sqrt(0.001f) / 24000.0f);  // 100 samples, but hardly started
        tank.clear();
        Stereo signal(10000);
        signal.left[0] = signal.right[0] = 1.0f;
        tank.process(signal.left.data(), signal.right.data(), 10000);
        return std::pair(positions(signal.left), positions(signal.right));
    };
    // An echo comes after the sum of three delays in a row, such as 488 + 720 + 1070 = 2278.
    const std::vector left{488 + 720 + 1070, 618 + 857 + 1228, 702 + 1024 + 1602, 740 + 1094 + 1614};
    const std::vector right{493 + 742 + 1099, 510 + 762 + 1124, 660 + 972 + 1434, 784 + 1134 + 1700};
    const auto [leftStill, rightStill] = echoes(0);
    EXPECT_EQ(std::vector(leftStill.end() - 3, leftStill.end()), std::vector(left.begin() + 1, left.end()));
    EXPECT_EQ(rightStill, right);
    const auto opposite = echoes(8).second;
    // Near its start the swing stands at 0 and its mirror image at 100, which lengthens each of
    // the three delays: 2334 becomes 2634, or a sample less as the offset sinks.
    for (int echo : {right[0] + 300, right[1] + 300}) {
        EXPECT_TRUE(std::ranges::count(opposite, echo) || std::ranges::count(opposite, echo - 1)) << echo;
    }
}

TEST(AnimatedReverbTank, DecaysWhateverItsSettings) {
    expectItDiesAway<AnimatedReverbTank>(process);
}

TEST(AnimatedReverbTank, GlidesToANewRoom) {
    expectItGlides<AnimatedReverbTank>(process);
}
