// Gate and NoiseGate.
#include <gtest/gtest.h>

#include <cmath>

#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

namespace {

int32_t stateOf(EffectOnBench& gate) {
    int32_t size = 0;
    return *static_cast<const int32_t*>(gate->getProperty(9, &size));
}

}  // namespace

TEST(Gate, OpensHoldsAndCloses) {
    auto gate = makeEffect("Gate", {{"Hold", 0.0f}, {"Release", 0.0f}});  // 1 ms each
    EXPECT_LT(peakOf(gate.render(Stereo(512, 0.01f)).left), 1e-9f);
    EXPECT_EQ(gate.render(Stereo(512, 0.1f)).left.front(), 0.1f);
    EXPECT_EQ(stateOf(gate), 2);
    const Stereo closing = gate.render(Stereo(512, 0.01f));
    EXPECT_EQ(closing.left[43], 0.01f);
    EXPECT_LT(closing.left[200], 0.001f);
    EXPECT_EQ(stateOf(gate), 0);
}

TEST(Gate, DucksWithANegativeRange) {
    auto gate = makeEffect("Gate", {{"Range", 0.0f}, {"Hold", 0.0f}, {"Release", 0.0f}});
    EXPECT_LT(gate.render(Stereo(512, 0.1f)).left.back(), 1e-6f);
    EXPECT_NEAR(gate.render(Stereo(4096, 0.01f)).left.back(), 0.01f, 1e-4f);
}

TEST(Gate, DetectsOnAPartOfTheSpectrum) {
    auto gate = makeEffect("Gate", {{"KeyFilter", 0.5f}, {"Highpass", 0.8f}});  // 5 kHz
    EXPECT_LT(rmsOf(gate.render(sineWave(200.0, 4096, 0.5f)).left), 0.01f);
    EXPECT_GT(rmsOf(gate.render(sineWave(12000.0, 4096, 0.5f)).left), 0.3f);
    gate.set("KeyFilter", 1.0f);
    EXPECT_LT(gainInDb(gate, 200.0), -40.0);
}

TEST(NoiseGate, StaysOpenDownTo6DecibelsBelowItsThreshold) {
    auto gate = makeEffect("NoiseGate", {{"Thresh", 0.75f}, {"Hold", 0.0f}});  // -30 dB
    const Stereo between(8192, 0.022f);
    EXPECT_LT(gate.render(Stereo(8192, 0.001f)).left.back(), 1e-6f);
    EXPECT_LT(gate.render(between).left.back(), 1e-6f) << "closed";
    gate.render(Stereo(512, 0.1f));
    EXPECT_EQ(gate.render(between).left.back(), 0.022f) << "open";
}

TEST(NoiseGate, TakesAwayHighsThatTheSoundDoesNotReach) {
    auto gate = makeEffect("NoiseGate", {{"DenoiseFilter", 1.0f}, {"DenoiseFilterThresh", 0.8f}});  // -24 dB
    Stereo hissing = sineWave(300.0, 44100, 0.5f);
    const Stereo hiss = sineWave(9000.0, 44100, 0.01f);
    for (size_t i = 0; i < hissing.size(); ++i) hissing.left[i] = hissing.right[i] += hiss.left[i];
    const Stereo output = gate.render(hissing);
    const std::span settled = std::span(output.left).last(22050);
    EXPECT_LT(amplitudeAt(settled, 9000.0), 0.003);
    EXPECT_GT(amplitudeAt(settled, 300.0), 0.4);
}

TEST(NoiseGate, DenoisesWithoutBurstsAtEverySampleRate) {
    for (const float rate : {44100.0f, 96000.0f, 192000.0f}) {
        auto gate = makeEffect("NoiseGate", {{"DenoiseFilter", 1.0f}, {"DenoiseFilterThresh", 0.8f}}, rate);
        Stereo notes = sineWave(2000.0, size_t(2.0f * rate), 0.4f, rate);
        const auto length = size_t(0.2f * rate);
        for (size_t i = 0; i < notes.size(); ++i)
            notes.left[i] = notes.right[i] *= std::exp(-8.0f * float(i % length) / float(length));
        EXPECT_LT(peakOf(gate.render(notes).left), 0.44f) << rate;
    }
}
