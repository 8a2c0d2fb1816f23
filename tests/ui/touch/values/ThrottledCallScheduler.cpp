/*
 * Checks that calls in quick succession shrink to the first, made at once, and the latest, made
 * later.
 */
#include <gtest/gtest.h>

#include "tests/support/ui/TestWindow.h"
#include "ui/touch/values/ThrottledCallScheduler.h"

namespace Zel {
namespace {

TEST(ThrottledCallScheduler, RunsTheFirstAndTheLastCallOfABurst) {
    const HeadlessGui gui;
    ThrottledCallScheduler scheduler;
    std::string log;
    for (const char name : std::string("abcd")) scheduler.schedule(0.02f, [&log, name] { log += name; });
    EXPECT_EQ(log, "a");
    ASSERT_TRUE(gui.runUntil([&] { return log.size() > 1; }));
    EXPECT_EQ(log, "ad");

    // Waiting 30 ms outlasts the interval of 20, so the next call runs at once again.
    gui.runFor(30);
    scheduler.schedule(0.02f, [&] { log += 'e'; });
    EXPECT_EQ(log, "ade");
}

TEST(ThrottledCallScheduler, ADeferredCallMayDeleteIt) {
    const HeadlessGui gui;
    auto scheduler = std::make_unique<ThrottledCallScheduler>();
    scheduler->schedule(0.01f, [] {});
    // The first call used up the immediate run, so this one is deferred and destroys the scheduler
    // from inside its own callback.
    scheduler->schedule(0.01f, [&] { scheduler.reset(); });
    EXPECT_TRUE(gui.runUntil([&] { return !scheduler; }));
}

}  // namespace
}  // namespace Zel
