/*
 * Checks that a value written by one thread reaches another undamaged, with newer values allowed
 * to replace unread ones.
 */
#include "engine/util/LatestValue.h"

#include <gtest/gtest.h>

#include <thread>

using namespace Zel::H3M;

TEST(LatestValueThreads, ArrivesWholeAndInOrder) {
    struct Pair {
        int first = 0;
        int second = 0;
    };
    constexpr int last = 100000;
    LatestValue<Pair> value;
    std::thread writer([&] {
        // The second number mirrors the first, so a mix of two writes would break the pair.
        // Starting at 1 keeps each write distinct from the initial 0.
        for (int i = 1; i <= last; ++i) value.write({i, -i});
    });
    int seen = 0;
    // The loop ends only when the very last value arrives, so that one must not be lost.
    while (seen < last) {
        if (!value.update()) continue;
        const Pair pair = value.get();
        EXPECT_EQ(pair.first, -pair.second);
        EXPECT_GT(pair.first, seen);
        seen = pair.first;
    }
    writer.join();
    EXPECT_FALSE(value.update());
}
