#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "engine/effects/delay/TapeDelay.h"
#include "engine/parameters/kxParameterType.h"
#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

namespace {

size_t loudestSample(std::span<const float> samples) {
    return size_t(std::ranges::max_element(samples, {}, [](float x) { return std::fabs(x); }) -
                  samples.begin());
}

std::span<const float> from(const std::vector<float>& samples, size_t start, size_t count = size_t(-1)) {
    return std::span(samples).subspan(start, std::min(count, samples.size() - start));
}

// How fast the sound bends at its sharpest corner.
float sharpestCorner(std::span<const float> samples) {
    float sharpest = 0.0f;
    for (size_t i = 2; i < samples.size(); ++i)
        sharpest = std::max(sharpest, std::fabs(samples[i] - 2.0f * samples[i - 1] + samples[i - 2]));
    return sharpest;
}

constexpr float beat = 9 / 19.0f;  // "1" among the note values

}  // namespace

TEST(Delays, EchoOnTheBeatToTheSample) {
    for (const double tempo : {60.0, 97.0, 120.0, 133.3, 220.0}) {
        EffectOnBench delay("Delay", {{"Time", beat}, {"Feedback", 0.8f}, {"HighCut", 1.0f}, {"Mix", 1.0f}});
        delay.context.setTempo(tempo);
        delay->prepare(nullptr);
        const auto samples = size_t(std::lround(60.0 / tempo * 44100.0));
        const Stereo echoes = delay.render(impulse(samples * 3));
        EXPECT_EQ(loudestSample(from(echoes.left, 0, samples * 3 / 2)), samples) << tempo;
        EXPECT_EQ(loudestSample(from(echoes.right, samples * 3 / 2)), samples * 2 - samples * 3 / 2) << tempo;
        EXPECT_NEAR(std::fabs(echoes.left[samples]), 1.0f, 0.05f);
    }
}

TEST(Delays, StayOnTheBeatWithAllTheirStages) {
    constexpr struct {
        const char* type;
        const char* off[2];  // parameters that blur an echo
    } cases[] = {{"DynamicDelay", {"Ducking"}},        {"TorvelDelay", {}},
                 {"FinalDelay", {"LowCut"}},           {"DJDelay", {}},
                 {"DiffuserDelay", {"Density"}},       {"DiffusorDelayMKII", {"Density"}},
                 {"ProDelay", {"Density", "ModDepth"}}};
    for (const auto& [type, off] : cases) {
        EffectOnBench delay(type, {{"Time", beat}, {"HighCut", 1.0f}, {"Mix", 1.0f}});
        for (const char* key : off)
            if (key) delay.set(key, 0.0f);
        delay->prepare(nullptr);
        const Stereo echoes = delay.render(impulse(60000));
        EXPECT_EQ(loudestSample(from(echoes.left, 0, 30000)), 22050u) << type;
        EXPECT_EQ(loudestSample(from(echoes.left, 30000)), 44100u - 30000u) << type;
    }
}

TEST(Delays, HalvesNoteValuesThatAreTooLong) {
    EffectOnBench delay("Delay", {{"Time", 1.0f}, {"Mix", 1.0f}});  // 8 beats: 8 seconds at this tempo
    delay.context.setTempo(60.0);
    delay->prepare(nullptr);
    EXPECT_EQ(loudestSample(delay.render(impulse(44100 * 5)).left), 44100u * 4u);

    constexpr struct {
        double tempo;
        float step;
        const char* text;
    } cases[] = {{120, 19, "8/4 "},      {60, 19, "8/4 = 4/4"}, {60, 16, "4/4 "}, {50, 15, "7/8 = 7/16"},
                 {30, 13, "5/8 = 5/16"}, {20, 19, "8/4 = 1"},   {20, 10, "2T "}};
    for (const auto& [tempo, step, text] : cases) {
        delay.context.setTempo(tempo);
        delay.notify(Transport::tempoChanged, tempo);
        delay.set("Time", noteValue(int32_t(step)));
        EXPECT_EQ(delay.text("Time"), text) << tempo;
    }
}

TEST(Delays, PingPongChangesSides) {
    EffectOnBench delay("Delay", {{"Time", beat}, {"PingPong", 1.0f}, {"Feedback", 1.0f}, {"Mix", 1.0f}});
    const Stereo echoes = delay.render(impulse(60000));
    EXPECT_EQ(loudestSample(echoes.left), 22050u);
    EXPECT_EQ(loudestSample(echoes.right), 44100u);
}

