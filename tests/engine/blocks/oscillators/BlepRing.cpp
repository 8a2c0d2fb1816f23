#include "engine/blocks/oscillators/BlepRing.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

using namespace Zel::H3M;

namespace {

std::vector<float> readStep(float offset, float height) {
    BlepRing ring;
    for (int i = 0; i < 11; ++i) ring.read();  // so that the step crosses the ring's end
    ring.addStep(offset, height);
    std::vector<float> increments;
    for (int i = 0; i < 20; ++i) increments.push_back(ring.read());
    return increments;
}

}  // namespace

TEST(BlepRing, PutsAStepEightSamplesAhead) {
    EXPECT_NEAR(readStep(0.0f, 2.0f)[8], 2 * 0.908f, 1e-3f);
    EXPECT_NEAR(readStep(1.0f, 2.0f)[7], 2 * 0.908f, 1e-3f);
    const auto halfway = readStep(0.5f, 1.0f);
    EXPECT_NEAR(halfway[7], 0.6324f, 1e-3f);
    EXPECT_NEAR(halfway[8], 0.6166f, 1e-3f);
    EXPECT_EQ(halfway[16], 0.0f);
}

TEST(BlepRing, ClampsOffsetsToOneSample) {
    EXPECT_EQ(readStep(7.0f, 1.0f), readStep(1.0f, 1.0f));
    EXPECT_EQ(readStep(-7.0f, 1.0f), readStep(0.0f, 1.0f));
    EXPECT_EQ(readStep(std::nanf(""), 1.0f), readStep(0.0f, 1.0f));
}

TEST(BlepRing, ReturnsHowMuchOfAStepItAdds) {
    for (const float offset : {0.0f, 0.3f, 0.999f, 1.0f}) {
        BlepRing ring;
        EXPECT_NEAR(ring.addStepSum(offset, 2.0f), 2 * 0.97512f, 5e-5f);
        float sum = 0.0f;
        for (int i = 0; i < 16; ++i) sum += ring.read();
        EXPECT_NEAR(sum, 2 * 0.97512f, 5e-5f);
    }
}
