/*
 * Checks the passing of objects from a message thread to an audio thread that must not free
 * memory. publish offers a new object, adopt makes the newest one current, and collect, called on
 * the publishing side, frees what was replaced. Counting the living objects shows when each one
 * goes.
 */
#include "engine/util/Handover.h"

#include <gtest/gtest.h>

#include <thread>

#include "tests/support/RealtimeGuard.h"

using Zel::H3M::Handover;

namespace {

struct Counted {
    explicit Counted(int number) : number(number) { ++alive; }
    // The number drops below any published one, so that the threaded test may notice an object
    // used after its end. The counter is atomic because two threads are involved.
    ~Counted() {
        number = -1;
        --alive;
    }
    int number;
    static inline std::atomic<int> alive = 0;
};

}  // namespace

TEST(Handover, FreesOnTheMessageThreadWhatNobodyUses) {
    {
        Handover<Counted> handover(std::make_unique<Counted>(0));
        handover.publish(std::make_unique<Counted>(1));
        handover.publish(std::make_unique<Counted>(2));  // 1 was never seen
        // Publishing 2 frees 1 at once, which leaves 0, still current, and 2.
        EXPECT_EQ(Counted::alive, 2);
        EXPECT_TRUE(handover.isPending());

        {
            RealtimeGuard guard;
            handover.adopt([](const Counted& previous) { EXPECT_EQ(previous.number, 0); });
            EXPECT_EQ(guard.violations(), 0);
        }
        EXPECT_EQ(handover.get().number, 2);
        EXPECT_FALSE(handover.isPending());
        // Object 0 has been replaced but must outlive adopt, since freeing it there would happen
        // on the audio thread.
        EXPECT_EQ(Counted::alive, 2);
        handover.collect();
        EXPECT_EQ(Counted::alive, 1);
    }
    EXPECT_EQ(Counted::alive, 0);
}

TEST(HandoverThreads, AudioNeverSeesAFreedObject) {
    Handover<Counted> handover(std::make_unique<Counted>(0));
    std::atomic<bool> done = false;
    std::thread audio([&] {
        int newest = 0;
        while (!done) {
            handover.adopt([&](const Counted& previous) { EXPECT_EQ(previous.number, newest); });
            // Numbers may be skipped when several are published between two calls, but they must
            // not go backwards.
            EXPECT_GE(handover.get().number, newest);
            newest = handover.get().number;
        }
    });
    for (int number = 1; number <= 20000; ++number) {
        handover.publish(std::make_unique<Counted>(number));
        if (number % 3 == 0) handover.collect();
    }
    done = true;
    audio.join();
    // The audio thread may have stopped before seeing the last object. Once it has joined, this
    // thread can adopt in its place.
    handover.adopt([](const Counted&) {});
    handover.collect();
    EXPECT_EQ(handover.get().number, 20000);
    EXPECT_EQ(Counted::alive, 1);
}
