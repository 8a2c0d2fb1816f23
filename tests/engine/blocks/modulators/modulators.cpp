#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "engine/blocks/modulators/Lfo.h"
#include "engine/blocks/modulators/RandomModulator.h"
#include "engine/blocks/modulators/StepModulator.h"
#include "engine/core/Noise.h"
#include "tests/support/RealtimeGuard.h"

using namespace Zel::H3M;

namespace {

constexpr double tempo = 120.0;
const ModulatorStart note{.controlRate = 1000.0f, .tempo = tempo};

// Where a choice or a number of steps lies between 0 and 1.
float choice(int index, int count) {
    return float(index) / float(count - 1);
}

void setSteps(StepModulatorSettings& settings, int steps, float length, int shape = 1) {
    settings.setParameter(StepModulatorSettings::StepCount, choice(steps - 1, 16));
    settings.setParameter(StepModulatorSettings::LoopEnd, choice(steps - 1, 16));
    for (int i = 0; i < 16; ++i) {
        settings.setParameter(StepModulatorSettings::FirstStepLength + 2 * i, length);
        settings.setParameter(StepModulatorSettings::FirstStepShape + 2 * i,
                              choice(i < steps ? shape : 0, 29));
    }
}

}  // namespace

TEST(ModulatorFade, FadesInAboveTheMiddleAndOutBelowIt) {
    const struct {
        float setting, first, halfway, last;
        int ticks;  // at 1000 per second
    } cases[] = {{1.0f, 0.0f, 0.5f, 1.0f, 20000},
                 {0.25f, 1.0f, 0.5f, 0.0f, 2500},
                 {0.5f, 1.0f, 1.0f, 1.0f, 100},
                 {0.0f, 1.0f, 0.0f, 0.0f, 2}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.setting);
        ModulatorFade fade;
        fade.start(test.setting, 0.001f, false);
        EXPECT_EQ(fade.getGain(), test.first);
        for (int i = 0; i < test.ticks / 2; ++i) fade.next();
        EXPECT_NEAR(fade.getGain(), test.halfway, 0.01f);
        for (int i = 0; i < test.ticks / 2 + 20; ++i) fade.next();
        EXPECT_EQ(fade.getGain(), test.last);
        fade.start(test.setting, 0.001f, true);
        EXPECT_EQ(fade.next(), 1.0f);
    }
}

TEST(Lfo, FollowsTempoOrItsOwnRate) {
    LfoSettings settings;
    settings.setParameter(LfoSettings::Shape, choice(3, 5));   // ramp up
    settings.setParameter(LfoSettings::Rate, choice(10, 23));  // "1/4": two beats, a second here
    settings.setParameter(LfoSettings::Sync, 1.0f);
    Lfo lfo;
    EXPECT_FLOAT_EQ(lfo.start(settings, note), -1.0f);
    float value = 0.0f;
    for (int i = 0; i < 1250; ++i) value = lfo.tick(tempo);
    EXPECT_NEAR(value, -0.5f, 0.01f);
    lfo.setRateModulation(1.0f);  // 32 times
    const float before = value;
    EXPECT_NEAR(lfo.tick(tempo) - before, 2 * 0.032f, 1e-3f);

    settings.setParameter(LfoSettings::Sync, 0.0f);
    settings.setParameter(LfoSettings::Rate, 0.5f);  // 1 Hz
    lfo.start(settings, note);
    for (int i = 0; i < 250; ++i) value = lfo.tick(tempo);
    EXPECT_NEAR(value, -0.5f, 0.01f);
}

TEST(Lfo, StartsWhereTheSongIs) {
    LfoSettings settings;
    settings.setParameter(LfoSettings::Shape, choice(3, 5));
    settings.setParameter(LfoSettings::Rate, choice(10, 23));
    settings.setParameter(LfoSettings::Trigger, choice(1, 4));
    for (const float sync : {1.0f, 0.0f}) {
        settings.setParameter(LfoSettings::Sync, sync);
        settings.setParameter(LfoSettings::Rate, sync > 0.5f ? choice(10, 23) : 0.5f);  // 1 Hz both
        Lfo lfo;
        ModulatorStart start = note;
        start.songPosition = 100.5;
        EXPECT_NEAR(lfo.start(settings, start), -0.5f, 1e-4f);
        start.songPosition = -1.5;  // before the song's start
        EXPECT_NEAR(lfo.start(settings, start), -0.5f, 1e-4f);
        start.tempo = 0.0;
        EXPECT_LE(std::abs(lfo.start(settings, start)), 1.0f);
    }
}

TEST(Lfo, SyncedModulationTakesMusicalRatios) {
    EXPECT_FLOAT_EQ(syncedRateMultiplier(0.05f), 1.25f);
    EXPECT_FLOAT_EQ(syncedRateMultiplier(1.0f), 32.0f);
    EXPECT_FLOAT_EQ(syncedRateMultiplier(-1.0f), 1 / 32.0f);
}

TEST(StepModulator, LoopsAsOftenAsAskedThenRunsOut) {
    StepModulatorSettings settings;
    setSteps(settings, 4, 0.0f, 3);  // rising for 10 ms each
    settings.setParameter(StepModulatorSettings::LoopEnd, choice(1, 16));
    const auto stepsPlayed = [&](int loopMode, int releaseAfter) {
        settings.setParameter(StepModulatorSettings::LoopMode, choice(loopMode, 22));
        StepModulator modulator;
        float previous = modulator.start(settings, note);
        int steps = 1;
        for (int i = 0; i < 1000; ++i) {
            if (i == releaseAfter) modulator.release();
            const float value = modulator.tick(tempo);
            steps += value < previous - 0.5f;
            previous = value;
        }
        return steps;
    };
    EXPECT_EQ(stepsPlayed(0, -1), 4);
    EXPECT_EQ(stepsPlayed(1, -1), 6);  // "2": back once
    EXPECT_NEAR(stepsPlayed(20, 500), 52, 2);
    EXPECT_NEAR(stepsPlayed(21, 500), 100, 4);
}

