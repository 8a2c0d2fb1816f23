#include "engine/patch/H3SendAndOutput.h"

#include <gtest/gtest.h>

#include <vector>

#include "engine/patch/H3StreamManager.h"

using namespace Zel::H3M;

namespace {

constexpr int32_t frames = 32;

// Plays a constant 1 on each channel into a stereo host.
struct Output {
    Output() {
        streams.prepare(frames, 2, 2);
        output.setOutputBus(1);
        output.prepare(&streams, 1.0f / 64.0f);
    }
    void play(int32_t channels = 2) {
        streams.inputStage(host, host, frames, 0);
        float* inputs[] = {ones.data(), ones.data(), ones.data(), ones.data()};
        output.process(inputs, frames, 0, channels);
    }
    float send(int32_t index) { return streams.getSendBus(index, 2)[0][frames - 1]; }

    std::vector<float> ones = std::vector<float>(frames, 1.0f), left = ones, right = ones;
    float* host[2] = {left.data(), right.data()};
    H3StreamManager streams;
    H3SendAndOutput output;
};

}  // namespace

TEST(SendAndOutput, PansWithConstantPower) {
    Output patch;
    patch.play();
    EXPECT_NEAR(patch.left[0], 1.0f, 1e-4f);
    EXPECT_EQ(patch.left[0], patch.right[0]);
    for (const float pan : {0.0f, 1.0f}) {
        patch.output.setPan(pan);
        patch.output.prepare(&patch.streams, 1.0f / 64.0f);
        patch.play();
        EXPECT_FLOAT_EQ(patch.left[0], pan == 0.0f ? 1.4142137f : 0.0f);
        EXPECT_FLOAT_EQ(patch.right[0], pan == 1.0f ? 1.4142137f : 0.0f);
    }
}

TEST(SendAndOutput, RampsToANewLevelAndEndsThere) {
    Output patch;
    patch.output.setLevel(0.0f);
    patch.play();
    EXPECT_NEAR(patch.left[0], 1.0f, 1e-4f);
    EXPECT_NEAR(patch.left[16], 0.75f, 1e-4f);
    patch.play();
    EXPECT_NEAR(patch.left[0], 0.5f, 1e-4f);
    patch.play();
    EXPECT_NEAR(patch.left[0], 0.25f, 1e-4f);
    for (int i = 0; i < 12; ++i) patch.play();
    EXPECT_EQ(patch.left[0], 0.0f);
}

TEST(SendAndOutput, CrossfadesToAnotherOutput) {
    Output patch;
    const auto expectLevels = [&](int32_t bus, float first, float last) {
        patch.output.setOutputBus(bus);
        patch.play();
        EXPECT_NEAR(patch.left[0], first, 1e-4f);
        EXPECT_NEAR(patch.left[31], last, 0.02f);
    };
    expectLevels(0, 0.0f, 0.0f);  // it hasn't sounded yet
    expectLevels(1, 0.0f, 0.5f);
    expectLevels(0, 0.5f, 0.25f);
    expectLevels(1, 0.25f, 0.625f);
    expectLevels(2, 0.625f, 0.8125f);  // the one before still fades
}

TEST(SendAndOutput, SendsFollowTheLevelUnlessTheyComeBeforeIt) {
    Output patch;
    patch.output.setSend(0, true, false, 0.8f);
    patch.output.setSend(1, true, true, 0.8f);
    patch.output.setLevel(0.5f);
    patch.output.setOutputBus(0);
    patch.output.prepare(&patch.streams, 1.0f / 64.0f);
    patch.play();
    EXPECT_FLOAT_EQ(patch.send(0), 0.4f);
    EXPECT_FLOAT_EQ(patch.send(1), 0.8f);
    EXPECT_EQ(patch.send(2), 0.0f);
    EXPECT_EQ(patch.left[0], 0.0f) << "no output";
}

TEST(SendAndOutput, LeavesTheMasterGainToAMasterAux) {
    Output patch;
    patch.output.setMasterGain(0.5f);
    patch.streams.setMasterAux(true);
    patch.output.prepare(&patch.streams, 1.0f / 64.0f);
    patch.play();
    EXPECT_NEAR(patch.streams.getWorkBus(2)[0][0], 1.0f, 1e-4f);
    EXPECT_EQ(patch.left[0], 0.0f);
    patch.streams.setMasterAux(false);
    for (int i = 0; i < 20; ++i) patch.play();
    EXPECT_NEAR(patch.left[0], 0.5f, 1e-4f) << "the master aux patch is gone";

    patch.streams.setMasterAux(true);
    patch.output.lockOutput(true);
    patch.output.setOutputBus(0);
    patch.play();
    EXPECT_NEAR(patch.left[0], 0.5f, 1e-4f) << "locked";
}

TEST(SendAndOutput, MetersAFewSamples) {
    float samples[16] = {};
    for (int i = 0; i < 16; ++i) samples[i] = i & (i - 1) ? 1.0f : -0.01f * float(i);
    float peak = 0.01f;
    updatePeak(samples, 16, &peak);
    EXPECT_EQ(peak, 0.08f);
}
