#include "engine/parameters/SharedTypes.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace Zel::H3M;

namespace {

constexpr kxParameterTypeCustomMeasurements::Point measured[] = {{0, 1}, {0.5f, 3}, {1, 7}};
constexpr kxParameterTypeCustomMeasurements::Point fallingPoints[] = {{0, 5}, {0.5f, 2}, {1, 1}};

const kxParameterTypeVariableExp attack{0.001f, 12, 5, "s"}, straight{0, 8, 0};
const kxParameterTypeVariableExpPower decay{0, 3, 5.8f, 2, "s", "%.3f"};
const kxParameterInterpolated<kxParameterTypeCustomMeasurements> rising{measured, "s"},
    falling{fallingPoints};
const kxParameterTypeCustomFunc function{[](float x) { return x * x * 40; }, "Hz"};
const kxParameterTypeStyleMix styles{"A", "B"};
const kxParameterTypeModSourceMix mix;

}  // namespace

TEST(CurveTypes, ReachTheirEndsAndReadTheirOwnNumbers) {
    const struct {
        const kxParameterTypeFloat& type;
        float low, high;
    } cases[] = {
        {attack, 0.001f, 12},
        {straight, 0, 8},
        {decay, 0, 3},
        {rising, 1, 7},
        {falling, 5, 1},
        {function, 0, 40},
        {SharedTypes::lfoRate, 0.01f, 10},
        {SharedTypes::lfoRateModulation, 1 / 32.0f, 32},
        {SharedTypes::steppedLfoRateModulation, 1 / 32.0f, 32},
        {SharedTypes::lowFrequencyTable, 20, 1000},
        {SharedTypes::levelTo12dBTable, -200, 12},
    };
    for (const auto& [type, low, high] : cases) {
        EXPECT_NEAR(type.toPlain(0.0f), low, 1e-5f * std::abs(low));
        EXPECT_NEAR(type.toPlain(1.0f), high, 1e-5f * std::abs(high));
        for (float x = 0.1f; x < 1.0f; x += 0.1f)
            EXPECT_NEAR(type.toPlain(type.toNormalised(type.toPlain(x))), type.toPlain(x),
                        0.002f * std::abs(high - low));
    }
}

TEST(CurveTypes, TablesStayInsideTheirEnds) {
    EXPECT_FLOAT_EQ(rising.toPlain(0.255f), 2.02f);
    for (const float x : {-1.0f, NAN, 1.0f, 3.0f, INFINITY})
        EXPECT_EQ(rising.toPlain(x), x >= 1.0f ? 7.0f : 1.0f) << x;
}

TEST(DisplayTypes, ShowAndReadTheirTexts) {
    const struct {
        const kxParameterType& type;
        float x;
        const char* text;
    } cases[] = {
        {SharedTypes::lfoRate, 0.8708f, "5.00"},
        {SharedTypes::fastLfoRate, 0.5f, "1.00"},
        {SharedTypes::lfoRateModulation, 0.6f, "200.00 %"},
        {SharedTypes::steppedLfoRateModulation, 0.02f, "1 / 32"},
        {SharedTypes::steppedLfoRateModulation, 0.5f, "1 / 1"},
        {SharedTypes::steppedLfoRateModulation, 0.98f, "32 / 1"},
        {SharedTypes::lfoFade, 0.5f, "No Fade"},
        {SharedTypes::lfoFade, 1.0f, "20.00s fadein"},
        {SharedTypes::lfoFade, 0.25f, "5.00s fadeout"},
        {SharedTypes::delayRatio, 0.0f, "50:100"},
        {SharedTypes::delayRatio, 0.5f, "100:100"},
        {SharedTypes::delayRatio, 1.0f, "100:50"},
        {mix, 0.3f, "70:30"},
        {styles, 0.25f, "A:100% B:50%"},
        {styles, 0.75f, "A:50% B:100%"},
    };
    for (const auto& [type, x, text] : cases) {
        EXPECT_EQ(type.formatValue(x), text);
        EXPECT_NEAR(type.parseText(text, x), x, 0.01f) << text;
    }
    EXPECT_EQ(SharedTypes::lfoFade.parseText("5", 0.2f), 0.25f);
    EXPECT_EQ(SharedTypes::lfoFade.parseText("0", 0.2f), 0.5f);
    EXPECT_EQ(SharedTypes::delayRatio.parseText("75:100", 0.0f), 0.25f);
    EXPECT_EQ(SharedTypes::delayRatio.parseText("", 0.0f), 0.5f);
    EXPECT_EQ(SharedTypes::delayRatio.parseText("x", 0.1f), 0.1f);
}

TEST(SharedTypes, NoteValuesMayBeTypedUnderAnyOfTheirNames) {
    const std::pair<const char*, const char*> cases[] = {{"1/2", "2/4"},  {"1/1", "4/4"},
                                                         {"8", "1/8"},    {"16t", "1/16T"},
                                                         {"3/8", "1/4D"}, {"1/8 triplet", "1/8T"}};
    for (const auto* type : {&SharedTypes::noteValueLongFirst, &SharedTypes::noteValueShortFirst})
        for (const auto& [typed, due] : cases)
            EXPECT_EQ(type->formatValue(type->parseText(typed, 0.0f)), due) << typed;
}

TEST(SharedTypes, EveryChoiceTextIsReadAsItself) {
    using namespace SharedTypes;
    for (const kxParameterTypeString* type : std::initializer_list<const kxParameterTypeString*>{
             &outIn, &triggerMode, &lfoShape, &repeatCount, &timeMode, &polarity, &pattern, &stepShape,
             &stepPattern, &noteValueLongFirst, &noteValueShortFirst, &syncMode, &noChoice})
        for (int32_t step = 0; step <= type->getStepCount(); ++step)
            EXPECT_EQ(type->toStep(type->parseText(type->getStrings()[size_t(step)], 0.0f)), step);
}
