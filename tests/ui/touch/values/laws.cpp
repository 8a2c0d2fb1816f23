#include <gtest/gtest.h>

#include "ui/touch/values/SliderLaws.h"
#include "ui/touch/values/ValueTexts.h"

namespace Zel {
namespace {

TEST(ValueTexts, ShowDecibelsByEachLaw) {
    const std::pair<juce::String, const char*> cases[] = {
        {decibelText(-0.004f), "0.00dB"},
        {decibelText(3.0f), "+3.00dB"},
        {decibelText(9.996f), "+10.00dB"},
        {decibelText(-12.345f), "-12.3dB"},
        {decibelText(-12.345f, true), "-12.35dB"},
        {decibelText(-95.9f), "-95.9dB"},
        {decibelText(-96.0f), "-INF dB"},
        {gainDecibelText(0.0f), "-INF dB"},
        {gainDecibelText(2.0f), "+6.02dB"},
        {squareLawDecibelText(0.5f), "-12.0dB"},
        {squareLawPlus6DecibelText(TouchGains::minus3dB), "0.00dB"},
        {squareLawPlus24DecibelText(0.5f), "-0.08dB"},
        {faderDecibelText(0.85f), "0.00dB"},
        {faderDecibelText(0.36f), "-20.0dB"},
        {faderDecibelText(0.02f, true), "-63.37dB"},
        {faderDecibelText(1.2f), "+6.00dB"},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(text.toStdString(), expected);
}

TEST(SliderLaws, InversesReturnThePosition) {
    for (float position = 0.0f; position <= 1.0f; position += 0.0125f) {
        EXPECT_NEAR(faderPositionFromGain(faderPositionToGain(position)), position, 1e-5);
        EXPECT_NEAR(positionFromRate(positionToRate(position)), position, 1e-5);
    }
    EXPECT_NEAR(1.0f - faderPositionFromGain(gainFromDecibels(-30.0f)), 0.761561f, 1e-5);
    EXPECT_FLOAT_EQ(positionToRate(0.0f), 0.02f);
}

TEST(SliderLaws, KnobArcsGrowFromTheLeftEndOrTheTop) {
    const KnobAngles unipolar = knobValueToAngles(0.5, 312.0, false);
    EXPECT_NEAR(juce::radiansToDegrees(unipolar.start), 204.0, 1e-3);
    EXPECT_NEAR(juce::radiansToDegrees(unipolar.end), 360.0, 1e-3);
    const KnobAngles bipolar = knobValueToAngles(0.25, 312.0, true);
    EXPECT_NEAR(juce::radiansToDegrees(bipolar.start), 282.0, 1e-3);
    EXPECT_NEAR(juce::radiansToDegrees(bipolar.end), 360.0, 1e-3);
}

}  // namespace
}  // namespace Zel
