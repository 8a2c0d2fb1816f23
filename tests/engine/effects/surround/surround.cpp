#include <gtest/gtest.h>

#include <algorithm>

#include "tests/support/EffectHarness.h"
#include "tests/support/SurroundHost.h"

using namespace Zel::H3M;

namespace {

using ChannelGains = std::array<float, 6>;

Surround constantOn(int32_t channel, size_t frames) {
    Surround sound;
    sound.fill(std::vector<float>(frames));
    std::ranges::fill(sound[size_t(channel)], 1.0f);
    return sound;
}

// How loud a channel comes out on each, at the end of so many frames.
ChannelGains gainsOf(EffectOnBench& effect, int32_t channel, size_t frames = 64) {
    const Surround output = effect.render(constantOn(channel, frames));
    ChannelGains gains;
    std::ranges::transform(output, gains.begin(), [](const auto& samples) { return samples.back(); });
    return gains;
}

void expectGains(const ChannelGains& gains, const ChannelGains& expected, const std::string& when,
                 float tolerance = 0.001f) {
    for (size_t channel = 0; channel < gains.size(); ++channel)
        EXPECT_NEAR(gains[channel], expected[channel], tolerance) << when << ", channel " << channel;
}

}  // namespace

// Gains in the order left, right, left surround, right surround, centre, LFE.
TEST(SurroundPan, SpreadsAndTurnsThePicture) {
    constexpr float third = 1.0f / 3.0f;
    const struct {
        const char* key;
        float value;
        int32_t source;
        ChannelGains expected;
    } cases[] = {
        {"LRCmix", 0.0f, Channel::left, {0, 0, 0, 0, 0.5f}},
        {"FrontDivergence", 0.0f, Channel::right, {third, third, 0, 0, third}},
        {"RearDivergence", 0.0f, Channel::leftSurround, {0, 0, 0.5f, 0.5f}},
        {"FrontRearDivergence", 0.0f, Channel::right, {0, 0.5f, 0, 0.5f}},
        {"Center", 0.0f, Channel::centre, {0.709f, 0.709f}},
        {"MasterDivergence", 0.0f, Channel::centre, {0.2f, 0.2f, 0.2f, 0.2f, 0.2f}},
        {"RearOrder", 1.0f, Channel::leftSurround, {0, 0, 0, 1}},
        {"LFELevel", 0.5f, Channel::left, {1, 0, 0, 0, 0, 0.5f}},
        {"LFELevel", 0.5f, Channel::lfe, {0, 0, 0, 0, 0, 1}},
        {"Rotate", 0.6f, Channel::left, {0, 0, 0, 0, 1}},
        {"Rotate", 0.6f, Channel::right, {0, 0, 0, 1}},
        {"Rotate", 0.4f, Channel::left, {0, 0, 1}},
        {"Rotate", 1.0f, Channel::left, {1}},
    };
    for (const auto& [key, value, source, expected] : cases) {
        auto pan = makeEffect("SurroundPan", {{key, value}});
        expectGains(gainsOf(pan, source), expected, key);
    }
    auto untouched = makeEffect("SurroundPan");
    EXPECT_EQ(untouched.render(surroundNoise(1000)), surroundNoise(1000));
}

TEST(SurroundPan, TurnsSteadilyAndWithTheSong) {
    auto clockwise = makeEffect("SurroundPan", {{"Auto", 1.0f}, {"Rate", 0.5f}});  // once a second
    expectGains(gainsOf(clockwise, Channel::left, 8820), {0, 0, 0, 0, 1}, "after a fifth of a turn", 0.02f);
    auto otherWay = makeEffect("SurroundPan", {{"Auto", 0.5f}, {"Rate", 0.5f}});
    expectGains(gainsOf(otherWay, Channel::left, 8820), {0, 0, 1}, "after a fifth the other way", 0.02f);

    auto synced = makeEffect("SurroundPan", {{"Auto", 1.0f}, {"Sync", 1.0f}, {"Rate", 0.0f}});
    EXPECT_EQ(synced.text("Rate"), "8/4 ");
    for (const double position : {-4.0, 4.0, 4004.0}) {
        synced.context.position = position;
        expectGains(gainsOf(synced, Channel::left, 192), {1}, "at the turning point", 0.02f);
    }
    synced.context.position = 5.6;
    expectGains(gainsOf(synced, Channel::left, 192), {0, 0, 0, 0, 1}, "a fifth of a turn later", 0.02f);
}

TEST(StereoSurroundPan, GivesEachSideAnImageInFrontAndOneBehind) {
    const struct {
        EffectOnBench::Settings settings;
        int32_t source;
        ChannelGains expected;
    } cases[] = {
        // Halfway between the side speaker and the centre, and between the
        // rear speaker and the middle behind.
        {{}, Channel::left, {0.2612f, 0, 0.3411f, 0.1410f, 0.2612f}},
        {{}, Channel::right, {0, 0.2612f, 0.1410f, 0.3411f, 0.2612f}},
        {{{"InputWidth", 1.0f}, {"FrontRear", 1.0f}}, Channel::left, {1}},
        {{{"InputWidth", 1.0f}, {"FrontRear", 0.0f}}, Channel::right, {0, 0, 0, 1}},
        {{{"InputWidth", 0.0f}, {"FrontRear", 1.0f}}, Channel::left, {0, 0, 0, 0, 0.5f}},
        {{{"InputWidth", 0.0f}, {"FrontRear", 1.0f}, {"Center", 0.0f}}, Channel::left, {0.3545f, 0.3545f}},
        {{{"InputWidth", 1.0f}, {"FrontRear", 1.0f}, {"LeftRight", 1.0f}}, Channel::left, {0, 0.5f}},
        {{{"Divergence", 0.0f}}, Channel::right, {0.5f, 0.5f, 0.5f, 0.5f, 0.5f}},
        {{}, Channel::rightSurround, {0, 0, 0, 1}},
        {{{"LFELevel", 0.5f}}, Channel::lfe, {0, 0, 0, 0, 0, 1}},
    };
    for (size_t i = 0; i < std::size(cases); ++i) {
        EffectOnBench pan("StereoSurroundPan", cases[i].settings);
        expectGains(gainsOf(pan, cases[i].source), cases[i].expected, "case " + std::to_string(i));
        EXPECT_EQ(pan.flags & ProcessFlag::layoutMask, ProcessFlag::sixChannels);
    }
}

