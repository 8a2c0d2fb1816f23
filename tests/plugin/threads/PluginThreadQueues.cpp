/*
 * Checks how calls pass between the message thread and the audio side, which is whichever thread
 * holds an AudioSide at the time. Calls for the audio side wait for serviceAudioSide(), and those
 * queued for the message thread wait for processAll(), which also frees what the audio side has
 * finished with. The owner given with a call lets cancel() withdraw it. Further tests build on
 * this with objects that cancel in their destructors, a thread that stands in while no blocks
 * come, and a value shared with a control.
 */
#include "plugin/threads/PluginThreadQueues.h"

#include <gtest/gtest.h>

#include <atomic>
#include <memory>
#include <thread>
#include <vector>

#include "plugin/threads/AudioSideThread.h"
#include "plugin/threads/AudioThreadForwardingPropertyValueConnector.h"
#include "plugin/threads/ThreadEnqueuer.h"
#include "tests/support/RealtimeGuard.h"

using namespace Zel;
using AudioSide = PluginThreadQueues::AudioSide;

namespace {

// The test's own thread is the message thread.
class Queues : public testing::Test {
protected:
    const juce::ScopedJuceInitialiser_GUI juce;
    PluginThreadQueues queues;

    void service() {
        const AudioSide audioSide(queues);
        queues.serviceAudioSide();
    }
};
class QueuesThreads : public Queues {};

}  // namespace

TEST_F(Queues, CallsReachTheirThreadInOrder) {
    std::vector<int> log;
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(queues.pushToAudioSide([&, i] { log.push_back(i); }, nullptr));
    EXPECT_TRUE(log.empty());
    EXPECT_TRUE(queues.pushToMessageThread([&] { log.push_back(10); }, nullptr)) << "at once: it is here";
    service();
    std::thread([&] {
        // 11 is pushed before 12 but runs after it: calls from the audio side are kept apart from
        // those of other threads, and processAll() takes them first.
        queues.pushToMessageThread([&] { log.push_back(11); }, nullptr);
        const AudioSide audioSide(queues);
        queues.pushToAudioSide([&] { log.push_back(3); }, nullptr);
        queues.pushToMessageThread([&] { log.push_back(12); }, nullptr);
    }).join();
    queues.processAll();
    EXPECT_EQ(log, (std::vector{10, 0, 1, 2, 3, 12, 11}));
}

TEST_F(Queues, TheAudioSideNeitherWaitsNorFrees) {
    const auto held = std::make_shared<int>(0);
    for (int i = 0; i < 100; ++i) queues.pushToAudioSide([held] { ++*held; }, nullptr);
    uint32_t accepted = 0;
    {
        const RealtimeGuard guard;
        // This is the message thread too, but while it holds an AudioSide its calls to the message
        // thread are queued, not run at once. A full queue refuses further ones instead of
        // growing.
        const AudioSide audioSide(queues);
        queues.serviceAudioSide();
        while (queues.pushToMessageThread([&] { ++*held; }, nullptr)) ++accepted;
        EXPECT_EQ(guard.violations(), 0) << guard.firstViolation();
    }
    EXPECT_EQ(accepted, NonLockingQueue::defaultCapacity);
    // The 100 calls have run, but their copies of held still exist: 1 + 100. Freeing them is left
    // to processAll().
    EXPECT_EQ(held.use_count(), 101);
    queues.processAll();
    EXPECT_EQ(held.use_count(), 1);
    EXPECT_EQ(*held, 100 + int(accepted));
}

TEST_F(Queues, AnOwnerCancelsItsCalls) {
    int calls = 0;
    // Only the addresses matter, as owners.
    int one, other;
    for (int i = 0; i < 3; ++i) {
        queues.pushToAudioSide([&] { ++calls; }, &one);
        queues.pushToAudioSide([&] { calls += 100; }, &other);
    }
    EXPECT_EQ(queues.cancel(&one), 3);
    EXPECT_EQ(queues.cancel(&one), 0);
    service();
    EXPECT_EQ(calls, 300);
    queues.stop();
    EXPECT_FALSE(queues.pushToAudioSide([] {}, &one));
}

