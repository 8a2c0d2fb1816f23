/*
 * Runs the tank in stereo, mono and two-line form through adapters of one signature, so that each
 * can use the same helpers. The tank keeps its tail and its room size from call to call, so the
 * order of runs within a test matters.
 */
#include "engine/blocks/reverb/DJReverbTank.h"

#include <gtest/gtest.h>

#include "tests/engine/blocks/reverb/Tails.h"

using namespace Zel::H3M;

namespace {

constexpr auto processStereo = [](DJReverbTank& tank, float* left, float* right, int32_t count) {
    for (int32_t i = 0; i < count; ++i) tank.processStereo(left[i], right[i]);
};
constexpr auto processMono = [](DJReverbTank& tank, float* left, float* right, int32_t count) {
    for (int32_t i = 0; i < count; ++i) tank.processMono(left[i], right[i]);
};
// An int template argument instead of a capture: without captures the lambda still converts to a
// function pointer, which gives the runs listed in the mono test one type.
template <int percent>
constexpr auto processTwoLines = [](DJReverbTank& tank, float* left, float* right, int32_t count) {
    tank.processTwoLines(left, right, count, percent / 100.0f);
};

// Without density and feedback a click comes out once for each line that feeds the left side.
std::vector<int> echoes(DJReverbTank& tank, auto&& run) {
    Stereo signal(10000);
    signal.left[0] = signal.right[0] = 1.0f;
    run(tank, signal.left.data(), signal.right.data(), 10000);
    return positions(signal.left);
}

}  // namespace

TEST(DJReverbTank, RampsToANewRoomIn8000Frames) {
    DJReverbTank tank;
    tank.prepare(48000.0f);
    tank.setDensity(0.0f);
    tank.setDecay(0.0f);
    tank.setAmbience(0.0f);
    // Each echo passes three delays in a row: 1425 and 2156 samples in the full room, 16 and 23 in
    // the smallest.
    const std::vector full{244 + 432 + 749, 370 + 656 + 1130};
    const std::vector small{3 + 5 + 8, 4 + 7 + 12};
    EXPECT_EQ(echoes(tank, processStereo), full);
    tank.jumpToRoomSize(0.0f);
    EXPECT_EQ(echoes(tank, processStereo), small);

    tank.setRoomSize(1.0f);
    Stereo silence(8000);
    // With 7000 of the 8000 frames gone, the next click still meets changing delays; the 10000
    // frames of that run finish the ramp, and the click after it finds the full room.
    processStereo(tank, silence.left.data(), silence.right.data(), 7000);
    EXPECT_NE(echoes(tank, processStereo), full);
    EXPECT_EQ(echoes(tank, processStereo), full);
}

TEST(DJReverbTank, IsMonoInItsCheapForms) {
    for (const auto run : {+processMono, +processTwoLines<100>}) {
        DJReverbTank tank;
        Stereo signal = noiseSignal(20000, 1.0f);
        run(tank, signal.left.data(), signal.right.data(), 20000);
        EXPECT_EQ(signal.left, signal.right);
        EXPECT_GT(rmsOf(signal.left), 0.05f);
    }
}

TEST(DJReverbTank, DecaysWhateverItsSettings) {
    expectItDiesAway<DJReverbTank>(processStereo);
    expectItDiesAway<DJReverbTank>(processMono);
    expectItDiesAway<DJReverbTank>(processTwoLines<0>);
    expectItDiesAway<DJReverbTank>(processTwoLines<50>);
}

TEST(DJReverbTank, ClearingSilencesItAndKeepsTheRoom) {
    DJReverbTank tank;
    tank.prepare(48000.0f);
    tank.jumpToRoomSize(0.5f);
    const std::vector<int> first = echoes(tank, processStereo);
    tank.clear();
    // The same positions again: clear has emptied the lines without starting a new ramp.
    EXPECT_EQ(echoes(tank, processStereo), first);
    tank.clear();
    Stereo silence(10000);
    processStereo(tank, silence.left.data(), silence.right.data(), 10000);
    EXPECT_LT(peakOf(silence.left), 1e-6f);
}