TEST(SurroundDownmix, FoldsChannelsOrKeepsThem) {
    auto downmix = makeEffect("SurroundDownmix");
    expectGains(gainsOf(downmix, Channel::leftSurround), {1}, "rear");
    expectGains(gainsOf(downmix, Channel::centre), {0.501f, 0.501f}, "centre");
    expectGains(gainsOf(downmix, Channel::lfe), {0.0999f, 0.0999f}, "LFE");
    EXPECT_EQ(downmix.flags, 0);

    auto keeps =
        makeEffect("SurroundDownmix",
                   {{"DownmixLsRs", 0}, {"DownmixC", 0}, {"DownmixLFE", 0}, {"LevelC", 1}, {"LevelLFE", 1}});
    EXPECT_EQ(keeps.render(surroundNoise(1000)), surroundNoise(1000));
    EXPECT_EQ(keeps.flags, ProcessFlag::sixChannels);

    auto mono = makeEffect("SurroundDownmix", {{"WidthLR", 0.0f}, {"Output", 1.0f}});
    expectGains(gainsOf(mono, Channel::right), {5, 5}, "mono and 20 dB louder", 0.01f);
}

TEST(SurroundDownmix, SwitchesWithoutClicks) {
    auto downmix = makeEffect("SurroundDownmix");
    downmix.set("DownmixC", 0.0f);
    for (const std::vector<float>& channel : downmix.render(constantOn(Channel::centre, 22050)))
        EXPECT_LT(steepestStepOf(channel), 0.002f);
    expectGains(gainsOf(downmix, Channel::centre), {0, 0, 0, 0, 0.501f}, "once it has settled");
}

TEST(ChannelRouter, RewiresInPlaceAndWithoutClicks) {
    auto router =
        makeEffect("ChannelRouter", {{"OutL", 2.0f / 6.0f}, {"OutR", 1.0f / 6.0f}, {"OutLFE", 0.0f}});
    Surround expected = surroundNoise(1000);
    std::swap(expected[Channel::left], expected[Channel::right]);
    std::ranges::fill(expected[Channel::lfe], 0.0f);
    EXPECT_EQ(router.render(surroundNoise(1000)), expected);
    EXPECT_EQ(router.flags, ProcessFlag::fiveChannels);

    router.set("OutL", 1.0f / 6.0f);
    EXPECT_LT(steepestStepOf(router.render(constantOn(Channel::left, 4410))[Channel::left]), 0.01f);
    expectGains(gainsOf(router, Channel::left), {1, 1}, "after the change");
}

TEST(ChannelRouter, ReportsWhichChannelsCarrySignal) {
    auto router = makeEffect("ChannelRouter", {{"OutC", 3.0f / 6.0f}, {"OutLFE", 1.0f / 6.0f}});
    router.render(surroundNoise(64), 0);  // stereo has no left surround to play on the centre
    EXPECT_EQ(router.flags, ProcessFlag::lfe);
    router.render(surroundNoise(64), ProcessFlag::fourChannels);
    EXPECT_EQ(router.flags, ProcessFlag::rearPair | ProcessFlag::centre | ProcessFlag::lfe);
}

TEST(SurroundTester, PlaysOneSpeakerAfterTheOther) {
    auto tester = makeEffect("SurroundTester");
    for (int32_t second = 0; second < 10; ++second) {
        const Surround sound = tester.render(surroundNoise(44100, 0.0f));
        for (int32_t channel = 0; channel < 6; ++channel) {
            const auto middle = std::span(sound[size_t(channel)]).subspan(4410, 35280);
            const bool isDue = second % 9 == channel;
            EXPECT_NEAR(amplitudeAt(middle, 250.0 * (channel + 1)), isDue ? 0.126 : 0.0, 0.01)
                << "second " << second << ", channel " << channel;
        }
    }
}

// Muting crossfades between what a part makes of the sound and what came in. When the two have different
// channels, none may get lost or stay in the patch's buffers.
TEST(SurroundPatch, KeepsAllChannelsWhileADownmixIsMuted) {
    SurroundHost host(
        "<H3Part Type='AudioInput'/><H3Part Type='StereoSurroundPan'><FrontRear>0</FrontRear></H3Part>"
        "<H3Part Type='SurroundDownmix'/>",
        2);
    Surround input = surroundNoise(25600, 0.0f);
    input[Channel::left] = sineWave(441.0, 25600).left;
    const float steady = peakOf(std::span(host.render(input)[Channel::left]).last(5120));
    EXPECT_GT(steady, 0.05f);
    for (const float muted : {1.0f, 0.0f, 1.0f}) {
        host.patch->postPartParameter(2, PartSwitch::mute, muted);
        const Surround output = host.render(input);
        for (size_t start = 0; start < 25600; start += 256)
            EXPECT_NEAR(peakOf(std::span(output[Channel::left]).subspan(start, 256)), steady, 0.1f * steady)
                << "frame " << start;
        host.instance.idle();
    }
}
