#include "engine/blocks/oscillators/OscillatorModelBank.h"

#include <gtest/gtest.h>

#include <cmath>
#include <memory>
#include <vector>

#include "engine/core/Noise.h"
#include "tests/support/RealtimeGuard.h"

using namespace Zel::H3M;

namespace {

using enum OscillatorModelBank::Model;

struct Sides {
    std::vector<float> mono, left, right;
};

Sides play(OscillatorModelBank& bank, int32_t model, ModelSettings settings, int samples,
           float rate = 48000.0f) {
    bank.select(rate, model, 0.0f);
    bank.update(settings);
    Sides out;
    for (int i = 0; i < samples; ++i) {
        float left = 0.0f, right = 0.0f;
        out.mono.push_back(bank.tick(settings.frequency, left, right));
        out.left.push_back(left);
        out.right.push_back(right);
    }
    return out;
}

Sides play(int32_t model, ModelSettings settings, int samples) {
    const auto bank = std::make_unique<OscillatorModelBank>();
    return play(*bank, model, settings, samples);
}

double levelAt(const std::vector<float>& wave, double frequency, double rate = 48000.0) {
    double real = 0.0, imaginary = 0.0;
    for (size_t i = wave.size() / 2; i < wave.size(); ++i) {  // after what the start brings
        real += wave[i] * std::cos(2.0 * M_PI * frequency * double(i) / rate);
        imaginary += wave[i] * std::sin(2.0 * M_PI * frequency * double(i) / rate);
    }
    return std::hypot(real, imaginary) * 4.0 / double(wave.size());
}

}  // namespace

// Every corner of the knobs, from a note that stands still to one above Nyquist, with no allocation.
TEST(OscillatorModelBank, StaysFiniteOverItsWholeRange) {
    const auto bank = std::make_unique<OscillatorModelBank>();
    for (const float rate : {22050.0f, 44100.0f, 192000.0f}) {
        for (int32_t model = 0; model < OscillatorModelBank::modelCount; ++model) {
            for (int corner = 0; corner < 64; ++corner) {
                const auto knob = [corner](int i) { return float(corner >> i & 1); };
                ModelSettings settings{knob(0), knob(1), knob(2), knob(3), knob(4), knob(5)};
                RealtimeGuard guard;
                bank->select(rate, model, corner % 3 == 0 ? 1.0f : 0.3f);
                float highest = 0.0f;
                for (const float frequency :
                     {0.0f, 0.01f, 20.0f, 440.0f, 5000.0f, 11000.0f, 16000.0f, 20000.0f}) {
                    settings.frequency = frequency;
                    settings.noteStart = frequency == 0.0f || frequency == 440.0f;
                    bank->update(settings);
                    for (int i = 0; i < 600; ++i) {
                        float left = 0.0f, right = 0.0f;
                        const float mono = bank->tick(frequency, left, right);
                        highest = std::max({highest, std::abs(mono), std::abs(left), std::abs(right)});
                        if (!std::isfinite(mono + left + right)) highest = INFINITY;
                    }
                }
                ASSERT_LT(highest, 1000.0f) << "model " << model << ", knobs " << corner << ", rate " << rate;
                ASSERT_EQ(guard.violations(), 0) << guard.firstViolation();
            }
        }
    }
}

// Unlike the stretched and the noisy ones, these sound at the pitch that they are given.
TEST(OscillatorModelBank, PlaysInTune) {
    const struct {
        const char* name;
        int32_t model;
        ModelSettings settings;
    } cases[] = {
        {"waveshaper, its sine", Waveshaper, {0.5f, 0.5f, 0.5f, 1.0f, 0.5f, 0.0f}},
        {"waveshaper, shaped", Waveshaper, {0.5f, 0.5f, 0.0f, 1.0f, 0.0f, 1.0f}},
        {"3 operators, unmodulated", ThreeOperatorFm, {0.5f, 0.0f, 0.5f, 0.0f, 0.0f, 1.0f}},
        {"formant", Formant, {0.0f, 0.0f, 1.0f, 0.0f, 0.0f, 0.0f}},
        {"electric", Electric, {0.5f, 0.5f, 0.5f, 0.5f, 0.0f, 0.0f}},
        {"feedback", Feedback, {0.5f, 0.5f, 0.5f, 0.0f, 0.0f, 1.0f}},
        {"additive", Additive, {0.0f, 0.5f, 1.0f, 0.5f, 0.0f, 0.0f}},
        {"organ", Organ, {1.0f, 0.5f, 0.0f, 0.5f, 0.5f, 0.5f}},
        {"physical", Physical, {0.0f, 1.0f, 0.9f, 1.0f, 0.5f, 0.0f}},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        ModelSettings settings = test.settings;
        settings.frequency = 400.0f;
        setWhiteNoiseState(1);
        const Sides out = play(test.model, settings, 24000);
        const double note = levelAt(out.mono, 400.0);
        EXPECT_GT(note, 0.01);
        for (const double beside : {370.0, 430.0, 600.0})
            EXPECT_LT(levelAt(out.mono, beside), 0.4 * note) << beside;
    }
}

