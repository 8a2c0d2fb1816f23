#include "engine/instruments/common/CurveEnvelope.h"

#include <gtest/gtest.h>

#include <utility>

using namespace Zel::H3M;

TEST(CurveEnvelope, FollowsItsCurvesAndLoopsWhileHeld) {
    constexpr RisingCurve parabola{2.0f, -1.0f}, bent = RisingCurve::bent(0.9f);
    CurveEnvelope envelope;
    envelope.startEnvelope({.mode = CurveEnvelope::Loop,
                            .attack = 10,
                            .decay = 10,
                            .release = 20,
                            .sustain = 0.5f,
                            .attackCurve = parabola,
                            .decayCurve = bent});
    float values[100];
    envelope.renderEnvelope(values, 100);
    for (const auto& [sample, level] : {std::pair{5, 0.75f},
                                        {10, 1.0f},
                                        {16, 1.0f - 0.5f * bent.at(0.5f)},
                                        {21, 0.5f},
                                        {32, 0.25f},
                                        {42, 0.0f},
                                        {53, 1.0f}})
        EXPECT_NEAR(values[sample], level, 1e-6f) << sample;
    EXPECT_NEAR(bent.at(0.5f), 0.132f, 1e-6f);
}

TEST(CurveEnvelope, EndsWithoutAJumpWhereverItIsReleasedOrCutAndWhateverItsModeBecomes) {
    CurveEnvelope::Settings settings{.attack = 100, .decay = 100, .release = 100, .sustain = 0.5f};
    for (int32_t modes = 0; modes < 27; ++modes) {
        for (int32_t time = 10; time < 700; time += 35) {
            const auto withMode = [&](int32_t mode) { return settings.mode = mode % 3, settings; };
            CurveEnvelope envelope;
            envelope.startEnvelope(withMode(modes));
            float last = 0.0f;
            for (int32_t i = 0; i < time + 400; ++i) {
                if (i == time - 5) envelope.updateEnvelope(withMode(modes / 3));
                if (i == time) time % 2 ? envelope.keyUp() : envelope.releaseEnvelope(200, {});
                if (i == time + 5) envelope.updateEnvelope(withMode(modes / 9));
                ASSERT_NEAR(std::exchange(last, envelope.next()), envelope.getLevel(), 0.025f)
                    << modes << ' ' << time;
            }
            ASSERT_TRUE(envelope.isFinished()) << modes << ' ' << time;
        }
    }
}
