/*
 * Checks the delay lines, the reverb tank and complete reverbs, from single blocks up to 16
 * seconds of tail. Some tests ask for exact equality between two Instances; this works because
 * both start afresh and get the same input, so that only the setting under test can make them
 * differ.
 */
#include <gtest/gtest.h>

#include <memory>

#include "fixed_block_fx/reverbs/Rooms.h"
#include "tests/fixed_block_fx/Instance.h"

using namespace Zel::FixedBlock;

TEST(LineBank, DelaysByAnyLengthAcrossTheWrap) {
    // With a block of 64, a delay of 192 takes up all 256 frames, and 1024 frames go round the
    // line four times. At a delay of 100, frame 300 has to give 200, and the frames before 100
    // give the 0 left by clear().
    for (int32_t delay : {0, 1, 63, 100, 192}) {
        LineBank<1, 256> bank;
        bank.clear();
        for (int start = 0; start < 1024; start += blockFrames) {
            MonoBlock ramp;
            for (int n = 0; n < blockFrames; ++n) ramp[n] = float(start + n);
            const MonoBlock late = bank.delay({ramp}, delay)[0];
            for (int n = 0; n < blockFrames; ++n) ASSERT_EQ(late[n], float(std::max(0, start + n - delay)));
        }
    }
}

TEST(Tank, PassesPartOfAnImpulseAtOnce) {
    const auto tank = std::make_unique<Tank>();
    tank->reset();
    const Frame first = tank->process({MonoBlock{1.0f}}, largeRoom.tank, {0.6f, 0.5f, 1.0f}, {0.5f, 0.9f})[0];
    // These are 0.6 - 0.225 = 0.375 on the left and -1.22 * 0.25 = -0.305 on the right, in the
    // same frame as the input.
    EXPECT_NEAR(first[0], 0.6f - 0.9f * 0.25f, 1e-6f);
    EXPECT_NEAR(first[1], -(0.9f + 0.32f) * 0.25f, 1e-6f);
}

TEST(Reverbs, BeginAfterTheirPreDelay) {
    const struct {
        const char* name;
        int32_t preDelay;
        size_t frame;
    } cases[] = {{"Reverb Large", 50, 2079},   {"Reverb Large", 0, 104},   {"Reverb Large", 100, 4095},
                 {"Reverb Medium", 50, 543},   {"Reverb Small", 50, 1055}, {"Reverb Large 2", 50, 4158},
                 {"Reverb Large 2", 100, 8190}};
    // At a DryWet of 100 the impulse itself isn't heard, so the onset is that of the reverb. 8256
    // frames leave room for the latest one, at 8190.
    for (const auto& c : cases)
        EXPECT_EQ(
            onsetOf(Instance(c.name, {{"DryWet", 100}, {"PreDel", c.preDelay}}).render(impulse(8256)).left),
            c.frame)
            << c.name;
}

TEST(Reverbs, DieAwayAtTheLongestDecay) {
    for (const EffectDescriptor* effect : allEffects()) {
        if (!std::string_view(effect->name).starts_with("Reverb")) continue;
        Instance reverb(effect->name, {{"Decay", 100}, {"Diffus", 100}, {"Hi Cut", 0}, {"Lo Cut", 0}});
        reverb.render(noiseSignal(8192));
        const float early = rmsOf(reverb.render(Stereo(44100)).left);
        // Without this floor a silent reverb would pass the next check, which asks for a drop of
        // 60 dB.
        EXPECT_GT(early, 0.005f) << effect->name;
        EXPECT_LT(rmsOf(lastOf(reverb.render(Stereo(15 * 44100)).left, 44100)), 1e-3f * early)
            << effect->name;
    }
}

TEST(GatedReverbs, EqualTheUngatedOneWhileOpenAndMuteQuietSounds) {
    const Stereo noise = noiseSignal(65536, 0.1f),
                 ungated = Instance("Reverb Large 2", {{"DryWet", 100}}).render(noise);
    for (auto [name, gate] : {std::pair{"Reverb In Gate", "InGate"}, {"Reverb Out Gate", "OutGate"}}) {
        EXPECT_TRUE(Instance(name, {{"DryWet", 100}, {gate, 0}}).render(noise) == ungated) << name;
        EXPECT_TRUE(Instance(name, {{"DryWet", 100}, {gate, 66}}).render(noise) == ungated) << name;
        Instance closed(name, {{"DryWet", 100}, {gate, 100}});
        // The gate settles on silence before the noise arrives.
        closed.render(Stereo(65536));
        EXPECT_LT(rmsOf(closed.render(noise).left), 1e-3f * rmsOf(ungated.left)) << name;
    }
}

TEST(GatedReverbs, TheCutsOfTheOutGateActOneBlockLate) {
    Instance changed("Reverb Out Gate"), unchanged("Reverb Out Gate");
    // Both need the same tail, so that the Hi Cut set afterwards is their only difference.
    for (Instance* reverb : {&changed, &unchanged}) reverb->render(noiseSignal(8192));
    changed.set("Hi Cut", 100);
    EXPECT_TRUE(changed.render(Stereo(64)) == unchanged.render(Stereo(64)));
    EXPECT_FALSE(changed.render(Stereo(64)) == unchanged.render(Stereo(64)));
}

TEST(ReverbSpacy, WithoutPreDelayItsCopyAddsToTheInputAtOnce) {
    const Stereo click = impulse(20000, 0.01f);
    const Stereo once = Instance("Reverb Spacy", {{"DryWet", 100}, {"Early", 0}}).render(click);
    const Stereo twice =
        Instance("Reverb Spacy", {{"DryWet", 100}, {"Early", 100}, {"PreDel", 0}}).render(click);
    // The sound starts in frame 0, so a copy that came late could not give the doubling below.
    EXPECT_NE(once.left[0], 0.0f);
    for (size_t n = 0; n < once.size(); ++n) ASSERT_NEAR(twice.left[n], 2.0f * once.left[n], 1e-9f) << n;
}
