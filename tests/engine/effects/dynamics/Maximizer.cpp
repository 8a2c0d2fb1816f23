#include <gtest/gtest.h>

#include "engine/parameters/kxParameterType.h"
#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

namespace {

int32_t latency(EffectOnBench& effect) {
    int32_t size = 0;
    const void* result = effect->getProperty(code("ltcy"), &size);
    return result && size == 4 ? *static_cast<const int32_t*>(result) : -1;
}

}  // namespace

TEST(Maximizer, StaysBelowItsCeiling) {
    for (const float lookAhead : {0.0f, 0.35f, 1.0f}) {
        auto maximizer = makeEffect("Maximizer", {{"LookAhead", lookAhead}});
        EXPECT_NEAR(maximizer.render(Stereo(44100, 1.0f)).left.back(), 0.55672f, 1e-4f);
        EXPECT_LT(peakOf(maximizer.render(noiseSignal(44100)).left), 0.56f);
    }
}

// A look-ahead that grew while the limiter worked once sent 26 times full scale to the speakers.
TEST(Maximizer, StaysBelowItsCeilingWhileTheLookAheadMoves) {
    auto maximizer = makeEffect("Maximizer", {{"Ceiling", 1.0f}, {"LookAhead", 0.1f}});
    for (int step = 0; step < 400; ++step) {
        maximizer.set("LookAhead", step % 7 == 3 ? 0.1f : float(step * 37 % 91) / 100.0f + 0.1f);
        const Stereo output =
            maximizer.render(noiseSignal(700 + size_t(step % 5) * 300, 0.5f, uint32_t(step + 1)));
        ASSERT_LT(peakOf(output.left), 1.05f) << step;
    }
}

TEST(Maximizer, KeepsItsGainWhenItBeginsToLookAhead) {
    auto maximizer = makeEffect("Maximizer", {{"Threshold", 0.2f}, {"Ceiling", 0.5f}});
    const float usual = peakOf(maximizer.render(sineWave(60.0, 44100)).left);
    maximizer.set("LookAhead", 1.0f);
    EXPECT_LT(peakOf(maximizer.render(sineWave(60.0, 44100)).left), 1.5f * usual);
}

TEST(Maximizer, StopsASingleClickAnywhereInABlock) {
    for (const size_t frames : {23, 64}) {
        for (size_t place = 0; place < frames; ++place) {
            auto maximizer = makeEffect("Maximizer", {{"Threshold", 0.0f}, {"Release", 0.0f}});
            maximizer.render(Stereo(256, 0.001f));
            Stereo sound(2 * frames, 0.001f);
            sound.left[place] = sound.right[place] = 1.0f;
            maximizer.context.blockSize = int32_t(frames);
            EXPECT_LT(peakOf(maximizer.render(sound).left), 0.56f) << place << " of " << frames;
        }
    }
}

// It waits for the wave to cross zero before it recovers, which a constant never does.
TEST(Maximizer, RecoversUnderAConstant) {
    auto limiter = makeEffect("Maximizer");
    limiter->setProperty(code("limt"), nullptr, 0);
    limiter.render(Stereo(4410, 0.9f));
    EXPECT_NEAR(limiter.render(Stereo(88200, 0.9f)).left.back(), 0.89f, 0.01f);
}

TEST(Maximizer, SettlesOnALatencyWhenAsked) {
    for (const auto& [rate, samples] : {std::pair{44100.0f, 104}, {48000.0f, 112}}) {
        auto maximizer = makeEffect("Maximizer", {}, rate);
        EXPECT_EQ(latency(maximizer), samples);
        EXPECT_FALSE(maximizer->setProperty(code("LAH5"), nullptr, 0)) << "settled already";
        maximizer.set("Ceiling", 1.0f);
        maximizer.set("Threshold", 1.0f);
        maximizer.renderSilence(4096);
        const Stereo output = maximizer.render(impulse(512, 0.4f));
        EXPECT_GT(output.left[size_t(samples)], 0.7f);
    }
}

TEST(Maximizer, BecomesALimiter) {
    auto limiter = makeEffect("Maximizer");
    EXPECT_TRUE(limiter->setProperty(code("limt"), nullptr, 0));
    EXPECT_FALSE(limiter->setProperty(code("limt"), nullptr, 0));
    EXPECT_EQ(limiter.text("Threshold"), "0.0 dB");
    EXPECT_EQ(limiter.text("Ceiling"), "0.0 dB");
    EXPECT_EQ(makeEffect("Maximizer").text("Threshold"), "-20.0 dB");
    limiter.renderSilence(8192);
    EXPECT_NEAR(gainInDb(limiter, 1000.0, 0.9f), -0.1, 0.02);
}

TEST(Maximizer, CatchesANoteThatStartsRightAfterTheLookAheadJumped) {
    for (const auto& [from, to] : {std::pair{0.1f, 1.0f}, {0.0f, 1.0f}, {1.0f, 0.1f}, {1.0f, 0.0f}}) {
        auto maximizer = makeEffect("Maximizer", {{"LookAhead", from}});
        maximizer.renderSilence(1024);
        maximizer.set("LookAhead", to);
        for (const size_t frames : {100, 800, 8000}) {
            EXPECT_LT(peakOf(maximizer.render(sineWave(220.0, frames, 0.9f)).left), 0.56f)
                << from << " to " << to;
            EXPECT_LT(peakOf(maximizer.renderSilence(400).left), 0.56f) << from << " to " << to;
        }
    }
}
