/*
 * Renders the impulse response of a SpringTank in blocks of 1, 13 and 64 samples and expects
 * exactly the samples of a reference made in blocks of 64 without AVX2.
 */
#include "engine/effects/reverb/SpringTank.h"

#include <gtest/gtest.h>

#include "engine/blocks/maths/WideSimd.h"

using namespace Zel::H3M;

namespace {

std::vector<float> impulseResponse(float sampleRate, int32_t blockSize) {
    constexpr int32_t frames = 9000;
    SpringTank tank;
    tank.prepare(sampleRate);
    tank.set(2.0f, 0.5f, 0.0f, 0.4f);
    tank.settle();
    std::vector<float> left(frames), right(frames);
    left[0] = 1.0f;
    // Works in place. The last block is shorter where the size doesn't divide 9000: 64 leaves 40.
    for (int32_t done = 0; done < frames; done += blockSize)
        tank.process(left.data() + done, right.data() + done, std::min(blockSize, frames - done), 0.001f);
    return left;
}

}  // namespace

TEST(SpringTank, GivesTheSameBitsAtAnyBlockSizeWithAndWithoutAvx2) {
    for (const float sampleRate : {8000.0f, 48000.0f, 96000.0f}) {
        // The switch is global, so the old value is put back before the comparisons. On a machine
        // without AVX2 these compare block sizes only.
        const bool hasAvx2 = usesAvx2.exchange(false);
        const std::vector<float> expected = impulseResponse(sampleRate, 64);
        usesAvx2 = hasAvx2;
        for (const int32_t blockSize : {1, 13, 64})
            EXPECT_TRUE(impulseResponse(sampleRate, blockSize) == expected)
                << sampleRate << ", " << blockSize;
    }
}
