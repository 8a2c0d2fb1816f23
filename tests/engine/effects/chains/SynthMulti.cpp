#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

namespace {

// One echo and nothing else.
const EffectOnBench::Settings onlyEchoes = {{"PitchOn", 0},     {"RevOn", 0},    {"DelOutMix", 1},
                                            {"CombinedMix", 1}, {"Feedback", 0}, {"CompOn", 0},
                                            {"EnvFdbkOn", 0},   {"EnvMixOn", 0}, {"WetEQOn", 0}};

size_t loudestFrame(const std::vector<float>& samples) {
    const auto louder = [](float a, float b) { return std::fabs(a) < std::fabs(b); };
    return size_t(std::max_element(samples.begin(), samples.end(), louder) - samples.begin());
}

}  // namespace

TEST(SynthMulti, ListsItsParametersAsPatchesKnowThem) {
    constexpr struct {
        const char* key;
        int32_t first, second;
    } places[] = {{"CompDepth", 54, 54},  {"CompMakeUp", -1, 55}, {"CompRouting", 55, 56},
                  {"EQHighGain", 67, 71}, {"OutLimit", 71, 77},   {"OTT10", -1, 87},
                  {"FdbkHP", 72, 88},     {"FdbkComp", 79, 95}};
    auto first = makeEffect("SynthMulti"), second = makeEffect("SynthMultiV2");
    for (const auto& place : places) {
        EXPECT_EQ(first->findParameter(place.key, 0), place.first) << place.key;
        EXPECT_EQ(second->findParameter(place.key, 0), place.second) << place.key;
    }
    EXPECT_EQ(first->getParameterCount(false), 72);
    EXPECT_EQ(second->getParameterCount(false), 88);
    EXPECT_EQ(first.get("RevOn"), 1.0f);
    EXPECT_EQ(second.get("RevOn"), 0.0f);
}

TEST(SynthMulti, ShowsWhatItsModesMean) {
    auto effect = makeEffect("SynthMulti", {{"Mod1Rate", 1}, {"Time", 1}, {"Time2", 1}, {"CompAttack", 1}});
    EXPECT_EQ(effect.text("Mod1Rate"), "20.00 Hz");
    EXPECT_EQ(effect.text("Time"), "4.00 s");
    EXPECT_EQ(effect.text("Time2"), "50 ms");
    EXPECT_EQ(effect.text("EQMidGain"), "0.0 dB");
    EXPECT_EQ(effect.text("CompAttack"), "20.00 ms");
    EXPECT_EQ(effect.text("OutLimit"), "Off ");
    for (const auto& [key, value] :
         {std::pair{"Mod1Mode", 1.0f}, {"Sync", 1.0f}, {"TapMode", 0.5f}, {"EQMode", 0.3f}})
        effect.set(key, value);
    EXPECT_EQ(effect.text("Mod1Rate"), "10.0 Hz");
    EXPECT_EQ(effect.text("Mod1Drift"), "- ");
    EXPECT_EQ(effect.text("Time"), "8/4 ");
    EXPECT_EQ(effect.text("Time2"), "8/4 ");
    EXPECT_EQ(effect.text("EQMidGain"), "- ");
}

TEST(SynthMulti, TheSecondVersionStartsNeutral) {
    auto effect = makeEffect("SynthMultiV2");
    for (const double hz : {50.0, 1000.0, 15000.0}) EXPECT_NEAR(gainInDb(effect, hz), 0.0, 0.1) << hz;
}

TEST(SynthMulti, TheWidthSpreadsTheEchoAroundItsTime) {
    auto effect = makeEffect("SynthMulti", onlyEchoes);
    effect.set("Time", 0.5f);   // 1000.75 ms
    effect.set("Time2", 1.0f);  // 1/40 of a beat each way
    effect->prepare(nullptr);
    effect.renderSilence(4096);
    const Stereo output = effect.render(impulse(2 * 44100, 0.5f));
    EXPECT_NEAR(double(loudestFrame(output.left)), 44133.0 - 551.0, 2.0);
    EXPECT_NEAR(double(loudestFrame(output.right)), 44133.0 + 551.0, 2.0);
}

