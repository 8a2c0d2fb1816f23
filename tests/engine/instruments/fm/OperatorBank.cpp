#include "engine/instruments/fm/OperatorBank.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "tests/support/Signals.h"

using namespace Zel::H3M;

namespace {

constexpr double rate = 48000.0;
constexpr size_t second = 48000;

// All carriers of one voice, mixed. Frequencies are in Hz.
struct Voice {
    explicit Voice(int32_t algorithm) : algorithm(fmAlgorithms[algorithm - 1]) {}

    Voice& set(int32_t number, double hz, float gain) {
        bank.setFrequency(number - 1, float(hz / rate));
        bank.setGain(number - 1, gain, 0);
        return *this;
    }
    std::vector<float> render(size_t frames = second) {
        std::vector<float> output(frames);
        OperatorBank* const banks[] = {&bank};
        for (size_t start = 0; start < frames; start += OperatorBank::longestChunk) {
            const auto count = int32_t(std::min(frames - start, size_t(OperatorBank::longestChunk)));
            OperatorBank::Sound sound[1];
            OperatorBank::render(banks, algorithm, 1, count, sound);
            for (int32_t index = 0; index < OperatorBank::operatorCount; ++index)
                for (int32_t i = 0; i < count; ++i)
                    if (bank.sounded(index) && algorithm.carriers >> index & 1)
                        output[start + size_t(i)] += sound[0][index][i];
        }
        return output;
    }

    OperatorBank bank;
    const FmAlgorithm& algorithm;
};

double inDb(double gain) {
    return 20.0 * std::log10(std::max(gain, 1e-10));
}

}  // namespace

TEST(OperatorBank, IsAPureSineWithoutModulators) {
    const std::vector<float> output = Voice(8).set(1, 750.0, 1.0f).render();
    double largest = 0.0;
    for (size_t i = 0; i < output.size(); ++i)
        largest =
            std::max(largest, std::abs(output[i] - std::sin(2.0 * std::numbers::pi * double(i) / 64.0)));
    EXPECT_LT(largest, 1e-6);
}

// A modulator of gain g makes partials as loud as the Bessel functions of 4 pi g.
TEST(OperatorBank, MakesThePartialsOfTheory) {
    for (const float gain : {0.05f, 0.2f, 0.5f}) {
        const std::vector<float> output = Voice(1).set(1, 6000.0, 1.0f).set(2, 500.0, gain).render();
        for (int partial = -10; partial <= 10; ++partial) {
            const double expected =
                std::cyl_bessel_j(double(std::abs(partial)), 4.0 * std::numbers::pi * double(gain));
            EXPECT_NEAR(amplitudeAt(output, 6000.0 + 500.0 * partial, rate), std::abs(expected), 1e-4)
                << "partial " << partial << " at gain " << gain;
        }
    }
}

// Each operator has a frequency of its own: which modulates which shows in the sums and differences.
TEST(OperatorBank, WiresEachAlgorithm) {
    constexpr double hz[] = {5000.0, 1700.0, 730.0, 310.0};
    const struct {
        const char* modulators[4];  // what modulates each operator
        const char* carrierNumbers;
    } expected[] = {{{"2", "3", "4", ""}, "1"}, {{"2", "34", "", ""}, "1"}, {{"24", "3", "", ""}, "1"},
                    {{"23", "", "4", ""}, "1"}, {{"2", "", "4", ""}, "13"}, {{"4", "4", "4", ""}, "123"},
                    {{"", "", "4", ""}, "123"}, {{"", "", "", ""}, "1234"}};
    for (int number = 1; number <= fmAlgorithmCount; ++number) {
        for (int carrier = 1; carrier <= 4; ++carrier) {
            const auto& [modulators, carrierNumbers] = expected[number - 1];
            const bool isExpectedCarrier =
                std::string_view(carrierNumbers).find(char('0' + carrier)) != std::string_view::npos;
            const std::vector<float> alone = Voice(number).set(carrier, hz[carrier - 1], 0.5f).render();
            EXPECT_NEAR(amplitudeAt(alone, hz[carrier - 1], rate), isExpectedCarrier ? 0.5 : 0.0, 1e-4);
            for (int other = 1; other <= 4; ++other) {
                if (other == carrier || !isExpectedCarrier) continue;
                const std::vector<float> both = Voice(number)
                                                    .set(carrier, hz[carrier - 1], 0.5f)
                                                    .set(other, hz[other - 1], 0.05f)
                                                    .render();
                const double sum = amplitudeAt(both, hz[carrier - 1] + hz[other - 1], rate);
                const bool isModulated = std::string_view(modulators[carrier - 1]).find(char('0' + other)) !=
                                         std::string_view::npos;
                EXPECT_EQ(sum > 0.1, isModulated)
                    << "algorithm " << number << ", " << other << " > " << carrier;
            }
        }
    }
}

TEST(OperatorBank, FeedbackMakesASaw) {
    Voice voice(8);
    voice.set(4, 375.0, 1.0f).bank.setFeedback(1.0f, 0);
    const std::vector<float> output = voice.render();
    const double first = amplitudeAt(output, 375.0, rate);
    for (const int partial : {2, 3, 4, 5}) {
        const double level = inDb(amplitudeAt(output, 375.0 * partial, rate) / first);
        EXPECT_NEAR(level, inDb(1.0 / partial), 4.0) << "partial " << partial;
    }
    EXPECT_LT(inDb(amplitudeAt(output, 375.0 * 2.5, rate)), -60.0) << "and no noise";
}

// Voices share the lanes of the feedback: each sounds as it does alone, however the chunks fall.
TEST(OperatorBank, SoundsTheSameAloneAndInAGroup) {
    constexpr int32_t count = 15;
    OperatorBank together[count], alone[count];
    OperatorBank* banks[count];
    for (int32_t voice = 0; voice < count; ++voice) {
        banks[voice] = &together[voice];
        for (OperatorBank* bank : {&together[voice], &alone[voice]}) {
            for (int32_t index = 0; index < 4; ++index) {
                bank->setFrequency(index, 0.004f * float(voice + index + 1));
                bank->setGain(index, 0.3f, 0);
                bank->setGain(index, 0.1f, 96);
            }
            bank->setFeedback(voice == 2 ? 0.0f : 0.05f * float(voice), 0);
        }
    }
    for (const int32_t frames : {32, 1, 7, 24, 32}) {
        OperatorBank::Sound sounds[count], single;
        OperatorBank::render(banks, fmAlgorithms[1], 4, frames, sounds);
        for (int32_t voice = 0; voice < count; ++voice) {
            OperatorBank* const bank[] = {&alone[voice]};
            OperatorBank::render(bank, fmAlgorithms[1], 4, frames, &single);
            for (int32_t i = 0; i < frames; ++i) ASSERT_EQ(sounds[voice][0][i], single[0][i]);
        }
    }
}