TEST(StepModulator, StartsInTheStepOfTheSong) {
    StepModulatorSettings settings;
    setSteps(settings, 4, choice(12, 23), 0);                                         // "1/4": a beat each
    settings.setParameter(StepModulatorSettings::FirstStepShape + 4, choice(3, 29));  // only the third rises
    settings.setParameter(StepModulatorSettings::Sync, 1.0f);
    settings.setParameter(StepModulatorSettings::Trigger, choice(1, 4));
    for (const double position : {2.25, 6.25, -1.75}) {
        StepModulator modulator;
        ModulatorStart start = note;
        start.songPosition = position;
        EXPECT_FLOAT_EQ(modulator.start(settings, start), 0.25f) << position;
    }
}

TEST(StepModulator, SnapsToMusicalSpeeds) {
    EXPECT_FLOAT_EQ(snapToSpeedRatio(0.025f), 1.0f);
    EXPECT_FLOAT_EQ(snapToSpeedRatio(0.7f), 2 / 3.0f);
    EXPECT_FLOAT_EQ(snapToSpeedRatio(1.0f), 1.0f);
    EXPECT_FLOAT_EQ(snapToSpeedRatio(50.0f), 32.0f);
}

TEST(RandomModulator, HoldsDecaysAndDraws) {
    const auto play = [](float mode, float decay, float polarity) {
        RandomModulatorSettings settings;
        settings.setParameter(RandomModulatorSettings::Mode, mode);
        settings.setParameter(RandomModulatorSettings::Polarity, polarity);
        settings.setParameter(RandomModulatorSettings::Decay, decay);
        settings.setParameter(RandomModulatorSettings::Rate, 0.8f);  // 55 ms
        setWhiteNoiseState(77);
        RandomModulator modulator;
        std::vector<float> values{modulator.start(settings, note)};
        for (int i = 0; i < 1000; ++i) values.push_back(modulator.tick(i * 0.002, tempo));
        return values;
    };
    const auto changes = [](const std::vector<float>& values) {
        int count = 0;
        for (size_t i = 1; i < values.size(); ++i) count += values[i] != values[i - 1];
        return count;
    };
    EXPECT_EQ(changes(play(choice(3, 4), 0.5f, 0.0f)), 0);  // one value for each note
    EXPECT_EQ(changes(play(choice(0, 4), 1.0f, 0.0f)), 18);
    EXPECT_EQ(changes(play(choice(1, 4), 1.0f, 0.0f)), 11);  // "1/16T": 83 ms
    EXPECT_EQ(changes(play(choice(2, 4), 1.0f, 0.0f)), 11);
    const auto decaying = play(choice(0, 4), 0.0f, 0.5f);
    EXPECT_LT(decaying[50], 0.001f);
    for (const float value : decaying) EXPECT_GE(value, 0.0f);
}

// The fastest settings pass many cycles or steps in a tick; tempo and position come as the host sends them.
TEST(Modulators, StayInRangeWhateverTheHostSends) {
    LfoSettings lfoSettings;
    lfoSettings.setParameter(LfoSettings::Rate, 1.0f);
    StepModulatorSettings stepSettings;
    setSteps(stepSettings, 5, 0.0f, 11);
    stepSettings.setParameter(StepModulatorSettings::LoopMode, 1.0f);
    stepSettings.setParameter(StepModulatorSettings::SpeedContinuous, 1.0f);
    stepSettings.setParameter(StepModulatorSettings::Speed, 1.0f);
    stepSettings.setParameter(StepModulatorSettings::SpeedDrift, 1.0f);
    RandomModulatorSettings randomSettings;
    randomSettings.setParameter(RandomModulatorSettings::Rate, 1.0f);
    randomSettings.setParameter(RandomModulatorSettings::Drift, 1.0f);
    for (int variant = 0; variant < 8; ++variant) {
        lfoSettings.setParameter(LfoSettings::Sync, float(variant & 1));
        stepSettings.setParameter(StepModulatorSettings::Sync, float(variant & 1));
        randomSettings.setParameter(RandomModulatorSettings::Mode, choice(variant & 3, 4));
        ModulatorStart start = note;
        start.randomStart = (variant & 2) != 0;
        start.tempo = variant & 4 ? 0.0 : 999.0;
        RealtimeGuard guard;
        Lfo lfo;
        StepModulator steps;
        RandomModulator random;
        lfo.start(lfoSettings, start);
        steps.start(stepSettings, start);
        random.start(randomSettings, start);
        lfo.setRateModulation(1.0f);
        steps.setRateModulation(1.0f);
        random.setRateModulation(1.0f);
        for (int i = 0; i < 5000; ++i) {
            const double hostTempo = i < 2000 ? start.tempo : 120.0;
            ASSERT_LE(std::abs(lfo.tick(hostTempo)), 1.001f);
            ASSERT_LE(std::abs(steps.tick(hostTempo)), 1.001f);
            ASSERT_LE(std::abs(random.tick(i * 0.1 - 50.0, hostTempo)), 1.001f);
        }
        EXPECT_EQ(guard.violations(), 0) << guard.firstViolation();
    }
}