TEST(SynthMulti, InCrossModeEchoesStartOnTheLeftAndChangeSides) {
    auto effect = makeEffect("SynthMulti", onlyEchoes);
    effect.set("TapMode", 1.0f);
    effect.set("Time", 0.25f);  // 251 ms
    effect->prepare(nullptr);
    effect.renderSilence(4096);
    Stereo input = impulse(44100, 0.5f);
    std::fill(input.left.begin(), input.left.end(), 0.0f);
    EXPECT_LT(peakOf(effect.render(input).left), 1e-4f);
    std::swap(input.left, input.right);
    const Stereo output = effect.render(input);
    EXPECT_NEAR(double(loudestFrame(output.left)), 11066.0, 3.0);
    EXPECT_NEAR(double(loudestFrame(output.right)), 2.0 * 11066.0, 6.0);
}

// A low sine bends softly, a click sharply.
TEST(SynthMulti, NoKnobClicks) {
    for (const char* type : {"SynthMulti", "SynthMultiV2"}) {
        auto effect =
            makeEffect(type, {{"DelOn", 1}, {"RevOn", 1}, {"CompOn", 1}, {"WetEQOn", 1}, {"EQOn", 1}});
        size_t phase = 0;
        float last[3] = {};
        const auto sharpestBend = [&] {
            Stereo sine(6 * 512);
            for (size_t i = 0; i < sine.size(); ++i, ++phase)
                sine.left[i] = sine.right[i] = 0.4f * float(std::sin(double(phase) * 0.01424758));  // 100 Hz
            float sharpest = 0.0f;
            for (const float x : effect.render(sine).left) {
                sharpest = std::max(sharpest, std::fabs(x - 3.0f * last[0] + 3.0f * last[1] - last[2]));
                last[2] = last[1];
                last[1] = last[0];
                last[0] = x;
            }
            return sharpest;
        };
        for (int run = 0; run < 16; ++run) sharpestBend();
        for (int32_t index = 0; index < effect->getParameterCount(false); ++index) {
            const float before = effect->getParameter(index);
            for (const float value : {0.0f, 1.0f, before}) {
                effect->setParameter(index, value);
                EXPECT_LT(sharpestBend(), 0.06f) << type << ", " << effect->getParameterInfo(index)->key;
            }
        }
    }
}

TEST(SynthMulti, EchoesEndWithoutAClick) {
    for (const bool byMode : {true, false}) {
        auto effect = makeEffect("SynthMulti", onlyEchoes);
        effect.set("Feedback", 0.6f);
        effect.render(sineWave(100.0, 2 * 44100, 0.5f));
        if (byMode) {
            effect.set("TapMode", 1.0f);
        } else {
            EXPECT_TRUE(effect->setProperty(81, nullptr, 0));
        }
        const Stereo output = effect.renderSilence(8 * 44100);
        EXPECT_LT(steepestStepOf(output.left), 0.02f);
        EXPECT_LT(peakOf(std::span(output.left).subspan(1024)), 1e-4f);
    }
}

TEST(SynthMulti, ANewPhraseStopsTheFeedbackAndLightsTheLamp) {
    auto effect = makeEffect("SynthMulti", {{"FdbkResetOn", 1}});
    EXPECT_EQ(effect.meter(code("trig")), 0.0f);
    effect.render(noiseSignal(44100, 0.01f));
    effect.render(noiseSignal(4410, 0.9f));
    for (int read = 0; read < 5; ++read) EXPECT_EQ(effect.meter(code("trig")), 1.0f);
    EXPECT_EQ(effect.meter(code("trig")), 0.0f);
    EXPECT_GT(effect.meter(code("envF")), 0.5f);
}

TEST(SynthMulti, AnOnsetInTheDeepestCompressionStaysBelowFullScale) {
    auto effect = makeEffect("SynthMulti", {{"CompDepth", 1}, {"CompAttack", 1}});
    effect.renderSilence(44100);
    EXPECT_LT(peakOf(effect.render(sineWave(200.0, 22050, 0.5f)).left), 1.01f);
}

TEST(SynthMulti, AFeedbackSetupSetsItsShape) {
    auto effect = makeEffect("SynthMultiV2", {{"FdbkSetup", 18.0f / 23.0f}});  // Dist Mid
    EXPECT_EQ(effect.get("FdbkHP"), 0.35f);
    EXPECT_EQ(effect.get("FdbkResoFreq"), 0.5f);
    EXPECT_EQ(effect.get("FdbkDist"), 0.6f);
}
