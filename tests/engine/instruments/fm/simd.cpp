// The FM instrument sounds the same on every processor.
#include <gtest/gtest.h>

#include "engine/blocks/maths/WideSimd.h"
#include "engine/core/Noise.h"
#include "tests/support/SynthOnBench.h"

using namespace Zel::H3M;

namespace {

// The voices grow one by one beyond a full group, in blocks that split the control ticks unevenly.
std::vector<float> playGrowingChord(const std::string& filterMode, float algorithm) {
    setWhiteNoiseState(1);
    SynthOnBench synth("VO6",
                       "<Polyphony>32</Polyphony><Op1Sustain>1</Op1Sustain><Op3Level>0.5</Op3Level>"
                       "<Op4Level>0.5</Op4Level><Feedback>0.5</Feedback><FiltCutoff>0.7</FiltCutoff>"
                       "<FiltMode>" +
                           filterMode + "</FiltMode>");
    synth.set("Algorithm", algorithm);
    std::vector<float> output;
    for (int32_t key = 40; key < 60; ++key) {
        synth.dsp->handleEvent(H3Event::noteOn(key, 100));
        const Stereo sound = synth.play(300, 77);
        output.insert(output.end(), sound.left.begin(), sound.left.end());
        output.insert(output.end(), sound.right.begin(), sound.right.end());
    }
    return output;
}

}  // namespace

TEST(VO6, GivesTheSameBitsWithAndWithoutAvx2) {
    if (!usesAvx2) GTEST_SKIP() << "This processor has no AVX2.";
    for (const char* filterMode : {"Off", "LP12", "LP24", "BP12", "HP12"}) {
        for (const float algorithm : {0.0f, 0.15f, 0.7f, 1.0f}) {
            const std::vector<float> wide = playGrowingChord(filterMode, algorithm);
            usesAvx2 = false;
            const std::vector<float> narrow = playGrowingChord(filterMode, algorithm);
            usesAvx2 = true;
            EXPECT_GT(peakOf(wide), 0.001f);
            EXPECT_TRUE(wide == narrow) << filterMode << ", algorithm at " << algorithm;
        }
    }
}
