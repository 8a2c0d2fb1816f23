#include "engine/modulation/LinearEnvelope.h"

#include <gtest/gtest.h>

#include <vector>

using namespace Zel::H3M;

namespace {

constexpr float rate = 1000.0f;  // so that a millisecond is a sample

std::vector<float> render(LinearEnvelope& envelope, int32_t count) {
    std::vector<float> values(size_t(count), -1.0f);
    envelope.render(values.data(), count);
    return values;
}

}  // namespace

TEST(LinearEnvelope, LandsOnEachTargetAndFinishes) {
    LinearEnvelope envelope;
    envelope.start(rate, {0.01f, 0.5f, 0.02f, 0.03f});
    const std::vector<float> held = render(envelope, 100);
    EXPECT_NEAR(held[0], 0.0f, 1e-6f);
    EXPECT_NEAR(held[1], 1.0f - 9.0f * 0.1f * 0.99f, 1e-6f);
    EXPECT_EQ(held[10], 1.0f);
    EXPECT_GT(held[30], 0.5f);
    EXPECT_EQ(held[31], 0.5f);
    EXPECT_EQ(held[99], 0.5f);

    envelope.release();
    EXPECT_GT(render(envelope, 30).back(), 0.0f);
    EXPECT_FALSE(envelope.isFinished());
    EXPECT_EQ(render(envelope, 10), std::vector<float>(10, 0.0f));
    EXPECT_TRUE(envelope.isFinished());
}

TEST(LinearEnvelope, RestartsInTheRemainingShareOfTheAttack) {
    LinearEnvelope envelope;
    const LinearEnvelopeSettings settings{1.0f, 0.5f, 0.0f, 0.0f};
    envelope.start(rate, settings);
    render(envelope, 2000);
    envelope.start(rate, settings, true);
    const std::vector<float> values = render(envelope, 501);
    EXPECT_NEAR(values[0], 0.5f, 1e-6f);
    EXPECT_LT(values[499], 1.0f);
    EXPECT_EQ(values[500], 1.0f);
}

TEST(LinearEnvelope, ReaimsARunningSegmentWithTheFactorOfItsVariant) {
    const std::pair<std::optional<float>, float> variants[] = {{0.99f, 0.99f}, {0.95f, 0.95f}, {{}, 0.975f}};
    for (const auto& [setting, factor] : variants) {
        LinearEnvelope envelope(setting, 1e-4f);
        envelope.start(rate, {0.0f, 0.0f, 0.05f, 0.0f});
        const float level = render(envelope, 11).back();  // 40 samples of the decay are left
        envelope.setStageLength(LinearEnvelope::Decay, 90);
        const std::vector<float> values = render(envelope, 81);
        EXPECT_NEAR(values[1], level * 79.0f / 80.0f * factor, 1e-5f);
        EXPECT_GT(values[79], 0.0f);
        EXPECT_EQ(values[80], 0.0f);
    }
}

TEST(LinearEnvelope, KeepsAnHourAtTheHighestRates) {
    LinearEnvelope envelope;
    const LinearEnvelopeSettings hours{3600.0f, 1.0f, 3600.0f, 3600.0f};
    envelope.start(768000.0f, hours);
    envelope.updateStage(LinearEnvelope::Attack, 768000.0f, hours);
    const float level = render(envelope, 1000).back();
    EXPECT_GT(level, 0.0f);
    EXPECT_LT(level, 0.001f);
}

TEST(LinearEnvelope, DoesNotFinishWhileItKeepsItsGate) {
    LinearEnvelope envelope;
    envelope.start(rate, {});
    EXPECT_EQ(render(envelope, 1)[0], 1.0f);
    envelope.releaseKeepingGate();
    EXPECT_EQ(render(envelope, 200).back(), 0.0f);
    EXPECT_FALSE(envelope.isFinished());
}
