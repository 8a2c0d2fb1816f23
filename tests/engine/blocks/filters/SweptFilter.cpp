#include "engine/blocks/filters/SweptFilter.h"

#include <gtest/gtest.h>

#include "engine/blocks/filters/Biquad.h"
#include "tests/support/Signals.h"

using namespace Zel::H3M;

namespace {
constexpr float rate = 44100.0f;
}

TEST(SweptFilter, SoundsLikeABiquadWhileItStandsStill) {
    for (const float hz : {30.0f, 1000.0f, 15000.0f}) {
        SweptFilter low(SweptFilter::Lowpass, 0.7f), high(SweptFilter::Highpass, 0.7f);
        Biquad lowBiquad, highBiquad;
        lowBiquad.setLowpass(hz, 0.7f, 1.0f, rate, true);
        highBiquad.setHighpass(hz, 0.7f, 1.0f, rate, true);
        for (SweptFilter* filter : {&low, &high}) {
            filter->prepare(rate);
            filter->setFrequency(hz);
            filter->settle();
        }
        for (const float x : noiseSignal(4096).left) {
            float lowSide = x, highSide = x, unused = 0.0f;
            low.process(lowSide, unused);
            high.process(highSide, unused);
            ASSERT_NEAR(lowSide, lowBiquad.process(x), 1e-3f) << hz;
            ASSERT_NEAR(highSide, highBiquad.process(x), 1e-3f) << hz;
        }
    }
}

TEST(SweptFilter, JumpsFromEndToEndWithoutABurst) {
    for (const auto kind : {SweptFilter::Lowpass, SweptFilter::Highpass}) {
        SweptFilter filter(kind);
        filter.prepare(rate);
        filter.settle();
        for (int jump = 0; jump < 40; ++jump) {
            filter.setFrequency(jump % 2 ? 20.0f : 20000.0f);
            for (float x : sineWave(110.0, size_t(200 + 97 * jump), 0.5f).left) {
                float unused = 0.0f;
                filter.process(x, unused);
                ASSERT_LT(std::fabs(x), 1.0f) << jump;
            }
        }
    }
}
