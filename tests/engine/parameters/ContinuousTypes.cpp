#include "engine/parameters/ContinuousTypes.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/parameters/CurveTypes.h"
#include "engine/parameters/DisplayTypes.h"
#include "tests/support/RealtimeGuard.h"

using namespace Zel::H3M;

namespace {

const kxParameterTypeFloat gain{-12, 12, "%.1f", "dB"}, falling{68, 2, "%.1f", "ms"},
    belowZero{0, -120, "%.0f"};
const kxParameterTypePercent percent;
const kxParameterTypeBiPercent biPercent;
const kxParameterTypeCutBoost cutBoost{15};
const kxParameterTypeSquared squared{10, 1000, "%.0f", "ms"};
const kxParameterTypeBiSquared cents{-100, 100, "%+.1f", "cents"};
const kxParameterTypePower power{0, 1000, 3.321928f, "%.0f", "%"};
const kxParameterTypeExp cutoff{20, 20000, "Hz"}, noUnit{0.25f, 8, "", "%.2f"},
    slower{50000, 10, "", "%.0f ms"};
const kxParameterTypeSec seconds{0, 10}, longTime{0.1f, 2000};
const kxParameterTypeQ resonance;
const kxParameterTypedB level{6};
const kxParameterTypeLin_dB linearLevel{6};
const kxParameterTypePan pan;

}  // namespace

TEST(ContinuousTypes, ShowWhatAMusicianReads) {
    const struct {
        const kxParameterType& type;
        float x;
        const char* text;
    } cases[] = {
        {gain, 0.4996f, "0.0 dB"},     {belowZero, 0.0f, "0 "},       {percent, 0.5f, "50 %"},
        {biPercent, 0.5f, "0 %"},      {biPercent, 1.0f, "+100 %"},   {cutBoost, 0.0f, "-15.0 dB"},
        {squared, 0.5f, "258 ms"},     {cents, 0.25f, "-25.0 cents"}, {power, 0.5f, "100 %"},
        {cutoff, 0.625f, "1.50 kHz"},  {cutoff, 0.0f, "20.0 Hz"},     {cutoff, 1.0f, "20.0 kHz"},
        {noUnit, 0.0f, "0.25 "},       {slower, 0.0f, "50000 ms "},   {seconds, 0.01f, "5 ms"},
        {seconds, 1.0f, "10.0 s"},     {longTime, 1.0f, "2000 s"},    {resonance, 0.5f, "0.95 "},
        {level, 0.0f, "-Inf dB"},      {level, 1.0f, "+6.0 dB"},      {level, 0.7079458f, "0.0 dB"},
        {linearLevel, 0.5f, "0.0 dB"}, {pan, 0.0f, "L 100 "},         {pan, 0.5f, "<C> "},
        {pan, 0.75f, "R 50 "},
    };
    RealtimeGuard guard;
    for (const auto& [type, x, text] : cases) EXPECT_EQ(type.formatText(x), text);
    EXPECT_EQ(guard.violations(), 0);
}

TEST(ContinuousTypes, UnderstandWhatAMusicianTypes) {
    const struct {
        const kxParameterType& type;
        const char* text;
        float plain;
    } cases[] = {
        {gain, "-6 dB", -6},
        {gain, "99", 12},
        {gain, "-1e99", -12},
        {falling, "30", 30},
        {falling, "1", 2},
        {squared, "250", 250},
        {cents, "-9", -9},
        {cents, "300", 100},
        {power, "100", 100},
        {cutoff, "1.5k", 1500},
        {cutoff, "1k5", 1500},
        {cutoff, "1500 Hz", 1500},
        {cutoff, "5", 5000},
        {cutoff, "30M", 20000},
        {cutoff, "9999k", 9999},
        {slower, "500 ms", 500},
        {seconds, "250 ms", 0.25f},
        {seconds, "0.005", 0.005f},
        {seconds, "-1", 0},
        {seconds, "20", 10},
        {level, "0", 0},
        {level, "-120", -200},
        {level, "-Inf", -200},
        {level, "12 dB", 6},
        {linearLevel, "-20", -20},
        {pan, "L 100", 0},
        {pan, "r50", 150},
        {pan, "-50", 50},
        {pan, "35", 135},
        {pan, "<C>", 100},
        {pan, "", 100},
    };
    for (const auto& [type, text, plain] : cases)
        EXPECT_NEAR(type.toPlain(type.parseText(text, 0.3f)), plain, 1e-4f * std::abs(plain) + 1e-6f) << text;
    EXPECT_NEAR(resonance.parseText("0.95", 0.0f), 0.5f, 0.01f);
}

TEST(ContinuousTypes, KeepTheirValueWhenTheTextHasNoNumber) {
    const kxParameterType* types[] = {&gain,   &falling, &squared, &cents, &power,
                                      &cutoff, &slower,  &seconds, &level, &resonance};
    for (const auto* type : types)
        for (const char* text : {"", "mmm", "nan"}) EXPECT_EQ(type->parseText(text, 0.3f), 0.3f) << text;
}

TEST(ContinuousTypes, NudgeStopsAtTheEnds) {
    EXPECT_FLOAT_EQ(percent.nudge(0.5f, -2, 0), 0.49f);
    EXPECT_EQ(percent.nudge(0.98f, 1, 2), 1.0f);
}

TEST(ContinuousTypes, ClampTextsButNotPlainNumbers) {
    const kxParameterTypeFloat linear{0.0f, 10.0f};
    EXPECT_FLOAT_EQ(linear.toNormalised(15.0f), 1.5f);
    EXPECT_EQ(linear.parseText("15", 0.3f), 1.0f);
    EXPECT_EQ(kxParameterTypeSquared(1.0f, 10.0f).toNormalised(0.0f), 0.0f);
    EXPECT_EQ(kxParameterTypeVariableExp(1.0f, 10.0f, 2.0f, "s", "%.2f").parseText("none", 0.3f), 0.0f);
    EXPECT_FLOAT_EQ(kxParameterTypeModSourceMix().toPlain(0.3f), 30.0f);
}

TEST(ContinuousTypes, AUnitIsNoPrefix) {
    const kxParameterTypeExp time{0.1f, 2000.0f, "ms", "%.2f"};
    for (const char* text : {"1000.00 ms", "1000", "1 s", "1k"})
        EXPECT_NEAR(time.toPlain(time.parseText(text, 0.0f)), 1000.0f, 0.1f) << text;
}

TEST(ContinuousTypes, OnlyLevelsInDecibelsClearTheFlag) {
    EXPECT_EQ(cutBoost.getFlag(), 0);
    EXPECT_EQ(kxParameterTypedB().getFlag(), 0);
    EXPECT_EQ(gain.getFlag(), 1) << "the type decides, not its unit";
}
