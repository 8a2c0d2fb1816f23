#include "engine/modulation/Envelope.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/modulation/EnvelopeTypes.h"

using namespace Zel::H3M;
using enum EnvelopeStage;

namespace {

// An envelope at 100 ticks a second, whose stages last as many ticks as they are given.
struct TestEnvelope {
    EnvelopeParams params;
    EnvelopeState state;

    TestEnvelope(int attack, int decay, float sustain, int release) {
        params.setSampleRate(100.0f);
        set(EnvelopeParams::Attack, timeOf(attack));
        set(EnvelopeParams::Decay, timeOf(decay));
        set(EnvelopeParams::DecayCurve, 0.5f);
        set(EnvelopeParams::Sustain, std::sqrt(sustain));
        set(EnvelopeParams::Release, timeOf(release));
        set(EnvelopeParams::ReleaseCurve, 0.5f);
    }
    static float timeOf(int ticks) { return H3EnvelopeTime().toNormalised(float(ticks) * 0.01f); }
    void set(int32_t parameter, float x) { params.setParameter(parameter, x); }
    float start(float velocity = 1.0f, float key = 0.0f) { return state.start(params, velocity, key); }
    float run(int ticks) {
        float level = 0.0f;
        for (; ticks > 0; --ticks) level = state.tick();
        return level;
    }
    int ticksUntil(EnvelopeStage stage) {
        int ticks = 0;
        for (; state.getStage() != stage && ticks < 1000000; ++ticks) state.tick();
        return ticks;
    }
};

}  // namespace

TEST(Envelope, PassesThroughItsStages) {
    TestEnvelope envelope(10, 20, 0.25f, 40);
    EXPECT_EQ(envelope.start(), 0.0f);
    EXPECT_NEAR(envelope.run(5), 0.5f, 0.01f);
    EXPECT_NEAR(envelope.ticksUntil(Decay), 5, 1);
    EXPECT_NEAR(envelope.run(10), 0.625f, 0.05f);
    EXPECT_NEAR(envelope.run(100), 0.25f, 1e-6f);
    EXPECT_EQ(envelope.state.gate, 1.0f);
    envelope.state.release(false);
    EXPECT_EQ(envelope.state.gate, 0.0f);
    EXPECT_NEAR(envelope.run(20), 0.125f, 0.01f);
    EXPECT_NEAR(envelope.ticksUntil(Ended), 20, 2);
    EXPECT_EQ(envelope.run(10), 0.0f);
}

TEST(Envelope, StagesLastTheirTimeWhateverTheirCurve) {
    for (const int ticks : {2, 100, 1000000})
        for (const float curve : {0.0f, 0.3f, 0.5f, 1.0f}) {
            TestEnvelope envelope(0, 0, 1.0f, 0);
            envelope.params.setSampleRate(float(ticks) * 0.01f);
            envelope.set(EnvelopeParams::Attack, 1.0f);  // 100 s
            envelope.set(EnvelopeParams::AttackCurve, curve);
            envelope.start();
            EXPECT_NEAR(envelope.ticksUntil(Decay), ticks, 1) << curve;
        }
}

TEST(Envelope, WithoutTimesStartsAtFullLevelAndEndsAtOnce) {
    TestEnvelope envelope(0, 0, 0.0f, 0);
    EXPECT_EQ(envelope.start(), 1.0f);
    envelope.run(3);
    EXPECT_TRUE(envelope.state.hasEnded());
}

TEST(Envelope, DelayHoldsBackTheStart) {
    TestEnvelope envelope(0, 0, 1.0f, 100);
    envelope.set(EnvelopeParams::InitLevel, 1.0f);
    envelope.set(EnvelopeParams::Delay, H3EnvelopeTime(5).toNormalised(0.1f));
    EXPECT_EQ(envelope.start(), 0.0f);
    EXPECT_EQ(envelope.run(10), 0.0f);
    EXPECT_EQ(envelope.run(1), 1.0f);
    envelope.start();
    envelope.run(5);
    envelope.state.release(false);
    EXPECT_TRUE(envelope.state.hasEnded());
}

