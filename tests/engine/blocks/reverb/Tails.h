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

// A room that changes all the time keeps its level and has no jumps.
template <class Tail, class Run>
void expectItGlides(const Run& run) {
    Tail tail;
    tail.setDecay(0.5f);
    const auto play = [&](Stereo signal, bool moves) {
        RealtimeGuard guard;
        for (int32_t at = 0; at < int32_t(signal.size()); at += 100) {
            if (moves) tail.setRoomSize(1.0f - 0.5f * float(at) / float(signal.size()));
            if (moves) tail.setDensity(0.5f + 0.5f * float(at) / float(signal.size()));
            run(tail, &signal.left[at], &signal.right[at], 100);
        }
        EXPECT_EQ(guard.violations(), 0) << guard.firstViolation();
        return signal;
    };
    play(noiseSignal(88200), false);
    const float still = rmsOf(play(noiseSignal(88200), false).left);
    EXPECT_GT(rmsOf(play(noiseSignal(88200), true).left), 0.6f * still);

    play(sineWave(50.0, 88200), true);
    const std::vector<float> moving = play(sineWave(50.0, 88200), true).left;
    for (size_t i = 1; i < moving.size(); ++i) ASSERT_NEAR(moving[i], moving[i - 1], 0.02f) << i;
}
