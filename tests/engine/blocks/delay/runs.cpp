// Working on runs of frames gives the same bits as working frame by frame.
#include <gtest/gtest.h>

#include "engine/blocks/delay/CrossfadedTaps.h"
#include "engine/blocks/reverb/FourDiffusers.h"
#include "engine/core/Noise.h"

using namespace Zel::H3M;

// The rings wrap, and the delays crossfade and are forgotten, at all places within a run.
TEST(CrossfadedTaps, ReadsRunsAsItReadsFrames) {
    // The two rings and two taps get the same settings and the same input. Index 0 goes frame by
    // frame and index 1 goes in runs, so a mismatch below comes from the way of working and not
    // from the data.
    DelayRing rings[2];  // for frames, and for runs
    CrossfadedTaps<1> taps[2];
    for (DelayRing& ring : rings) ring.prepare(211);
    for (auto& tap : taps) tap.prepare(2000.0f);
    SimpleNoise noise;
    for (int32_t run = 0; run < 5000; ++run) {
        for (auto& tap : taps) {
            if (run % 40 == 0) tap.set(0, run * 7 % 141);
            if (run % 333 == 0) tap.forget();
        }
        // The run is cut to what the tap allows for the lowest shift, -5, and to 64 frames, the
        // size of the buffers below. Run 0 asks for 1 frame, run 63 for 64.
        const int32_t frames = std::min(1 + run % 64, taps[1].getLongestRun(-5.0f));
        float input[64], shifts[64], ahead[64], shifted[64], behind[64];
        for (int32_t i = 0; i < frames; ++i) {
            input[i] = noise.nextBipolar();
            shifts[i] = 5.0f * noise.nextBipolar();
        }
        // Both reads ahead come before the push, because in the loop below a frame is read before
        // its own input enters the ring. The read behind follows the push but precedes the
        // advance, so it still starts from the tap's old position.
        taps[1].readAhead(0, rings[1], ahead, frames);
        taps[1].readAhead(0, rings[1], shifts, shifted, frames);
        rings[1].pushRun(input, frames);
        taps[1].readBehind(0, rings[1], behind, frames);
        taps[1].advance(frames);
        for (int32_t i = 0; i < frames; ++i) {
            ASSERT_EQ(ahead[i], taps[0].read(0, rings[0])) << "run " << run;
            ASSERT_EQ(shifted[i], taps[0].read(0, rings[0], shifts[i])) << "run " << run;
            rings[0].push(input[i]);
            taps[0].next();
            ASSERT_EQ(behind[i], taps[0].read(0, rings[0])) << "run " << run;
        }
    }
}

TEST(AllpassDiffuser, SoundsTheSameByFramesByRunsAndSideBySide) {
    AllpassDiffuser byFrames, byRuns;
    std::array<AllpassDiffuser, 4> four;
    constexpr AllpassDiffuser::Values delays = {0, 2, 17, 63, 100, 126};
    for (AllpassDiffuser* line : {&byFrames, &byRuns, &four[0], &four[1], &four[2], &four[3]}) {
        for (int stage = 0; stage < AllpassStages::stageCount; ++stage) line->setLongestDelay(stage, 127);
        line->setDelays(delays);
        line->setCoefficients({0.6f, 0.6f, 0.6f, 0.6f, 0.6f, 0.6f});
    }
    SimpleNoise noise;
    for (int32_t run = 0; run < 200; ++run) {
        // A new view of the same four diffusers is built for a run of 1 to 64 frames, so their
        // state must carry over from one view to the next. The loop uses the length the view
        // reports rather than the one asked for.
        const FourDiffusers sideBySide(four, 1 + run % 64);
        std::vector<float> samples, expected;
        for (int32_t i = 0; i < sideBySide.getLength(); ++i) {
            samples.push_back(noise.nextBipolar());
            expected.push_back(byFrames.process(samples.back()));
            // The four lanes get the same input, and run % 4 picks the lane that is compared: run
            // 5 checks lane 1.
            ASSERT_EQ(sideBySide.process(i, broadcast(samples.back())).end[run % 4], expected.back());
        }
        // This overwrites the samples with the output, so it has to wait until the loop above has
        // used them as input.
        byRuns.processRun(samples.data(), sideBySide.getLength());
        ASSERT_EQ(samples, expected);
    }
}
