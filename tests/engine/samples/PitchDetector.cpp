#include "engine/samples/PitchDetector.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

using namespace Zel::H3M;

TEST(PitchDetector, FindsThePeriodOfATone) {
    PitchDetector detector;
    detector.setup(512, 400);
    std::vector<float> sound(512 + 400);
    for (const double period : {50.5, 100.0, 333.3}) {
        for (size_t i = 0; i < sound.size(); ++i) {
            const double phase = 6.283185307 * double(i) / period;
            sound[i] = float(std::sin(phase) + 0.5 * std::sin(2.0 * phase + 1.0));
        }
        float confidence = 0.0f;
        EXPECT_NEAR(detector.detectPeriod(sound.data(), 20, 400, &confidence), period, 0.01 * period);
        EXPECT_GT(confidence, 0.9f) << period;
    }
}

TEST(PitchDetector, FindsNoneInSilence) {
    PitchDetector detector;
    detector.setup(512, 400);
    const std::vector<float> silence(512 + 400);
    float confidence = 1.0f;
    EXPECT_EQ(detector.detectPeriod(silence.data(), 1, 400, &confidence), 400.0f);
    EXPECT_EQ(confidence, 0.0f);
}
