#include <gtest/gtest.h>

#include <cmath>

#include "tests/support/EffectHarness.h"
#include "tests/support/SurroundHost.h"

using namespace Zel::H3M;

namespace {

float readMeter(H3Patch& patch) {
    int32_t size = 0;
    return *static_cast<const float*>(patch.getPartDsp(0)->getProperty(2, &size));
}

}  // namespace

TEST(AudioInput, BringsAllChannelsOfTheHostIntoThePatch) {
    for (const int32_t channels : {2, 6}) {
        SurroundHost host("<H3Part Type='AudioInput'/>", channels);
        for (int32_t channel = 0; channel < channels; ++channel) {
            Surround input = surroundNoise(22050, 0.0f);
            input[size_t(channel)] = sineWave(1000.0, 22050).left;
            const Surround output = host.render(input);
            for (int32_t other = 0; other < channels; ++other)
                EXPECT_NEAR(amplitudeAt(output[size_t(other)], 1000.0), other == channel ? 0.25 : 0.0, 0.002)
                    << channel << " of " << channels << " on " << other;
            EXPECT_NEAR(readMeter(*host.patch), 0.15f * std::log(0.25f) + 1.0f, 0.01f);
            EXPECT_EQ(readMeter(*host.patch), readMeter(*host.patch));
        }
    }
}

// An offset is taken away, and its end dies away too, instead of being cut off.
TEST(AudioInput, RemovesDcWithoutClicks) {
    SurroundHost host("<H3Part Type='AudioInput'/>");
    Surround offset = surroundNoise(22016, 0.0f);
    offset[Channel::centre].assign(22016, 0.5f);
    EXPECT_NEAR(host.render(offset)[Channel::centre].back(), 0.0f, 1e-4f);
    const std::vector<float> end = host.render(surroundNoise(22016, 0.0f))[Channel::centre];
    EXPECT_NEAR(end[0], -0.5f, 0.01f);
    for (size_t i = 1; i < end.size(); ++i) ASSERT_LT(std::fabs(end[i] - end[i - 1]), 0.002f) << i;
    EXPECT_EQ(end.back(), 0.0f);
}

TEST(AudioInput, SilencesNonFiniteSamplesOfTheHost) {
    const auto play = [](float first, float second) {
        SurroundHost host("<H3Part Type='AudioInput'/><H3Part Type='ParametricEQ'/>");
        Surround input = surroundNoise(4096);
        input[Channel::left][100] = first;
        input[Channel::centre][700] = second;
        return host.render(input);
    };
    EXPECT_TRUE(play(NAN, -INFINITY) == play(0.0f, 0.0f));
}

TEST(AudioInput, IsSilentWithoutAPatch) {
    auto input = makeEffect("AudioInput");
    EXPECT_EQ(input.render(Stereo(512, 0.5f)).left, Stereo(512, 0.5f).left);
    EXPECT_NEAR(input.meter(2), 1.0f + 0.15f * std::log(1e-8f), 1e-4f);
}
