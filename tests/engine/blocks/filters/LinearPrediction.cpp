#include "engine/blocks/filters/LinearPrediction.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <vector>

#include "engine/blocks/filters/LatticeFilter.h"
#include "engine/core/Noise.h"

using namespace Zel::H3M;

TEST(LinearPrediction, FindsTheLatticeThatMadeASound) {
    const std::array<float, 4> made{-0.8f, 0.5f, -0.3f, 0.2f};
    const float gain = 0.5f;
    LatticeFilter filter;
    filter.setup(made.data(), 4, &gain, 1);
    std::vector<float> sound(20000);
    setWhiteNoiseState(1);
    fillWhiteNoise(sound.data(), int32_t(sound.size()));
    filter.process(sound.data(), int32_t(sound.size()), 1);

    std::array<float, 4> found{};
    const float level = lpcFromSignal(found.data(), 4, sound.data(), int32_t(sound.size()));
    for (size_t i = 0; i < 4; ++i) EXPECT_NEAR(found[i], made[i], 0.03f) << i;
    EXPECT_NEAR(level, gain * std::sqrt(float(sound.size()) / 3.0f), 2.0f);
}

TEST(LinearPrediction, SilenceHasNoLevel) {
    std::array<float, 8> reflections{}, silence{};
    EXPECT_EQ(lpcFromSignal(reflections.data(), 8, silence.data(), 3), 0.0f);  // more lags than samples
}

TEST(LatticeFilter, ChannelsAreInterleaved) {
    const std::array<float, 2> reflections{-0.5f, 0.0f};
    const float gain = 2.0f;
    LatticeFilter filter;
    filter.setup(reflections.data(), 2, &gain, 2);
    std::array<float, 8> samples{1, 0, 0, 0, 0, 0, 0, 0};
    filter.process(samples.data(), 4, 2);
    EXPECT_EQ(samples, (std::array<float, 8>{2, 0, 0, 0, 1, 0, 0, 0}));
    filter.clear();
    samples = {};
    filter.process(samples.data(), 8, 1);
    EXPECT_EQ(samples, (std::array<float, 8>{}));
}
