#include <gtest/gtest.h>

#include "engine/parameters/kxParameterType.h"
#include "tests/support/EffectHarness.h"

TEST(DigitalDistortion, AtDepthZeroNothingChanges) {
    auto device = makeEffect("DigitalDistortion");
    const Stereo input = noiseSignal(4096);
    EXPECT_EQ(device.render(input).left, input.left);
}

TEST(DigitalDistortion, AnIntactDeviceIsNearlyTransparent) {
    auto device = makeEffect("DigitalDistortion", {{"DigitalDepth", 1.0f},
                                                   {"DigitalBits", 0.0f},
                                                   {"DigitalRate", 0.0f},
                                                   {"DigitalStutter", 0.0f},
                                                   {"DigitalWetLP", 1.0f}});
    EXPECT_NEAR(gainInDb(device, 440.0, 0.25f), 0.0, 0.1);
}

TEST(DigitalDistortion, StuttersInPiecesOf45Milliseconds) {
    auto device = makeEffect("DigitalDistortion", {{"DigitalDepth", 1.0f},
                                                   {"DigitalBits", 0.0f},
                                                   {"DigitalRate", 0.0f},
                                                   {"DigitalStutter", 1.0f},
                                                   {"DigitalEnv", 0.0f}});
    const auto output = device.render(sineWave(300.0, 22050)).left;  // 13.5 waves in a piece
    const size_t length = 1984;
    float difference = 0.0f;
    for (size_t i = length + 20; i < 2 * length - 20; ++i)
        difference = std::max(difference, std::abs(output[i] - output[i - length]));
    EXPECT_LT(difference, 0.02f);
}

TEST(DigitalDistortion, InStereoTheRightSideRepeatsOnceMore) {
    auto device = makeEffect("DigitalDistortion", {{"DigitalDepth", 1.0f},
                                                   {"DigitalBits", 0.0f},
                                                   {"DigitalRate", 0.0f},
                                                   {"DigitalStutter", 1.0f},
                                                   {"DigitalEnv", 0.0f},
                                                   {"DigitalStereo", 1.0f}});
    const Stereo output = device.render(sineWave(300.0, 22050));
    const size_t length = 1984;
    const auto changeInFourthPiece = [&](const std::vector<float>& side) {
        float change = 0.0f;
        for (size_t i = 3 * length + 20; i < 4 * length - 20; ++i)
            change = std::max(change, std::abs(side[i] - side[i - length]));
        return change;
    };
    EXPECT_LT(changeInFourthPiece(output.right), 0.1f * changeInFourthPiece(output.left));
}

TEST(DigitalDistortion, TypedBitsAreTheBitsShown) {
    auto device = makeEffect("DigitalDistortion");
    const int32_t bits = device->findParameter("DigitalBits", 0);
    const auto* type = device->getParameterInfo(bits)->type;
    EXPECT_EQ(type->formatText(type->parseText("8", 0.0f)).string(), "8.00 bit");
    EXPECT_EQ(device.text("DigitalBits"), "6.00 bit");
}
