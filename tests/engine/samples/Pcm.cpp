/*
 * Checks the conversion of packed 24-bit integers to floats and back: byte order, stride, clipping
 * at both ends, and the dither that is added on the way to 24 bits.
 */
#include "engine/samples/Pcm.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <vector>

using namespace Zel::H3M;

TEST(Pcm, Reads24BitsInBothByteOrders) {
    const uint8_t little[] = {0x00, 0x00, 0x80, 0xFF, 0xFF, 0x7F};
    const uint8_t big[] = {0x80, 0x00, 0x00, 0x7F, 0xFF, 0xFF};
    for (const bool bigEndian : {false, true}) {
        // The fives lie between the two samples that a stride of 2 writes and have to survive.
        float values[4] = {0, 5, 0, 5};
        pcm24ToFloat(values, bigEndian ? big : little, 2, bigEndian, 2);
        EXPECT_EQ(std::vector(values, values + 4), (std::vector{-1.0f, 5.0f, 8388607.0f / 8388608.0f, 5.0f}));
        pcm24AddToFloat(values, bigEndian ? big : little, 2, bigEndian);
        EXPECT_EQ(values[0], -2.0f);
    }
}

TEST(Pcm, Writes24BitsWithinTheirRange) {
    const std::vector<std::pair<float, int32_t>> cases = {
        {1.0f, 8388607},       {2.0f, 8388607},
        {1000.0f, 8388607},    {INFINITY, 8388607},
        {-1.0f, -8388608},     {-1000.0f, -8388608},
        {-INFINITY, -8388608}, {std::numeric_limits<float>::quiet_NaN(), 0},
    };
    for (const auto& [value, expected] : cases) {
        uint8_t bytes[3];
        floatToPcm24(bytes, &value, 1);
        // The three bytes go to the top of the word so that shifting back by 8 extends the sign:
        // 00 00 80 becomes 0x80000000 and then -8388608.
        EXPECT_EQ(int32_t(uint32_t(bytes[0]) << 8 | uint32_t(bytes[1]) << 16 | uint32_t(bytes[2]) << 24) >> 8,
                  expected)
            << value;
    }
}

TEST(Pcm, DithersWithoutMovingTheMean) {
    // Without dither a quarter of a step would give the same integer each time, and the mean could
    // not be 0.25 - 0.5 = -0.25.
    const std::vector<float> quiet(100000, 0.25f * 0x1p-23f);
    std::vector<uint8_t> bytes(quiet.size() * 3);
    floatToPcm24(bytes.data(), quiet.data(), int32_t(quiet.size()));
    std::vector<float> back(quiet.size());
    pcm24ToFloat(back.data(), bytes.data(), int64_t(back.size()), false);
    double sum = 0.0;
    for (const float value : back) sum += value * 0x1p23;
    EXPECT_NEAR(sum / double(back.size()), -0.25, 0.02);  // numbers are rounded down, half a step on average
}
