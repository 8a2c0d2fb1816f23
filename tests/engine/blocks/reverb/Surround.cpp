/*
 * Tests the five-channel tank, early reflections and high cut with signals in which each channel
 * has a buffer of its own. Impulses show which channels reach which others, and an alternating
 * signal shows what the filter removes.
 */
#include <gtest/gtest.h>

#include <vector>

#include "engine/blocks/reverb/EarlyReflections.h"
#include "engine/blocks/reverb/SurroundHighCut.h"
#include "engine/blocks/reverb/SurroundReverbTank.h"
#include "tests/engine/blocks/reverb/Tails.h"

using namespace Zel::H3M;

namespace {

struct FiveChannels {
    explicit FiveChannels(size_t frames) : channels(5, std::vector<float>(frames)) {}
    // Lets a FiveChannels be passed straight to process. The pointers lead into its vectors, so
    // results appear in channels, and they hold only while the object lives and its vectors keep
    // their size.
    operator std::array<float*, 5>() {
        std::array<float*, 5> pointers;
        for (size_t k = 0; k < 5; ++k) pointers[k] = channels[k].data();
        return pointers;
    }
    std::vector<std::vector<float>> channels;
};

}  // namespace

TEST(SurroundReverbTank, OutputsItsLastChannelOnce) {
    for (size_t source = 0; source < 5; ++source) {
        SurroundReverbTank tank;
        tank.setDeferred(false);
        tank.setDensity(0.0f);
        tank.setDecay(1.0f);
        tank.setAmbience(0.0f);
        FiveChannels signal(40000);
        signal.channels[source][0] = 1.0f;
        tank.process(signal, 40000);
        for (size_t k = 0; k < 5; ++k) {
            const size_t echoes = positions(signal.channels[k]).size();
            // Even at a decay of 1 the last channel comes out once and on itself alone, so it
            // takes no part in the feedback; the other four reach all five outputs.
            if (source == 4) {
                EXPECT_EQ(echoes, k == 4 ? 1u : 0u) << k;
            } else {
                EXPECT_GT(echoes, 2u) << source << " to " << k;
            }
        }
    }
}

TEST(SurroundReverbTank, DecaysWhateverItsSettings) {
    expectItDiesAway<SurroundReverbTank>([](SurroundReverbTank& tank, float* left, float* right,
                                            int32_t count) {
        // The check knows two sides only, so the other three channels start silent on each call
        // and their output is dropped.
        FiveChannels others{size_t(count)};
        tank.process(
            {left, right, others.channels[2].data(), others.channels[3].data(), others.channels[4].data()},
            count);
    });
}

TEST(SurroundEarlyReflections, GiveEachRoomEchoesOnAllChannels) {
    for (int32_t type = 1; type <= 15; ++type) {
        SurroundEarlyReflections reflections;
        reflections.prepare(48000.0f);
        reflections.setDeferred(false);
        reflections.setType(type);
        FiveChannels signal(20000), early(20000);
        for (auto& channel : signal.channels) channel[0] = 1.0f;
        reflections.process(signal, early, 20000);
        for (const auto& channel : early.channels) {
            EXPECT_EQ(positions(channel).size(), type < 14 ? 8u : 5u) << type;
            for (float x : channel) ASSERT_LT(std::abs(x), 1.4f) << type;
        }
        if (type == 1) {
            EXPECT_FLOAT_EQ(early.channels[2][453], 0.092896f * 4.0f * 1.26f);
        }
    }
}

TEST(SurroundHighCut, CutsEachChannelAlike) {
    SurroundHighCut filter;
    filter.setCutoff(0.1f);
    FiveChannels signal(1000);
    for (auto& channel : signal.channels) {
        // An average of 1 with the fastest possible swing of 0.5 around it: the filter must remove
        // the swing and keep the average.
        for (int i = 0; i < 1000; ++i) channel[i] = i % 2 == 0 ? 1.5f : 0.5f;
    }
    filter.process(signal, 1000);
    for (const auto& channel : signal.channels) EXPECT_NEAR(channel.back(), 1.0f, 1e-3f);
}
