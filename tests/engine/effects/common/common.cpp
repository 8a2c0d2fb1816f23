#include <gtest/gtest.h>

#include <cmath>

#include "engine/effects/H3Effect.h"
#include "engine/effects/common/Meters.h"
#include "engine/effects/common/Seam.h"

using namespace Zel::H3M;

namespace {

class Plain : public H3Effect {
public:
    using H3Effect::H3Effect;
    void render(float**, float**, int32_t frames, int32_t* flags, int32_t) override {
        sounds = updateTail(frames, *flags);
    }
    bool sounds = false;
};

}  // namespace

TEST(Effect, SoundsOnForItsTailAfterTheInputFellSilent) {
    H3ProcessContext context;
    context.blockSize = 512;
    Plain effect(nullptr, &context);
    int32_t flags = 0;
    effect.render(nullptr, nullptr, 512, &flags, 0);
    EXPECT_TRUE(effect.sounds);
    flags = ProcessFlag::inputSilent;
    int blocks = -1;
    for (; effect.sounds; ++blocks) effect.render(nullptr, nullptr, 512, &flags, 0);
    EXPECT_EQ(blocks, 18);
    EXPECT_TRUE(flags & ProcessFlag::outputSilent);
}

TEST(Effect, ScalesItsMeters) {
    EXPECT_FLOAT_EQ(H3Effect::gainToMeter(0.1f), 0.8f);
    EXPECT_EQ(H3Effect::gainToMeter(0.0f), 0.0f);
    PeakMeter meter;
    meter.add(1.0f);
    int32_t size = 0;
    EXPECT_FLOAT_EQ(*meter.read(&size), 1.0f);
    EXPECT_NEAR(*meter.read(&size), 0.93979f, 1e-5f);
}

TEST(RmsWindow, IsNeverLessThanNothingAfterALoudPassage) {
    RmsWindow window;
    window.prepare(44100.0f);
    for (int i = 0; i < 40000; ++i) window.add(0.3f);
    EXPECT_NEAR(std::sqrt(window.add(0.3f)), 0.3f, 1e-5f);
    for (int i = 0; i < 40000; ++i) EXPECT_GE(window.add(1e-5f), 0.0f);
}

TEST(Seam, JoinsTwoSoundsWithoutACornerAndWithoutAPeak) {
    Seam seam;
    seam.prepare(44100.0f);
    float samples[2048];
    for (int i = 0; i < 2048; ++i) samples[i] = std::sin(float(i) * (i < 1024 ? 0.03f : 0.05f) + 0.4f);
    for (int start = 0; start < 2048; start += 64) {
        if (start == 1024) seam.cut();
        float* block = samples + start;
        seam.apply(&block, 1, 64, 0);
    }
    for (int i = 2; i < 2048; ++i) {
        EXPECT_LE(std::fabs(samples[i]), 1.0f) << i;
        EXPECT_NEAR(samples[i], 2.0f * samples[i - 1] - samples[i - 2], 0.01f) << i;
    }
}
