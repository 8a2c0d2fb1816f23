#include <gtest/gtest.h>

#include "tests/engine/effects/rhythm/songJumps.h"

using namespace Zel::H3M;

namespace {

// A pattern whose even steps are on the left, the odd ones on the right.
constexpr float leftRight = 7.0f / 31.0f;
constexpr uint32_t firstPattern = 13;

struct StepSeen {
    bool isLeft;
    double start;  // beats
};

// The steps that are heard in so many beats, the first one left out.
std::vector<StepSeen> stepsIn(EffectOnBench& gate, double beats) {
    const double start = gate.context.position;
    const Stereo output = gate.render(Stereo(size_t(beats * gate.context.samplesPerBeat), 1.0f));
    std::vector<StepSeen> steps;
    bool isLeft = output.left[400] > output.right[400];
    for (size_t i = 400; i < output.size(); ++i) {
        if (isLeft == (output.left[i] > output.right[i])) continue;
        isLeft = !isLeft;
        steps.push_back({isLeft, start + double(i) * gate.context.beatsPerSample});
    }
    return steps;
}

std::vector<uint8_t> dataOf(EffectOnBench& gate, uint32_t property) {
    int32_t size = 0;
    const auto* data = static_cast<const uint8_t*>(gate->getProperty(property, &size));
    return std::vector(data, data + size);
}

}  // namespace

TEST(TranceGate, PlaysItsStepsWithTheSong) {
    const struct {
        const char* what;
        double start, tempo;
        float rate, swing;
        double firstStep, evenLength, oddLength;  // beats
    } cases[] = {
        {"sixteenths", 0.0, 120, 0.58f, 0.0f, 0.25, 0.25, 0.25},
        {"from within a step", 5.1, 90, 0.58f, 0.0f, 5.25, 0.25, 0.25},
        {"in the pre-roll", -2.6, 150, 0.58f, 0.0f, -2.5, 0.25, 0.25},
        {"quarter notes with swing", 0.0, 120, 6.0f / 14.0f, 1.0f, 1.2, 4.0 / 3.0, 2.0 / 3.0},
    };
    for (const auto& [what, start, tempo, rate, swing, firstStep, evenLength, oddLength] : cases) {
        auto gate = makeEffect("TranceGate", {{"Pattern", leftRight},
                                              {"FilterMode", 0.0f},
                                              {"Attack", 0.0f},
                                              {"Release", 0.0f},
                                              {"Gate", 1.0f},
                                              {"Rate", rate},
                                              {"Swing", swing}});
        gate.context.position = start;
        gate.context.setTempo(tempo);
        const auto steps = stepsIn(gate, 16.0);
        ASSERT_GT(steps.size(), 12u) << what;
        EXPECT_NEAR(steps[0].start, firstStep, 0.01) << what;
        for (size_t i = 8; i + 1 < steps.size(); ++i)
            ASSERT_NEAR(steps[i + 1].start - steps[i].start, steps[i].isLeft ? evenLength : oddLength, 0.01)
                << what << ", step " << i;
    }
}

TEST(TranceGate, NeverJumpsInLevel) {
    auto gate = makeEffect("TranceGate", {{"FilterMode", 0.0f}, {"Attack", 0.6f}});
    EXPECT_LT(steepestStep(gate, [&](int round) { gate.set("Rate", float(round % 14) / 14.0f); }), 0.015f);
}

TEST(TranceGate, FiltersEachStep) {
    const struct {
        float tone;
        double passes, stops;  // Hz
    } cases[] = {{0.25f, 100.0, 5000.0}, {0.5f, 500.0, 20.0}, {0.75f, 5000.0, 60.0}};
    for (const auto& [tone, passes, stops] : cases) {
        auto gate = makeEffect("TranceGate", {{"FilterMode", tone}, {"Gate", 1.0f}});
        EXPECT_GT(gainInDb(gate, passes), -6.0) << gate.text("FilterMode");
        EXPECT_LT(gainInDb(gate, stops), -20.0) << gate.text("FilterMode");
    }
}

TEST(TranceGate, KeepsEditedPatternsAsData) {
    auto gate = makeEffect("TranceGate", {{"Pattern", 4.0f / 31.0f}});
    const auto fader = dataOf(gate, 50 + 4);
    EXPECT_EQ(fader.size(), 161u);
    EXPECT_EQ(fader[4], 0x20);  // the first step is a soft one
    EXPECT_TRUE(dataOf(gate, firstPattern + 4).empty()) << "nobody has edited it";

    const uint8_t impossible[] = {0, 33};
    for (const uint8_t& length : impossible) EXPECT_FALSE(gate->setProperty(48, &length, 1));
    EXPECT_FALSE(gate->setProperty(firstPattern + 4, std::vector<uint8_t>(162, 1).data(), 162));
    EXPECT_EQ(dataOf(gate, 50 + 4), fader);

    auto edited = fader;
    edited[0] = 5;
    edited[1] = 255;  // more than a step may have
    EXPECT_TRUE(gate->setProperty(firstPattern + 4, edited.data(), int32_t(edited.size())));
    EXPECT_EQ(dataOf(gate, firstPattern + 4), edited);
    EXPECT_TRUE(allFinite(gate.render(noiseSignal(22050)).left));

    EXPECT_TRUE(gate->setProperty(firstPattern + 4, nullptr, 0));  // as a state says that it is not edited
    EXPECT_EQ(dataOf(gate, 50 + 4), fader);
}

TEST(TranceGate, AnEditorCanShortenAPatternAndMarkItAsEdited) {
    auto gate = makeEffect("TranceGate", {{"Pattern", 0.0f}});
    EXPECT_TRUE(gate->setProperty(49, nullptr, 0));
    EXPECT_EQ(dataOf(gate, firstPattern), dataOf(gate, 50));
    const uint8_t length = 3;
    EXPECT_TRUE(gate->setProperty(48, &length, 1));
    EXPECT_EQ(dataOf(gate, 48).at(0), length);
}