TEST(Delays, ChangeTheirTimeWithoutAClick) {
    for (const char* type : {"Delay", "MultiTapDelay"}) {
        EffectOnBench delay(type, {{"Sync", 0.0f}, {"Time", 0.3f}, {"Feedback", 0.0f}, {"Mix", 1.0f}});
        const Stereo steady = delay.render(sineWave(100.0, 88200));
        delay.set("Time", 0.2f);
        const Stereo turned = delay.render(sineWave(100.0, 44100));
        EXPECT_LT(sharpestCorner(turned.left), 3.0f * sharpestCorner(from(steady.left, 44100)) + 1e-4f)
            << type;
    }
}

// As a machine does whose motor changes its speed: up when the echoes come sooner, down when they come later.
TEST(TapeDelay, BendsThePitchWhenItsTimeChanges) {
    const auto cycles = [](const Stereo& sound) {
        int count = 0;
        for (size_t i = 1; i < sound.size(); ++i) count += sound.left[i - 1] < 0.0f && sound.left[i] >= 0.0f;
        return count;
    };
    for (const float time : {0.2f, 0.4f}) {  // 160 and 640 ms
        EffectOnBench delay("TapeDelay", {{"Sync", 0.0f}, {"Time", 0.3f}, {"Wobble", 0.0f}, {"Mix", 1.0f}});
        delay.render(sineWave(400.0, 88200));
        delay.set("Time", time);
        const int bent = cycles(delay.render(sineWave(400.0, 4410)));  // 40 without a change
        EXPECT_TRUE(time < 0.3f ? bent > 60 : bent < 30) << bent;
        delay.render(sineWave(400.0, 88200));
        EXPECT_NEAR(cycles(delay.render(sineWave(400.0, 44100))), 400, 1);

        while (!delay.tailIsOver()) continue;
        delay.set("Time", 0.5f);  // 1 s: in a pause there is nothing to bend
        EXPECT_NEAR(double(loudestSample(delay.render(impulse(88200)).left)), 44100.0, 100.0);
    }
}

TEST(Delays, StayBoundedWhenTheirEchoesGrow) {
    for (const char* type : {"TapeDelay", "MultiTapDelay"}) {
        EffectOnBench delay(type, {{"Time", 0.0f}, {"Feedback", 1.0f}, {"Mix", 1.0f}});
        delay.render(noiseSignal(4410));
        const Stereo grown = delay.renderSilence(44100 * 60);
        const auto end = from(grown.left, 44100 * 59);
        EXPECT_LT(peakOf(end), 3.0f) << type;
        EXPECT_GT(peakOf(end), 0.05f) << type << " should howl";
        EXPECT_FALSE(delay.tailIsOver());

        // A patch that is switched off must fall silent all the same.
        EXPECT_TRUE(delay->setProperty(Property::patchDisabled, nullptr, 0));
        EXPECT_LT(peakOf(from(delay.renderSilence(44100 * 12).left, 44100 * 11)), 0.002f) << type;
    }
}

TEST(Delays, DecayWithoutStrongFeedback) {
    H3ProcessContext context;
    context.setSampleRate(44100.0f);
    kxDSP_Parent owner;
    TapeDelay delay(&owner, &context, false);
    for (const char* key : {"Feedback", "Mix"}) delay.setParameter(delay.findParameter(key, 0), 1.0f);
    delay.setParameter(delay.findParameter("Time", 0), 0.0f);
    delay.prepare(&context);
    Stereo sound = noiseSignal(44100 * 60);
    std::fill(sound.left.begin() + 4410, sound.left.end(), 0.0f);
    std::fill(sound.right.begin() + 4410, sound.right.end(), 0.0f);
    ChannelBuffers buffers(sound, 0, sound.size());
    int32_t flags = 0;
    delay.process(buffers, buffers, int32_t(sound.size()), &flags, 0);
    EXPECT_LT(peakOf(from(sound.left, 44100 * 59)), 0.02f);
}

TEST(Delays, DuckUnderThePlayer) {
    EffectOnBench delay("DynamicDelay", {{"Time", 0.0f}, {"Ducking", 1.0f}, {"Mix", 1.0f}});
    EXPECT_LT(rmsOf(from(delay.render(noiseSignal(44100)).left, 22050)), 0.02f);
    delay.set("Ducking", 0.0f);
    EXPECT_GT(rmsOf(from(delay.render(noiseSignal(44100)).left, 22050)), 0.1f);
}

