#include "engine/blocks/oscillators/AnalogOscillator.h"

#include <gtest/gtest.h>

#include <cmath>
#include <memory>
#include <vector>

#include "tests/support/RealtimeGuard.h"

using namespace Zel::H3M;

namespace {

constexpr float rate = 48000.0f;

struct Oscillator {
    std::unique_ptr<OscillatorModelBank> models = std::make_unique<OscillatorModelBank>();
    AnalogOscillator oscillator{*models};

    explicit Oscillator(AnalogOscillator::Note note) {
        if (note.sampleRate != rate) note.sampleRate = rate;
        oscillator.prepareNote(note);
    }
    AnalogOscillator* operator->() { return &oscillator; }

    std::vector<AnalogOscillator::Output> play(float frequency, int samples, Oscillator* other = nullptr,
                                               float otherFrequency = 0.0f, bool synced = false) {
        std::vector<AnalogOscillator::Output> out;
        for (int i = 0; i < samples; ++i) {
            if (other) other->oscillator.render(otherFrequency);
            out.push_back(oscillator.render(frequency, other ? &other->oscillator : nullptr, synced));
        }
        return out;
    }
};

using Channel = float AnalogOscillator::Output::*;

double levelAt(const std::vector<AnalogOscillator::Output>& wave, double frequency,
               Channel channel = &AnalogOscillator::Output::main) {
    double real = 0.0, imaginary = 0.0;
    const size_t first = wave.size() - 4800;  // a tenth of a second
    for (size_t i = first; i < wave.size(); ++i) {
        real += wave[i].*channel * std::cos(2.0 * M_PI * frequency * double(i) / rate);
        imaginary += wave[i].*channel * std::sin(2.0 * M_PI * frequency * double(i) / rate);
    }
    return std::hypot(real, imaginary) / 2400.0;
}

}  // namespace

TEST(AnalogOscillator, PlaysItsWavesAtTheirLevels) {
    const struct {
        int32_t shape;
        double first, second;  // harmonics
    } cases[] = {{AnalogOscillator::Saw, 2 / M_PI, 1 / M_PI},
                 {AnalogOscillator::Square, 0.975 * 4 / M_PI, 0.0},
                 {AnalogOscillator::Triangle, 8 / (M_PI * M_PI), 0.0},
                 {AnalogOscillator::Sine, 1.0, 0.0128}};
    for (const auto& test : cases) {
        for (const int32_t oversampling : {1, 2, 4}) {
            SCOPED_TRACE(testing::Message() << "shape " << test.shape << ", " << oversampling << "x");
            Oscillator oscillator({.oversampling = oversampling, .shape = test.shape});
            const auto wave = oscillator.play(500.0f, 9600);
            EXPECT_NEAR(levelAt(wave, 500.0), test.first, 0.02);
            EXPECT_NEAR(levelAt(wave, 1000.0), test.second, 0.02);
            EXPECT_EQ(wave.back().right, -wave.back().main);
        }
    }
}

TEST(AnalogOscillator, AddsAnOvertoneByItsThirdParameter) {
    Oscillator oscillator({.shape = AnalogOscillator::Sine});
    oscillator->setParam3(std::sqrt(3.0f / 31.0f));  // four times the pitch
    oscillator->setParam4(0.5f);
    EXPECT_NEAR(levelAt(oscillator.play(500.0f, 9600), 2000.0), 0.5, 0.02);
    oscillator->setParam3(0.0f);
    oscillator.play(500.0f, 24000);
    EXPECT_LT(levelAt(oscillator.play(500.0f, 4800), 2000.0), 0.01);
}

TEST(AnalogOscillator, FollowsTheOneItIsSyncedTo) {
    for (const auto& [first, second] : {std::pair{4, 4}, {1, 4}, {4, 1}, {2, 4}}) {
        SCOPED_TRACE(testing::Message() << first << "x and " << second << "x");
        Oscillator source({.oversampling = first}), synced({.oversampling = second});
        const auto hard = synced.play(730.0f, 9600, &source, 500.0f, true);
        EXPECT_GT(levelAt(hard, 500.0), 0.2);
        EXPECT_LT(levelAt(hard, 730.0), 0.01);
        synced->setSoftSync(1.0f);  // only at the very end of its own cycle
        EXPECT_GT(levelAt(synced.play(730.0f, 9600, &source, 500.0f, true), 730.0), 0.3);
    }
}

TEST(AnalogOscillator, IsModulatedByTheOther) {
    for (const auto mode : {AnalogOscillator::FmMode::Linear, AnalogOscillator::FmMode::Exponential}) {
        Oscillator source({.shape = AnalogOscillator::Sine});
        Oscillator carrier({.shape = AnalogOscillator::Sine, .fmMode = mode});
        carrier->setFm(0.1f, 0.0f);
        const auto wave = carrier.play(2000.0f, 9600, &source, 300.0f);
        EXPECT_GT(levelAt(wave, 2300.0), 0.1);
        EXPECT_GT(levelAt(wave, 1700.0), 0.1);
    }
    Oscillator source({.shape = AnalogOscillator::Sine}), ring({.shape = AnalogOscillator::Sine});
    const auto wave = ring.play(2000.0f, 9600, &source, 300.0f);
    EXPECT_NEAR(levelAt(wave, 2300.0, &AnalogOscillator::Output::ring), 0.5, 0.02);
    EXPECT_LT(levelAt(wave, 2000.0, &AnalogOscillator::Output::ring), 0.01);
}

