#include <gtest/gtest.h>

#include <cmath>

#include "engine/effects/common/DelayRing.h"
#include "engine/effects/common/Glide.h"
#include "engine/effects/common/Meters.h"
#include "engine/effects/common/Seam.h"
#include "engine/effects/common/SongTime.h"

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
        seam.sew(&block, 1, 64, 0);
    }
    for (int i = 2; i < 2048; ++i) {
        EXPECT_LE(std::fabs(samples[i]), 1.0f) << i;
        EXPECT_NEAR(samples[i], 2.0f * samples[i - 1] - samples[i - 2], 0.01f) << i;
    }
}

TEST(Glide, ReachesItsTargetAndRests) {
    Glide glide;
    glide.set(1.0f);
    int blocks = 0;
    while (beginGlides(1.0f / 512.0f, glide)) {
        EXPECT_FLOAT_EQ(glide.at(511), glide.get() + 512.0f * glide.getStep());
        glide.advance(256);
        ++blocks;
    }
    EXPECT_EQ(glide.get(), 1.0f);
    EXPECT_NEAR(blocks, 11, 1);
}

TEST(DelayRing, ReadsAcrossItsEnd) {
    DelayRing ring;
    ring.prepare(100);
    for (int i = 0; i < 250; ++i) ring.push(float(i));
    EXPECT_EQ(ring.read(0.0f), 249.0f);
    for (const float delay : {10.25f, 48.5f, 49.5f, 50.75f, 97.5f}) {
        EXPECT_FLOAT_EQ(ring.read(delay), 249.0f - delay);
        EXPECT_FLOAT_EQ(ring.readSpread(delay), 2.0f * (249.0f - delay - 0.25f));
    }
}

TEST(GlidingTap, ReachesANewDelayInTheTimeItWasGiven) {
    DelayRing ring;
    ring.prepare(1000);
    GlidingTap tap;
    tap.reset(100);
    float heard = 0.0f;
    for (int i = 0; i < 2000; ++i) {
        if (i % 32 == 0) tap.aim(ring, 80.5f, 32);
        ring.push(float(i));
        heard = tap.next(ring);
    }
    EXPECT_NEAR(1999.0f - 0.5f * heard, 80.75f, 1e-3f);
}

TEST(SongTime, NeverRunsBackwardsOrWithoutEnd) {
    H3ProcessContext context;
    context.position = -0.25;
    EXPECT_FLOAT_EQ(songPhase(context, 1.0), 0.75f);
    context.beatsPerBar = 0.0;
    EXPECT_DOUBLE_EQ(barPosition(context), 3.75);
    context.position = INFINITY;
    EXPECT_EQ(songPhase(context, 1.0), 0.0f);
    EXPECT_EQ(phaseBehind(-0.9f, 0.9f), 1.8f - 2.0f);
    EXPECT_EQ(lfoDivisions.at(1.0f), 4.0f);
    EXPECT_EQ(lfoDivisions.type.getStrings().size(), lfoDivisions.cyclesPerBeat.size());
    EXPECT_EQ(pulseDivisions.type.getStrings().size(), pulseDivisions.cyclesPerBeat.size());
}