TEST(Delays, EchoFromAnyDirection) {
    EffectOnBench delay("MultiTapSurround", {{"Time", beat}, {"Feedback", 0.0f}, {"Mix", 1.0f}});
    for (const char* key : {"Tap2Level", "Tap3Level", "Tap4Level"}) delay.set(key, 0.0f);
    constexpr struct {
        float degrees;
        size_t speaker;
    } cases[] = {{-144, Channel::leftSurround},
                 {-72, Channel::left},
                 {0, Channel::centre},
                 {72, Channel::right},
                 {144, Channel::rightSurround}};
    for (const auto& [degrees, speaker] : cases) {
        delay.set("Tap1Direction", (degrees + 180.0f) / 360.0f);
        delay->prepare(nullptr);
        const auto response = delay.render(surroundImpulse(22050));
        for (size_t channel = 0; channel < Channel::lfe; ++channel)
            EXPECT_EQ(peakOf(response[channel]) > 0.01f, channel == speaker) << degrees << ", " << channel;
        EXPECT_EQ(response[Channel::lfe][0], 1.0f) << "passes";
    }
}

TEST(Delays, RestBetweenNoEchoesAndForgetOldOnes) {
    EffectOnBench delay("Delay", {{"Sync", 0.0f}, {"Time", 0.1f}, {"Feedback", 0.0f}, {"Mix", 1.0f}});
    delay.render(noiseSignal(4410));
    int blocks = 0;
    while (!delay.tailIsOver()) ++blocks;
    EXPECT_NEAR(blocks * 512 / 44100.0, 0.4, 0.15);
    delay.set("Time", 0.5f);  // reaches back to the noise
    EXPECT_LT(peakOf(delay.render(Stereo(44100)).left), 1e-5f);
}

TEST(Delays, RecoverFromANaN) {
    EffectOnBench delay("Delay", {{"Feedback", 1.0f}});
    delay.render(Stereo(1, NAN));
    EXPECT_TRUE(allFinite(delay.render(noiseSignal(88200)).left));
}

TEST(Delays, ShowAndReadTimes) {
    EffectOnBench delay("Delay");
    EXPECT_EQ(delay.text("Time"), "8D ");
    delay.set("Sync", 0.0f);
    const auto* type = delay->getParameterInfo(delay->findParameter("Time", 0))->type;
    constexpr struct {
        const char *typed, *shown;
    } cases[] = {{"250 ms", "250.0 ms"}, {"250", "250.0 ms"}, {"1.5", "1.50 s"},
                 {"2 s", "2.00 s"},      {"9 s", "4.00 s"},   {"", "250.0 ms"}};
    for (const auto& [typed, shown] : cases)
        EXPECT_EQ(type->formatText(type->parseText(typed, type->parseText("250 ms", 0.0f))).string(), shown);
}

TEST(FinalDelay, DoesntThumpWhenItsCutsJump) {
    constexpr struct {
        const char* cut;
        float from;
        double hz;
    } cases[] = {{"LowCut", 0.0f, 60.0}, {"LowCut", 1.0f, 150.0}, {"HighCut", 1.0f, 5000.0}};
    for (const auto& [cut, from, hz] : cases) {
        auto delay = makeEffect("FinalDelay", {{"Feedback", 0.0f}, {"Mix", 1.0f}, {cut, from}});
        const float before = peakOf(delay.render(sineWave(hz, 88200)).left);
        delay.set(cut, 1.0f - from);
        const float moving = peakOf(delay.render(sineWave(hz, 44100)).left);
        const float after = peakOf(delay.render(sineWave(hz, 44100)).left);
        EXPECT_LT(moving, 1.2f * std::max(before, after)) << cut << " from " << from;
    }
}

TEST(FilterTapDelay, EachTapHasItsOwnColour) {
    const auto gainsInDb = [](float colour) {
        EffectOnBench delay("FilterTapDelay", {{"Sync", 0.0f},
                                               {"Time", 0.1f},
                                               {"Feedback", 0.0f},
                                               {"Mix", 1.0f},
                                               {"Tap1Colour", colour},
                                               {"Tap2Level", 0.0f},
                                               {"Tap3Level", 0.0f},
                                               {"Tap4Level", 0.0f}});
        return std::pair(gainInDb(delay, 360.0), gainInDb(delay, 3400.0));
    };
    const auto dark = gainsInDb(0.3f), bright = gainsInDb(0.75f);
    EXPECT_GT(dark.first, dark.second + 10.0);
    EXPECT_GT(bright.second, bright.first + 10.0);
}