TEST(OscillatorModelBank, PhysicalIsInTuneOnLowAndHighKeys) {
    for (const float hz : {110.0f, 440.0f, 1760.0f, 3520.0f}) {
        const auto wave = play(Physical, {0.0f, 0.5f, 1.0f, 0.5f, 0.5f, 0.0f, hz}, 96000).mono;
        for (const double cents : {-20.0, 20.0})
            EXPECT_GT(levelAt(wave, hz), 2.0 * levelAt(wave, hz * std::exp2(cents / 1200.0))) << hz;
    }
}

TEST(OscillatorModelBank, OrganGatesItsPartials) {
    ModelSettings settings{1.0f, 1.0f, 1.0f, 1.0f, 0.0f, 0.5f, 200.0f};
    const auto lowest = play(Organ, settings, 24000).mono;
    EXPECT_NEAR(levelAt(lowest, 200.0), 0.2, 0.005);
    for (const double ratio : {1.5, 3.0, 8.0}) EXPECT_LT(levelAt(lowest, 200.0 * ratio), 0.001) << ratio;
    settings.p5 = 1.0f;
    const auto highest = play(Organ, settings, 24000).mono;
    EXPECT_NEAR(levelAt(highest, 1600.0), 0.2, 0.005);
    for (const double ratio : {1.5, 3.0, 6.0}) EXPECT_LT(levelAt(highest, 200.0 * ratio), 0.001) << ratio;
}

TEST(OscillatorModelBank, ThreeOperatorFmLeavesHighNotesUnmodulated) {
    ModelSettings settings{0.5f, 1.0f, 0.5f, 1.0f, 0.0f, 1.0f, 6000.0f};  // 43 semitones above 500 Hz
    EXPECT_NEAR(levelAt(play(ThreeOperatorFm, settings, 4800).mono, 6000.0), 0.7, 0.01);
    settings.frequency = 500.0f;
    EXPECT_LT(levelAt(play(ThreeOperatorFm, settings, 4800).mono, 500.0), 0.5);
}

// Two voices sit on one side each; with all six there are three a side.
TEST(OscillatorModelBank, PolySpreadsItsVoices) {
    for (const int32_t model : {PolySaw, PolySquare}) {
        const Sides out = play(model, {0.0f, 0.0f, 0.0f, 0.0f, 0.0f, 0.0f, 400.0f}, 24000);
        EXPECT_GT(levelAt(out.left, 400.0), 0.2);
        EXPECT_GT(levelAt(out.right, 400.0), 0.2);
        const Sides spread = play(model, {1.0f, 1.0f, 0.0f, 0.0f, 0.0f, 0.0f, 400.0f}, 24000);
        EXPECT_LT(levelAt(spread.left, 400.0), 0.2);
        EXPECT_GT(levelAt(spread.left, 400.0 * (2 * 0.9715319 - 1)), 0.1);
    }
}

TEST(OscillatorModelBank, FeedbackRingsOnIntoTheNextNote) {
    const auto bank = std::make_unique<OscillatorModelBank>();
    const ModelSettings settings{0.5f, 0.5f, 0.5f, 1.0f, 1.0f, 0.0f, 100.0f};
    const auto fresh = play(*bank, Feedback, settings, 5000).mono;
    const auto next = play(*bank, Feedback, settings, 5000).mono;
    EXPECT_NE(fresh, next);
}

TEST(OscillatorModelBank, KeepsItsModelWhenThereIsNoSuchNumber) {
    const auto bank = std::make_unique<OscillatorModelBank>();
    const ModelSettings settings{0.5f, 0.0f, 0.5f, 0.0f, 0.0f, 1.0f, 400.0f};
    const auto fm = play(*bank, ThreeOperatorFm, settings, 100).mono;
    for (const int32_t nothing : {-1, 11}) {
        bank->select(48000.0f, nothing, 0.0f);
        float left = 0.0f, right = 0.0f;
        EXPECT_NEAR(bank->tick(400.0f, left, right), fm.back(), 0.1f);
    }
}