// The first has a faster way to render.
TEST(AnalogOscillator, APlainSawSoundsTheSameAsOneThatCouldBeSynchronised) {
    for (const float frequency : {0.0f, 55.0f, 1234.5f, 19000.0f}) {
        Oscillator plain({}), synced({});
        for (int i = 0; i < 20000; ++i) {
            if (i % 1000 == 999)
                for (Oscillator* oscillator : {&plain, &synced}) (*oscillator)->skip(frequency, 100);
            const auto x = plain->render(frequency), y = synced->render(frequency, nullptr, true);
            ASSERT_NEAR(x.main, y.main, 1e-4f) << frequency << " Hz, sample " << i;
            ASSERT_NEAR(x.sub, y.sub, 1e-4f) << frequency << " Hz, sample " << i;
        }
    }
}

TEST(AnalogOscillator, HasASubOscillatorAnOctaveOrTwoBelow) {
    const Channel sub = &AnalogOscillator::Output::sub;
    for (int32_t shape = SubOscillator::Square1; shape <= SubOscillator::Sine2; ++shape) {
        SCOPED_TRACE(shape);
        const bool lower = shape == SubOscillator::Square2 || shape == SubOscillator::Pulse2 ||
                           shape == SubOscillator::Sine2;
        for (const int32_t oversampling : {1, 4}) {
            Oscillator oscillator({.oversampling = oversampling, .subShape = shape});
            const auto wave = oscillator.play(800.0f, 14400);
            const double note = levelAt(wave, lower ? 200.0 : 400.0, sub);
            EXPECT_GT(note, 0.5);
            EXPECT_LT(levelAt(wave, lower ? 100.0 : 200.0, sub), 0.02 * note);
        }
    }
}

TEST(AnalogOscillator, ColoursItsNoise) {
    double previous = 0.0;
    for (const int32_t colour : {NoiseColourFilter::Pink, NoiseColourFilter::White, NoiseColourFilter::Blue,
                                 NoiseColourFilter::Violet}) {
        Oscillator oscillator({.noiseOn = true, .noiseColour = colour});
        double energy = 0.0, change = 0.0, before = 0.0;
        for (const auto& out : oscillator.play(100.0f, 48000)) {
            energy += out.noise * out.noise;
            change += (out.noise - before) * (out.noise - before);
            before = out.noise;
        }
        EXPECT_GT(change / energy, previous + 0.1) << colour;  // brighter than the last
        previous = change / energy;
        EXPECT_NEAR(std::sqrt(energy / 48000.0), 0.6, 0.45) << colour;
    }
}

// Each shape with all knobs at either end, two oscillators that sync and modulate each other, at every rate.
TEST(AnalogOscillator, StaysFiniteWhateverIsAskedOfIt) {
    const auto models = std::make_unique<OscillatorModelBank[]>(2);
    AnalogOscillator first(models[0]), second(models[1]);
    for (const float sampleRate : {22050.0f, 48000.0f, 192000.0f}) {
        for (int32_t shape = 0; shape < AnalogOscillator::shapeCount; ++shape) {
            for (int corner = 0; corner < 64; ++corner) {
                RealtimeGuard guard;
                AnalogOscillator::Note note{
                    .sampleRate = sampleRate, .oversampling = 1 << corner % 3, .shape = shape};
                note.subShape = corner % 6;
                note.startPhase = corner % 2 ? 1.0f : 0.0f;
                note.fmMode = AnalogOscillator::FmMode(corner % 3);
                note.noiseOn = note.sineOn = true;
                note.noiseColour = corner % 4;
                float highest = 0.0f;
                for (AnalogOscillator* oscillator : {&first, &second}) {
                    oscillator->prepareNote(note);
                    oscillator->setParam1(float(corner & 1));
                    oscillator->setParam2(float(corner >> 1 & 1));
                    oscillator->setParam3(float(corner >> 2 & 1));
                    oscillator->setParam4(float(corner >> 3 & 1));
                    oscillator->setParam5(float(corner >> 4 & 1));
                    oscillator->setParam6(float(corner >> 5 & 1));
                    oscillator->setFm(1.0f, 0.5f);
                    oscillator->setSubLowpass(20000.0f);
                    oscillator->setRingModLowpass(20000.0f);
                }
                for (const float frequency : {0.0f, 30.0f, 3000.0f, 20000.0f}) {
                    for (int i = 0; i < 200; ++i) {
                        first.render(20000.0f - frequency);
                        const auto out = second.render(frequency, &first, corner % 5 != 0);
                        for (const float x :
                             {out.main, out.left, out.right, out.ring, out.sub, out.noise, out.sine}) {
                            highest = std::isfinite(x) ? std::max(highest, std::abs(x)) : INFINITY;
                        }
                    }
                }
                ASSERT_LT(highest, 3000.0f)
                    << "shape " << shape << ", knobs " << corner << ", rate " << sampleRate;
                ASSERT_EQ(guard.violations(), 0) << guard.firstViolation();
            }
        }
    }
}
