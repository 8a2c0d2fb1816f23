#include <gtest/gtest.h>

#include <cmath>

#include "engine/parameters/EnvelopeTimeTypes.h"
#include "engine/parameters/SpecialParameterDisplay.h"

using namespace Zel::H3M;

TEST(ShapeDec, ShowsWordsAtBothEnds) {
    const kxParameterTypeShapeDec type;
    EXPECT_EQ(type.formatValue(0.004f).string(), "Transient");
    EXPECT_EQ(type.formatValue(0.996f).string(), "Inf");
    EXPECT_TRUE(type.formatUnit(0.996f).empty());
    EXPECT_EQ(type.formatText(0.5f).string(), "63.2 ms");
}

TEST(WarpedExp, ReadsBackWhatItShows) {
    const kxParameterTypeWarpedExp type;
    EXPECT_NEAR(type.toPlain(0.25f), 0.001f * std::pow(100000.0f, 0.375f), 1e-6f);
    for (const float x : {0.0f, 0.25f, 0.8f, 1.0f})
        EXPECT_NEAR(type.parseText(type.formatText(x), 0.5f), x, 0.001f);
    EXPECT_EQ(type.parseText("none", 0.3f), 0.3f);
}

TEST(SpecialParameterDisplay, ShowsAndReadsWordsAtExactValuesOnly) {
    const SpecialParameterDisplay<kxParameterTypePercent, 2> type{{{0.5f, "Saw"}, {1.0f, "Square"}}};
    EXPECT_EQ(type.formatText(0.5f).string(), "Saw");
    EXPECT_EQ(type.formatText(std::nextafter(0.5f, 1.0f)).string(), "50 %");
    EXPECT_EQ(type.parseText("Square", 0.3f), 1.0f);
    EXPECT_EQ(type.parseText("square", 0.3f), 0.3f);
    EXPECT_EQ(type.parseText("25", 0.3f), 0.25f);
}
