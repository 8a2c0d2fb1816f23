/*
 * Compares designed Chebyshev low-passes with known values, first in the frequency response and
 * then in the samples that the running cascade produces. The same filter object is designed again
 * and again, so a design must not depend on the one before.
 */
#include <gtest/gtest.h>

#include "fixed_block_fx/cascade/CascadeFilter.h"
#include "tests/support/Signals.h"

using namespace Zel::FixedBlock;

// The expected values come from an independent implementation of the design.
TEST(CascadeFilter, HasTheResponseOfAChebyshevTypeIILowpass) {
    const double frequencies[] = {0, 18000, 19500, 20000, 20700, 21000};
    // The cutoff is where the stop band begins, not the -3 dB point: 60 dB at 20700 Hz gives
    // 0.001, and 20 dB at 20000 Hz gives 0.1.
    const struct {
        int32_t order;
        double stopBandDb, cutoffHz, magnitudes[6];
    } designs[] = {{8, 60, 20700, {1, 0.9999992643, 0.9964889026, 0.7956230402, 0.001, 0.0006721304}},
                   {6, 20, 20000, {1, 0.9999760174, 0.9541196430, 0.1, 0.0409808281, 0.0997842912}}};
    CascadeFilter filter;
    for (const auto& design : designs) {
        filter.designChebyshevLowpass(design.order, 40.0, 0.1);  // must not stay in the prototype's cache
        filter.designChebyshevLowpass(design.order, design.stopBandDb, design.cutoffHz / 44100.0);
        for (int i = 0; i < 6; ++i)
            EXPECT_NEAR(std::abs(filter.response(frequencies[i] / 44100.0)), design.magnitudes[i], 1e-9);
    }
}

TEST(CascadeFilter, RunsAnOddOrderOnAnImpulse) {
    CascadeFilter filter;
    filter.designChebyshevLowpass(3, 30.0, 0.1);
    MonoBlock block = {1.0f};
    runCascadeBlock(filter, filter.channels[0], block);
    expectWindow(std::span(block).first(4), {0.0256507426f, 0.0478745141f, 0.0511252758f, 0.0682271099f},
                 1e-6f);
}
