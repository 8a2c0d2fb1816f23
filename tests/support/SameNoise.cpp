#include <gtest/gtest.h>

#include "engine/core/Noise.h"

namespace {

// A test hears the same noise each time it runs, and so never fails at random. Threads that it starts have
// noise of their own.
struct SameNoise final : testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override { Zel::H3M::setWhiteNoiseState(1); }
};

[[maybe_unused]] const bool listens =
    (testing::UnitTest::GetInstance()->listeners().Append(new SameNoise), true);

}  // namespace