TEST(Envelope, LatchedIgnoresAllButAForcedRelease) {
    TestEnvelope envelope(10, 50, 0.5f, 10);
    envelope.start();
    envelope.state.setLatched();
    envelope.run(5);
    envelope.state.release(false);
    EXPECT_EQ(envelope.state.getStage(), Attack);
    EXPECT_NEAR(envelope.ticksUntil(Ended), 65, 5);  // no sustain
    envelope.start();
    envelope.state.setLatched();
    envelope.run(20);
    envelope.state.release(true);
    EXPECT_EQ(envelope.state.getStage(), QuickRelease);
}

TEST(Envelope, SustainFadesDownOrUp) {
    const struct {
        float fade, level;
    } cases[] = {{0.0f, 0.0f}, {0.2f, 0.0f}, {0.5f, 0.25f}, {0.8f, 1.0f}, {1.0f, 1.0f}};
    for (const auto& [fade, level] : cases) {
        TestEnvelope envelope(0, 0, 0.25f, 10);
        envelope.set(EnvelopeParams::Fade, fade);
        envelope.start();
        EXPECT_NEAR(envelope.run(1000), level, 1e-5f) << fade;
        EXPECT_EQ(envelope.state.getStage(), Sustain);
    }
}

TEST(Envelope, VelocityAndKeyShapeLevelsAndTimes) {
    const float halfVelocity[] = {0.75f, 0.5f, 0.375f, 0.25f, 0.125f};
    for (int curve = 0; curve < 5; ++curve) {
        TestEnvelope envelope(0, 0, 1.0f, 0);
        envelope.set(EnvelopeParams::VelCurve, (float(curve) + 0.5f) / 5.9f);
        envelope.set(EnvelopeParams::VelSens, 1.0f);
        EXPECT_NEAR(envelope.start(0.5f), halfVelocity[curve], 1e-4f);
        envelope.set(EnvelopeParams::VelSens, 0.0f);
        EXPECT_EQ(envelope.start(0.5f), 1.0f);
    }
    TestEnvelope envelope(100, 0, 1.0f, 0);
    envelope.set(EnvelopeParams::EnvKeytrack, 0.0f);
    envelope.start(1.0f, -std::log(2.0f));
    EXPECT_NEAR(envelope.ticksUntil(Decay), 50, 1);
    envelope.set(EnvelopeParams::Sync, 1.0f);
    envelope.params.setTempoScale(3.0f);
    envelope.start();
    EXPECT_NEAR(envelope.ticksUntil(Decay), 300, 2);
}

TEST(Envelope, ChangedSettingsNeverMakeItJump) {
    TestEnvelope envelope(50, 50, 0.25f, 50);
    const struct {
        int32_t parameter;
        float x;
    } changes[] = {{EnvelopeParams::Sustain, 1.0f},      {EnvelopeParams::Decay, 0.2f},
                   {EnvelopeParams::DecayCurve, 0.3f},   {EnvelopeParams::Fade, 0.1f},
                   {EnvelopeParams::Fade, 0.5f},         {EnvelopeParams::Sustain, 0.2f},
                   {EnvelopeParams::ReleaseCurve, 0.7f}, {EnvelopeParams::HoldLevel, 0.1f}};
    for (const auto& [parameter, x] : changes)
        for (int when = 1; when < 250; when += 7) {
            TestEnvelope changed = envelope;
            if (parameter == EnvelopeParams::Fade && x == 0.5f) changed.set(EnvelopeParams::Fade, 0.2f);
            float level = changed.start(), largestStep = 0.0f;
            for (int tick = 0; tick < 400; ++tick) {
                if (tick == when) changed.set(parameter, x);
                if (tick == 200) changed.state.release(false);
                changed.state.refresh();
                const float next = changed.state.tick();
                largestStep = std::max(largestStep, std::abs(next - level));
                level = next;
            }
            EXPECT_LT(largestStep, 0.08f) << "parameter " << parameter << " at " << when;
        }
}

TEST(EnvelopeTypes, ShowAndReadTimes) {
    const H3EnvelopeTime time;
    const H3EnvelopeTimeSync synced;
    const struct {
        const kxParameterType& type;
        float x;
        const char* text;
    } cases[] = {{time, 0.02f, "1.6 ms"},
                 {time, 0.25f, "250 ms"},
                 {time, 0.5f, "1.00 s"},
                 {time, 1.0f, "100.0 s"},
                 {synced, 0.5f, "8.00 /16th"}};
    for (const auto& [type, x, text] : cases) {
        EXPECT_EQ(type.formatText(x), text);
        EXPECT_NEAR(type.parseText(text, 0.7f), x, 1e-3f) << text;
    }
}
