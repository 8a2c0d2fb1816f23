/*
 * Sends impulses through chains of allpass stages and checks the energy that comes out, its spread
 * in time, the delays, the low-pass and the tap. Each call of process advances a chain by one
 * sample and returns its end and its tap together. Filter frequencies are set before prepare,
 * delay times after it.
 */
#include "engine/blocks/reverb/AllpassChain.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

using namespace Zel::H3M;

namespace {
constexpr float rate = 48000.0f;

AllpassChain makeChain(float seconds, float spread) {
    AllpassChain chain;
    // Above half the sample rate, and the high-pass at 0: the filters let everything through, so
    // that the energy of 1 can survive.
    chain.setLowpassFrequency(30000.0f);
    chain.setHighpassFrequency(0.0f);
    chain.setCoefficientRange(0.5f, 0.7f);
    chain.prepare(rate);
    chain.setDelayTimes(seconds, spread);
    return chain;
}
}  // namespace

TEST(AllpassChain, DiffusesAnImpulseButKeepsItsEnergy) {
    AllpassChain chain = makeChain(0.05f, 0.1f);
    double energy = 0.0, late = 0.0, loudest = 0.0;
    for (int i = 0; i < 200000; ++i) {
        const double y = chain.process(i == 0 ? 1.0f : 0.0f).end;
        energy += y * y;
        if (i > 2400) late += y * y;
        loudest = std::max(loudest, std::abs(y));
    }
    EXPECT_NEAR(energy, 1.0, 1e-3);
    EXPECT_GT(late, 0.3);
    EXPECT_LT(loudest, 0.5);
}

TEST(AllpassChain, DelaysStayRightWhenStagesShareALength) {
    // Equal and tiny delays once ran out of the buffer; two seconds are one round of it.
    for (const auto& [seconds, spread] :
         {std::pair{0.01f, 1.0f}, {0.001f, 0.9f}, {0.0f, 0.5f}, {1.99f, 0.01f}}) {
        AllpassChain chain = makeChain(seconds, spread);
        std::vector<float> first, later;
        // The third impulse must sound like the first, though reads and writes have gone round the
        // buffer since.
        for (int i = 0; i < 3 * 131072; ++i) {
            const float y = chain.process(i % 131072 == 0 ? 1.0f : 0.0f).end;
            ASSERT_LT(std::abs(y), 2.0f);
            if (i < 400) first.push_back(y);
            if (i >= 2 * 131072 && i < 2 * 131072 + 400) later.push_back(y);
        }
        // 1.99 seconds are 95520 samples, so echoes of one impulse outlast the 131072 samples to
        // the next and the two stretches may differ.
        if (seconds > 1.0f) continue;
        for (size_t i = 0; i < first.size(); ++i)
            ASSERT_NEAR(first[i], later[i], 1e-4f) << seconds << " " << i;
    }
}

TEST(AllpassChain, OpensItsLowPass) {
    AllpassChain chain = makeChain(0.01f, 0.5f);
    EXPECT_NEAR(chain.getMagnitude(0.45f), 1.0f, 1e-4f);
    chain.setLowpassFrequency(5000.0f);
    chain.prepare(rate);
    EXPECT_NEAR(chain.getMagnitude(5000.0f / rate), 0.7071f, 1e-3f);
}

TEST(AllpassChain, TapMovesBetweenStages) {
    AllpassChain low = makeChain(0.05f, 0.5f), middle = makeChain(0.05f, 0.5f), high = makeChain(0.05f, 0.5f);
    low.setTapPosition(2.0f);
    middle.setTapPosition(2.25f);
    high.setTapPosition(3.0f);
    for (int i = 0; i < 5000; ++i) {
        const float x = i == 0 ? 1.0f : 0.0f;
        // 2.25 lies a quarter of the way from stage 2 to stage 3, hence the weights 0.75 and 0.25.
        const float expected = 0.75f * low.process(x).tap + 0.25f * high.process(x).tap;
        ASSERT_NEAR(middle.process(x).tap, expected, 1e-6f);
    }
}
