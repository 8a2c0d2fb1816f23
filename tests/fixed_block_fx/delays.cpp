/*
 * Measures the delay effects, and the ring they can be built on, with signals that tell where a
 * sample came from: a ramp whose value is its frame number, a click whose first echo marks the
 * delay, and a constant whose level shows the gains. Most tests build an Instance by name with
 * DryWet at 100, so that the dry sound does not hide the echo. Times are counted in frames at
 * 44100 Hz, so 100 ms are 4410. A length set after construction may still be moving, so tests that
 * need it settled call reset before they play.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "fixed_block_fx/common/DelayLine.h"
#include "tests/fixed_block_fx/Instance.h"

using namespace Zel::FixedBlock;

TEST(DelayLine, ReadsItsDelaysAcrossTheWrapAndHidesWhatItHasNotWritten) {
    DelayLine<float, 256> line;
    // The second pass starts after a reset with old samples in the ring, and must see zeros again
    // where it has not written yet.
    for (int pass = 0; pass < 2; ++pass, line.reset()) {
        // 1024 frames go four times round a ring of 256, so every read crosses the wrap at some
        // point.
        for (int start = 0; start < 1024; start += blockFrames) {
            // The expected value is the frame number that the read should land on, or 0 before the
            // start. At start 128 and n 0 the three reads give 64, 28.5 and 0.
            const auto rampAt = [&](float frame) { return std::max(0.0f, float(start) + frame); };
            // Both are read before the current block is written, so no delay can be shorter than
            // one block: asking for 0 yields 64 frames. A longer block read lands one frame nearer
            // than asked, 99.5 for 100.5, while readAtAge is exact.
            const MonoBlock shortest = line.readDelayBlock(0.0f), between = line.readDelayBlock(100.5f);
            MonoBlock ramp;
            for (int n = 0; n < blockFrames; ++n) {
                ramp[n] = rampAt(float(n));
                ASSERT_EQ(shortest[n], rampAt(float(n) - 64.0f));
                ASSERT_EQ(between[n], rampAt(float(n) - 99.5f));
                ASSERT_EQ(line.readAtAge(191.25f, n), rampAt(float(n) - 191.25f));
            }
            line.writeDelayBlock(ramp);
        }
    }
}

TEST(Delays, InitAndResetLeaveTheRingsUntouched) {
    for (const EffectDescriptor* effect : allEffects()) {
        if (!std::string_view(effect->name).starts_with("Delay")) continue;
        const Instance instance(effect->name);
        // Instance fills the memory with 0xFF first, so the other bytes are those that were
        // written. Clearing a ring would touch far more than 2000, which is why the line itself
        // has to hide what it has not written.
        EXPECT_LT(instance.memory.size() - std::ranges::count(instance.memory, std::byte{0xFF}), 2000u)
            << effect->name;
    }
}

TEST(Delays, TheFirstEchoComesOnTime) {
    // Some delays sound one frame before their nominal length, 4409 for 100 ms, and the analog and
    // filtered ones exactly on it. The click signal is longer than the longest delay here, 22050
    // frames.
    const std::pair<const char*, size_t> cases[] = {
        {"Delay Mono", 4409},      {"Delay Stereo", 4409}, {"Delay Multi-Tap", 4409},
        {"Delay Analog", 4410},    {"Delay HP", 4410},     {"Delay LP", 22050},
        {"Delay Mono Sync", 8999}, {"Delay Sync", 8999},   {"Delay Analog Sync", 9000}};
    for (const auto& [name, frame] : cases)
        EXPECT_EQ(onsetOf(Instance(name, {{"DryWet", 100}}).render(impulse(23000)).left), frame) << name;
}

TEST(FeedbackDelay, PingPongAlternatesSidesWithATimeForEach) {
    Instance delay("Delay Ping Pong", {{"DryWet", 100}, {"Time L", 100}, {"Time R", 200}});
    const Stereo echoes = delay.render(leftOnly(impulse(20000)));
    // Each crossing takes its own time less one frame: 4409 to the left, 8819 more to the right,
    // then 4409 back to the left. The last search starts at 4500 to get past the first echo.
    EXPECT_EQ(peakIndexOf(echoes.left), 4409u);
    EXPECT_EQ(peakIndexOf(echoes.right), 4409u + 8819);
    EXPECT_EQ(peakIndexOf(echoes.left, 4500), 4409u + 8819 + 4409);
}

TEST(FeedbackDelay, MonoEchoesTheMeanAndDampsOnlyTheRepeats) {
    Instance delay("Delay Mono", {{"DryWet", 100}, {"Feedbk", 100}, {"Damping", 0}});
    const Stereo echoes = delay.render(leftOnly(impulse(9000)));
    // A click of 1 on one side has a mean of 0.5, and the first echo has that level undamped. The
    // second has passed the feedback of 0.99 and the low-pass, whose first output is 1 - exp(-2 *
    // pi * 300 / 44100) = 0.0418.
    EXPECT_NEAR(echoes.right[4409], 0.5f, 1e-3f);
    EXPECT_NEAR(echoes.right[8818], 0.5f * 0.99f * 0.0418f, 1e-4f);  // a one-pole low-pass at 300 Hz
}

TEST(FeedbackDelay, ANewTimeFadesInAfterOneBlock) {
    Stereo ramp(9600);
    // The echo of this ramp states directly which frame was read.
    for (size_t n = 0; n < ramp.size(); ++n) ramp.left[n] = float(n);
    for (float pole : {0.0f, 0.9f}) {
        const ScopedSmoothing smoothing(pole);
        Instance delay("Delay Sync", {{"DryWet", 100}, {"Feedbk", 0}});
        delay.render(ramp);
        const Stereo echo = delay.set("Time", 6).render(Stereo(128));
        // The first block still uses the old length and reads frame 601. In the second the pole
        // weighs old against new: frame 3665 with a pole of 0, and 965 with 0.9.
        EXPECT_NEAR(echo.left[0], 9600 - 8999, 0.01);
        EXPECT_NEAR(echo.left[64], 9664 - (pole * 8999 + (1 - pole) * 5999), 0.01);
    }
}

TEST(MultiTapDelay, PansItsTapsAndClipsWhatEntersTheLine) {
    Instance delay("Delay Multi-Tap", {{"DryWet", 100},
                                       {"Feedbk", 0},
                                       {"Time 2", 200},
                                       {"Pan 1", 0},
                                       {"Pan 2", 100},
                                       {"Gain 1", 100},
                                       {"Gain 2", 50},
                                       {"Gain 3", 0}});
    // At frame 5000 only the first tap, at 4410, has arrived, and it is panned hard left. At 9000
    // the second, at 8820, sounds on the right with half the gain: 0.9502 / 2 = 0.4751.
    const Stereo echo = delay.render(Stereo(10000, 1.0f));
    EXPECT_NEAR(echo.left[5000], 0.9502f, 1e-4f);
    EXPECT_EQ(echo.right[5000], 0.0f);
    EXPECT_NEAR(echo.right[9000], 0.4751f, 1e-4f);
}

TEST(AnalogDelay, TheSlowestRampArrivesAtItsNewLength) {
    Instance delay("Delay Analog Sync", {{"DryWet", 100}, {"Feedbk", 0}, {"Ramp", 0}});
    delay.setDivisionLengths(44100.0f);
    // Starts the delay settled at 44100 frames. Without this the ramp would begin at the default
    // length.
    delay.reset();
    delay.setDivisionLengths(22050.0f);
    for (int second = 0; second < 55; ++second) delay.render(Stereo(44100));
    EXPECT_NEAR(onsetOf(delay.render(impulse(23000)).left), 22050, 1);
}

TEST(AnalogDelay, SwitchesItsTimeFromRamp97On) {
    for (int32_t ramp : {96, 97}) {
        Instance delay("Delay Analog Sync", {{"DryWet", 100}, {"Ramp", ramp}});
        delay.setDivisionLengths(1000.0f);
        // Below 97 the length is still gliding when the click is played, so the echo cannot be at
        // 999. From 97 on it is there at once.
        EXPECT_EQ(onsetOf(delay.render(impulse(9000)).left) == 999, ramp == 97);
    }
}

TEST(Delays, FeedbackAboveOneOscillatesAtTheLevelOfTheClipper) {
    for (const char* name : {"Delay Analog", "Delay Tape Sync", "Delay LP"}) {
        Instance delay(name, {{"DryWet", 100}, {"Feedbk", 100}, {"Time", 6}});
        if (name == std::string_view("Delay LP")) delay.set("Res", 0);
        delay.render(noiseSignal(6000));
        // Nine seconds of silence follow the noise, so whatever is left feeds on itself. It must
        // neither die away nor pass the clipper, which levels off near 0.95.
        const float peak = peakOf(lastOf(delay.render(Stereo(400000)).left, 10000));
        EXPECT_GT(peak, 0.5f) << name;
        EXPECT_LT(peak, 0.96f) << name;
    }
}

TEST(TapeDelay, HeadsFollowTheSpreadAndNeverGetShorterThanABlock) {
    const struct {
        const char* head;
        int32_t ramp;
        size_t frame;
    } cases[] = {
        {"Head2", 100, 999}, {"Head3", 100, 249}, {"Head4", 100, 64}, {"Head2", 0, 999}, {"Head4", 0, 65}};
    // With no spread, each further head is at a quarter of the one before: 4000 / 4 = 1000, then
    // 250, then 62.5, which is raised to a block of 64. Head1 is silenced so that the head under
    // test is heard first.
    for (const auto& c : cases) {
        Instance delay(
            "Delay Tape Sync",
            {{"DryWet", 100}, {"WowFlut", 0}, {"Spread", 0}, {"Head1", 0}, {c.head, 100}, {"Ramp", c.ramp}});
        delay.setDivisionLengths(4000.0f);
        delay.reset();
        EXPECT_NEAR(onsetOf(delay.render(impulse(1100)).left), c.frame, 1) << c.head;
    }
}

TEST(FilteredDelay, ResonanceTakesFeedbackFromTheHighpass) {
    Instance delay("Delay HP", {{"DryWet", 100}, {"Feedbk", 45}, {"Res", 100}});
    // The second echo would fall near frame 8820, within the last 500 frames.
    EXPECT_LT(peakOf(lastOf(delay.render(impulse(9000)).left, 500)), 1e-6f);
}
