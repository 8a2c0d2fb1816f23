#include "engine/blocks/filters/StateVariableFilter.h"

#include <gtest/gtest.h>

#include "tests/support/Response.h"

using namespace Zel::H3M;

namespace {
double gainOf(StateVariableFilter::Mode mode, double frequency) {
    StateVariableFilter filter;
    filter.setMode(mode);
    filter.setFrequencyAndResonance(0.02f, 0.3f);
    return gainAt(frequency, [&](float x) {
        return mode == StateVariableFilter::SteepLowpass ? filter.tickTwoStage(1, x) : filter.tick(1, x);
    });
}
}  // namespace

TEST(StateVariableFilter, ModesPassTheirPartOfTheSpectrum) {  // its cutoff is at 0.01 cycles per sample
    EXPECT_NEAR(inDb(gainOf(StateVariableFilter::Lowpass, 0.0005)), 0.0, 0.1);
    EXPECT_LT(inDb(gainOf(StateVariableFilter::Lowpass, 0.2)), -45.0);
    EXPECT_LT(inDb(gainOf(StateVariableFilter::SteepLowpass, 0.2)), -70.0);
    EXPECT_NEAR(inDb(gainOf(StateVariableFilter::Highpass, 0.2)), 0.0, 1.0);
    EXPECT_LT(inDb(gainOf(StateVariableFilter::Highpass, 0.0005)), -50.0);
    EXPECT_GT(gainOf(StateVariableFilter::Bandpass, 0.01), 4 * gainOf(StateVariableFilter::Bandpass, 0.001));
    EXPECT_GT(gainOf(StateVariableFilter::Bandpass, 0.01), 4 * gainOf(StateVariableFilter::Bandpass, 0.1));
}

TEST(StateVariableFilter, TheSecondOutputIsTheFirstStageOrTheInput) {
    const auto secondGainInDb = [](StateVariableFilter::Mode mode) {
        StateVariableFilter filter;
        filter.setMode(mode);
        filter.setFrequencyAndResonance(0.02f, 0.3f);
        return inDb(gainAt(0.2, [&](float x) {
            filter.tickTwoStage(1, x);
            return filter.getSecondOutput(1);
        }));
    };
    EXPECT_NEAR(secondGainInDb(StateVariableFilter::SteepLowpass),
                inDb(gainOf(StateVariableFilter::Lowpass, 0.2)), 1.0);
    EXPECT_NEAR(secondGainInDb(StateVariableFilter::Lowpass), -6.0, 0.1);
}

TEST(StateVariableFilter, StaysInBoundsAtEverySetting) {
    for (const auto mode :
         {StateVariableFilter::SteepLowpass, StateVariableFilter::Lowpass, StateVariableFilter::SteepBandpass,
          StateVariableFilter::Bandpass, StateVariableFilter::Highpass}) {
        for (const float cutoff : {0.0f, 0.001f, 0.1f, 0.3f, 0.45f, 0.7f, 1.0f}) {
            for (const float resonance : {0.0f, 0.5f, 0.9f, 1.0f}) {
                StateVariableFilter filter;
                filter.setMode(mode);
                float loudest = 0.0f;
                for (int i = 0; i < 20000; ++i) {
                    if (i % 44 == 0) filter.setFrequencyAndResonance(cutoff, resonance);
                    const float x = i * 7919 % 1000 < 500 ? 1.0f : -1.0f;
                    loudest =
                        std::max(loudest, std::abs(mode % 3 ? filter.tick(0, x) : filter.tickTwoStage(0, x)));
                }
                EXPECT_LT(loudest, 50.0f) << mode << " " << cutoff << " " << resonance;
            }
        }
    }
}