TEST_F(Queues, AnObjectMayDieInItsOwnCall) {
    struct Element : ThreadEnqueuer {
        using ThreadEnqueuer::callOnMessageThread;
        using ThreadEnqueuer::ThreadEnqueuer;
        ~Element() { cancelCalls(); }
    };
    auto element = std::make_unique<Element>(&queues);
    bool called = false;
    std::thread([&] {
        // This call destroys element while it runs, so cancelCalls() must not wait for it to end.
        // The second call is withdrawn.
        element->callOnMessageThread([&] { element.reset(); });
        element->callOnMessageThread([&] { called = true; });
    }).join();
    queues.processAll();
    EXPECT_FALSE(element);
    EXPECT_FALSE(called);
}

TEST_F(QueuesThreads, NoCallFindsItsOwnerDead) {
    struct Element : LifetimeAwareAudioThreadEnqueuer<ThreadEnqueuer>,
                     LifetimeAwareUIThreadEnqueuer<ThreadEnqueuer> {
        explicit Element(PluginThreadQueues& queues) : ThreadEnqueuer(&queues) {}
        // The destructors of the bases would be too late to cancel, as value dies before they run.
        // Cancelling also has to wait for a call that another thread is just running.
        ~Element() { cancelCalls(); }
        void work() {
            callOnAudioSide([this] {
                ++*value;
                callOnMessageThread([this] { ++*value; });
            });
        }
        std::unique_ptr<std::atomic<int>> value = std::make_unique<std::atomic<int>>(0);
    };
    std::atomic<bool> done = false;
    std::thread audio([&] {
        while (!done) service();
    });
    std::thread other([&] {
        for (int i = 0; i < 300; ++i) {
            Element element(queues);
            for (int call = 0; call < 20; ++call) element.work();
        }
        done = true;
    });
    while (!done) queues.processAll();
    audio.join();
    other.join();
}

TEST_F(QueuesThreads, SomebodyStandsInWhileNoBlocksCome) {
    AudioSideThread thread([this] {
        const AudioSide audioSide(queues, std::try_to_lock);
        return audioSide && queues.serviceAudioSide();
    });
    thread.start();
    std::atomic<bool> called = false;
    queues.pushToAudioSide([&] { called = true; }, nullptr);
    for (int i = 0; i < 500 && !called; ++i) juce::Thread::sleep(10);
    EXPECT_TRUE(called);
    const AudioSide audioSide(queues);  // a block comes
    thread.blockStarted();
}

TEST_F(QueuesThreads, AControlAndTheAudioSideShareAValue) {
    using Connector =
        AudioThreadForwardingPropertyValueConnector<float,
                                                    Value<float, LockingPolicies::RecursiveMutexLocking>>;
    struct Control : TypedSignalListener<> {
        void show(float value) { shown = value; }
        float shown = -1.0f;
    } control, other;
    float announced = 0.0f;
    Connector connector(&queues, 0.0f, [&](float value) { announced = value; });
    Connector local(&queues, 0.0f);
    connector.arrived.connect(&control, &Control::show);
    local.changed().connect(&other, &Control::show);

    std::atomic<bool> done = false;
    std::thread audio([&] {
        while (!done) service();
    });
    for (int i = 1; i <= 10000; ++i) {
        connector.set(float(i));
        local.set(float(i));
    }
    // Comes after the last set, so it has to bring back 10000 from the audio side. shown starts at
    // -1, which lets the loop below wait for the first arrival.
    connector.fetch();
    while (control.shown < 0.0f) queues.processAll();
    done = true;
    audio.join();
    EXPECT_EQ(control.shown, 10000.0f);
    EXPECT_EQ(announced, 10000.0f);
    EXPECT_EQ(other.shown, 10000.0f);
    // Made without a function, local tells its own listeners but leaves the audio side's value as
    // it was.
    EXPECT_EQ(local.audioValue, 0.0f);
}
