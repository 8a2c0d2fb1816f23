#include <gtest/gtest.h>

#include <cmath>

#include "engine/parameters/kxParameterType.h"
#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

TEST(Expander, TurnsQuietSoundDownAsFarAsItsRange) {
    const struct {
        const char* parameter;
        float value, level, gain;
    } cases[] = {{"Range", 0.5f, 0.5f, 1.0f},
                 {"Range", 0.5f, 0.05f, 0.17073f},
                 {"Range", 0.5f, 0.001f, 0.1f},
                 {"Range", 0.0f, 0.001f, 1.0f},
                 {"Ratio", 0.0f, 0.001f, 1.0f}};
    for (const auto& [parameter, value, level, gain] : cases) {
        auto expander = makeEffect("Expander", {{parameter, value}});
        EXPECT_NEAR(expander.render(Stereo(44100, level)).left.back() / level, gain, 1e-4f)
            << parameter << level;
    }
}

TEST(Expander, ReadsRatiosWithAndWithoutTheirOne) {
    const auto* type = makeEffect("Expander")->getParameterInfo(1)->type;
    EXPECT_EQ(type->parseText("1:4", 0.0f), type->parseText("4", 0.0f));
    EXPECT_EQ(type->formatValue(type->parseText("1:4", 0.0f)), "1:4.0");
}

TEST(Expander, MetersWhatItTakesAway) {
    auto expander = makeEffect("Expander");
    expander.render(Stereo(44100, 0.001f));
    EXPECT_NEAR(expander.meter(code("rmet")), -0.2f, 1e-4f);
    EXPECT_NEAR(expander.meter(code("rmet")), 0.2f * std::log10(0.55f), 1e-4f);
    EXPECT_NEAR(expander.meter(code("imtl")), 0.4f, 1e-4f);
    EXPECT_NEAR(expander.meter(code("imtl")), 0.4f - 0.0602f, 1e-4f);
}
