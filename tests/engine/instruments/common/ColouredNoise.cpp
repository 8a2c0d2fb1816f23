#include "engine/instruments/common/ColouredNoise.h"

#include <gtest/gtest.h>

#include "engine/core/Noise.h"
#include "tests/support/Signals.h"

using namespace Zel::H3M;

TEST(GranularNoise, GetsDarkerFromWhiteThroughPinkToBrown) {
    using Noise = Granular::ColouredNoise;
    setWhiteNoiseState(1);
    float previous = 2.0f;
    for (const int32_t colour : {Noise::White, Noise::Pink, Noise::Brown}) {
        Noise noise;
        noise.setColour(colour);
        std::vector<float> samples(20000), slopes;
        noise.render(samples.data(), int32_t(samples.size()));
        for (size_t i = 1; i < samples.size(); ++i) slopes.push_back(samples[i] - samples[i - 1]);
        const float brightness = rmsOf(slopes) / rmsOf(samples);
        EXPECT_LT(brightness, 0.75f * previous) << colour;
        EXPECT_LE(peakOf(samples), 1.0f) << colour;
        previous = brightness;
    }
}
