/*
 * Checks sample playback on ramps whose values reveal which frame is being played, and the buffer
 * cache that serves the realtime side. A player is started with a sample, a pitch in semitones and
 * the duration of one output frame, then moved on by advance and read through left and right. The
 * cache is configured, emptied by acquire and topped up by refill, which is kept outside the
 * realtime guard.
 */
#include "engine/samples/SamplePlayer.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/samples/RealtimeBufferCache.h"
#include "tests/support/RealtimeGuard.h"

using namespace Zel::H3M;

namespace {

// Each frame holds its own number, in hundredths.
std::unique_ptr<Sample> makeRamp(int32_t frames, int32_t channels, int32_t loopEnd = 0,
                                 int32_t loopLength = 0) {
    auto sample = std::make_unique<Sample>("");
    sample->frames = frames;
    sample->channels = channels;
    sample->loopEnd = loopEnd;
    sample->loopLength = loopLength;
    auto data = std::make_unique<uint8_t[]>(size_t(frames * channels) * 4);
    auto* const values = reinterpret_cast<float*>(data.get());
    // Odd channels get the negated value, so a mix-up of left and right shows as a wrong sign.
    for (int32_t i = 0; i < frames * channels; ++i)
        values[i] = float(i / channels) * (i % channels ? -0.01f : 0.01f);
    sample->setFrames(std::move(data), 32);
    return sample;
}

}  // namespace

TEST(SamplePlayer, PlaysAtItsPitch) {
    const auto sample = makeRamp(100, 2);
    SamplePlayer player;
    // The rate is 2^(semitones / 12), so 19 semitones give 2.9966. After 20 steps even that is at
    // frame 58.9, well inside the 100 frames.
    for (const auto& [semitones, rate] :
         {std::pair(12.0f, 2.0f), {-12.0f, 0.5f}, {0.0f, 1.0f}, {19.0f, 2.9966f}}) {
        ASSERT_TRUE(player.start(sample.get(), semitones, 1.0f / 44100.0f));
        EXPECT_NEAR(player.rate, rate, 1e-4f);
        for (int i = 0; i < 20; ++i) player.advance();
        // The first advance reaches frame 0 at the sample's own pitch.
        const float frame = 20.0f * rate - 1.0f;
        EXPECT_NEAR(player.left(), 0.01f * frame, 0.001f) << semitones;
        EXPECT_EQ(player.right(), -player.left());
    }
}

TEST(SamplePlayer, LoopsOrFallsSilent) {
    const auto once = makeRamp(10, 1);
    SamplePlayer player;
    player.start(once.get(), 0.0f, 1.0f / 44100.0f);
    // Twelve steps run past the ten frames, after which both the rate and the output must be 0.
    for (int i = 0; i < 12; ++i) player.advance();
    EXPECT_EQ(player.rate, 0.0f);
    EXPECT_EQ(player.left(), 0.0f);

    player.start(once.get(), 0.0f, 1.0f / 44100.0f);
    // A sample without a loop of its own repeats as a whole, hence the length of 10.
    player.setLooping(true);
    EXPECT_EQ(player.loopLength, 10);

    const auto looped = makeRamp(2000, 1, 1000, 200);
    player.start(looped.get(), 0.0f, 1.0f / 44100.0f);
    // Placed right at the loop's end, the player must jump back by the loop's length: 1000 - 200 =
    // 800.
    player.position = 1000;
    EXPECT_TRUE(player.handleEnd());
    EXPECT_EQ(player.position, 800);
}

TEST(SamplePlayer, StaysInsideAtAnyPitch) {
    const auto sample = makeRamp(1000, 1, 900, 3);
    SamplePlayer player;
    // 500 semitones are a factor of 2^(500 / 12), about 3.5 * 10^12, which no 32-bit position can
    // hold. One step then spans the three-frame loop many times over, and infinity and NaN must
    // not reach the position or the output either.
    for (const float semitones : {500.0f, HUGE_VALF, -HUGE_VALF, NAN}) {
        player.start(sample.get(), semitones, 1.0f);
        for (int i = 0; i < 1000; ++i) player.advance();
        EXPECT_GE(player.position, -1);
        EXPECT_LT(player.position, 900);
        EXPECT_TRUE(std::isfinite(player.left()));
    }
}

TEST(RealtimeBufferCache, KeepsBuffersInReserve) {
    RealtimeBufferCache cache;
    cache.configure(2205, 8);
    RealtimeBufferCache::Buffer* taken[9];
    {
        RealtimeGuard guard;
        // The ninth request finds the reserve of 8 empty. It must return nullptr without a
        // violation instead of allocating.
        for (auto& buffer : taken) buffer = cache.acquire();
        EXPECT_EQ(guard.violations(), 0);
    }
    EXPECT_EQ(taken[7]->size, 2205);
    EXPECT_EQ(taken[8], nullptr);
    // Of the nine requests the first found 8 free and the others 7 down to 0, so refill adds 8.
    cache.refill();
    int more = 0;
    while (cache.acquire()) ++more;
    EXPECT_EQ(more, 8);  // one for each request that found fewer than 8 free
    cache.release(taken[3]);
    EXPECT_EQ(cache.acquire(), taken[3]);
    for (int i = 0; i < 100000; ++i) cache.acquire();  // offline, without idle
    // Despite 100000 failed requests refill adds no more than the configured reserve.
    cache.refill();
    for (more = 0; cache.acquire();) ++more;
    EXPECT_EQ(more, 8);
    cache.configure(100, 2);
    EXPECT_EQ(cache.acquire()->size, 100);
}

TEST(SamplePlayer, StoppingHoldsTheLastFrameForAFade) {
    const auto sample = makeRamp(100, 1);
    SamplePlayer player;
    ASSERT_TRUE(player.start(sample.get(), 0.0f, 1.0f / 44100.0f));
    for (int i = 0; i < 20; ++i) player.advance();
    const float last = player.left();
    // Unlike running off the end, which gives silence, stopping keeps the last value, here 0.19,
    // while the rate drops to 0.
    player.stop();
    for (int i = 0; i < 20; ++i) player.advance();
    EXPECT_EQ(player.left(), last);
    EXPECT_EQ(player.rate, 0.0f);
}
