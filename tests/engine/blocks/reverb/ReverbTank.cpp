/*
 * Sends clicks through the tank and checks that the echoes come when room size and ambience say,
 * then leaves decay and glide to the shared helpers. A new tank for each click keeps earlier tails
 * and settings out.
 */
#include "engine/blocks/reverb/ReverbTank.h"

#include <gtest/gtest.h>

#include <vector>

#include "tests/engine/blocks/reverb/Tails.h"

using namespace Zel::H3M;

namespace {

constexpr auto process = [](ReverbTank& tank, float* left, float* right, int32_t count) {
    tank.process(left, right, count);
};
constexpr auto processCrossPaired = [](ReverbTank& tank, float* left, float* right, int32_t count) {
    tank.processCrossPaired(left, right, count);
};

// Without density and feedback a click comes out once for each line that feeds the left side.
std::vector<int> echoes(float size, float ambience, auto&& run) {
    ReverbTank tank;
    tank.prepare(48000.0f);
    tank.setDeferred(false);
    tank.setDensity(0.0f);
    tank.setDecay(0.0f);
    tank.setRoomSize(size);
    tank.setAmbience(ambience);
    Stereo signal(20000);
    signal.left[0] = signal.right[0] = 1.0f;
    run(tank, signal.left.data(), signal.right.data(), 20000);
    return positions(signal.left);
}

}  // namespace

TEST(ReverbTank, IsAsLargeAsItsRoom) {
    EXPECT_EQ(echoes(1.0f, 0.0f, process), (std::vector{488 + 720 + 1070, 660 + 972 + 1434}));
    // The two ways of processing share the line of 2278 samples on the left but pair it with
    // different second lines, 3066 or 3448.
    EXPECT_EQ(echoes(1.0f, 0.0f, processCrossPaired), (std::vector{488 + 720 + 1070, 740 + 1094 + 1614}));
    EXPECT_EQ(echoes(0.0f, 0.0f, process), (std::vector{5 + 8 + 11, 7 + 10 + 15}));
    // Full ambience sends the click through three more delays; the later echo, at 12905, needs the
    // 20000 samples that echoes runs.
    EXPECT_EQ(echoes(1.0f, 1.0f, process), (std::vector{1 + 488 + 720 + 1070 + 1568 + 2310 + 3408,
                                                        1 + 660 + 972 + 1434 + 2114 + 3120 + 4604}));
}

TEST(ReverbTank, DecaysWhateverItsSettings) {
    expectItDiesAway<ReverbTank>(process);
}

TEST(ReverbTank, GlidesToANewRoom) {
    expectItGlides<ReverbTank>(process);
}
