#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "tests/support/RealtimeGuard.h"
#include "tests/support/Signals.h"

// What the tests of the reverb tails share. A tail is run by run(tail, left, right, count).

inline std::vector<int> positions(const std::vector<float>& signal) {
    std::vector<int> positions;
    for (size_t i = 0; i < signal.size(); ++i) {
        if (std::abs(signal[i]) > 1e-6f) positions.push_back(int(i));
    }
    return positions;
}

// Half a second of noise, then silence: the tail must be weaker at its end than at its start.
template <class Tail, class Run>
void expectItDiesAway(const Run& run) {
    for (float rate : {22050.0f, 48000.0f}) {
        for (int settings = 0; settings < 8; ++settings) {
            Tail tail;
            tail.prepare(rate);
            tail.setDecay(settings & 1 ? 1.0f : 0.3f);
            tail.setLowDecay(settings & 2 ? 1.0f : 0.0f);
            tail.setHighDecay(settings & 4 ? 1.0f : 0.0f);
            const auto halfSecond = size_t(rate * 0.5f);
            const auto loudnessAfter = [&](Stereo signal) {
                run(tail, signal.left.data(), signal.right.data(), int32_t(halfSecond));
                return rmsOf(signal.left) + rmsOf(signal.right);
            };
            loudnessAfter(noiseSignal(halfSecond, 1.0f));
            const float start = loudnessAfter(Stereo(halfSecond));
            for (int i = 0; i < 4; ++i) loudnessAfter(Stereo(halfSecond));
            EXPECT_LT(loudnessAfter(Stereo(halfSecond)), start) << rate << " Hz, settings " << settings;
        }
    }
}

// On a constant input, a change of the room pulls the output down to nothing and up again without a jump.
template <class Tail, class Run>
void expectAFadeOnChange(const Run& run) {
    Tail tail;
    tail.setDecay(0.0f);
    tail.setDeferred(false);
    tail.setDensity(0.0f);
    tail.setDeferred(true);
    Stereo before(44100, 1.0f);
    run(tail, before.left.data(), before.right.data(), 44100);

    Stereo signal(12000, 1.0f);
    RealtimeGuard guard;
    tail.setRoomSize(0.5f);
    for (int32_t at = 0; at < 12000; at += 100) run(tail, &signal.left[at], &signal.right[at], 100);
    EXPECT_EQ(guard.violations(), 0) << guard.firstViolation();

    const float level = before.left.back();
    EXPECT_NEAR(signal.left[99], level, 1e-3f);
    EXPECT_NEAR(signal.left[990], 0.0f, 1e-3f);  // after 884 frames of fading
    EXPECT_NEAR(signal.left.back(), level, 1e-3f);
    for (size_t i = 1; i < signal.left.size(); ++i) {
        ASSERT_NEAR(signal.left[i], signal.left[i - 1], level * 0.05f) << i;
    }
}
