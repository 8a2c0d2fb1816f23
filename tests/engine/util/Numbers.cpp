/*
 * Checks how numbers are turned into text and read back, above all rounding, range limits and
 * whatever follows the number.
 */
#include "engine/util/Numbers.h"

#include <gtest/gtest.h>

#include <clocale>
#include <cmath>

using namespace Zel::H3M;

TEST(Numbers, AreWrittenLikePrintfInTheCLocale) {
    // A German locale writes a comma for the point, so these results must not depend on it. Where
    // it is not installed, setlocale returns null and changes nothing.
    std::setlocale(LC_ALL, "de_DE.UTF-8");
    // 0.25 lies exactly between 0.2 and 0.3 and goes to the even digit.
    EXPECT_EQ(formatNumber("%+.1f", 0.25), "+0.2");
    EXPECT_EQ(formatNumber("%.0f %%", -3.5), "-4 %");
    EXPECT_EQ(formatNumber("%+d", 7.0), "+7");
    EXPECT_EQ(formatNumber("%f", 0.5), "0.500000");
    EXPECT_EQ(formatNumber("Off", 1.0), "Off");
    EXPECT_EQ(trimTrailingZeros("0.41999999"), "0.41999999");
    EXPECT_EQ(trimTrailingZeros("1.00000000"), "1.0");
    EXPECT_EQ(trimTrailingZeros("100"), "100");
}

TEST(Numbers, AreReadAsFarAsTheyGo) {
    EXPECT_EQ(parseFloat(" +0.5 dB"), 0.5f);
    EXPECT_EQ(parseFloat("-12,5"), -12.0f);
    EXPECT_EQ(parseDecimal(" -1,5"), -1.5f);
    EXPECT_EQ(parseDecimal(".25"), 0.25f);
    EXPECT_EQ(parseDecimal("2.5e2, 3"), 250.0f);
    EXPECT_FALSE(parseDecimal("inf"));
    EXPECT_EQ(parseFloat("-Inf"), -INFINITY);
    EXPECT_EQ(parseFloat("1e999"), INFINITY);
    EXPECT_EQ(parseFloat("1e-999"), 0.0f);
    EXPECT_EQ(parseInteger("-99999999999"), INT32_MIN);
    EXPECT_EQ(parseInteger("12 steps"), 12);
    for (const char* nothing : {"", "nan", "--1", "x1", "+"}) {
        EXPECT_FALSE(parseFloat(nothing)) << nothing;
        EXPECT_FALSE(parseInteger(nothing)) << nothing;
    }
}
