/*
 * Checks how a Notifier calls its listeners: in a fixed order, while they come, go or die during a
 * notification, and across threads. The recorders of a test share one log, where 10 * name + value
 * shows who was called with what, and when. In the last test an audio thread notifies while the
 * test's thread keeps adding and destroying listeners.
 */
#include "plugin/signals/Notifier.h"

#include <gtest/gtest.h>

#include <atomic>
#include <memory>
#include <thread>
#include <vector>

#include "tests/support/RealtimeGuard.h"

using namespace Zel;

namespace {

struct Listener : Trackable {
    virtual ~Listener() = default;
    virtual void changed(int value) = 0;
};

struct Recorder : Listener {
    explicit Recorder(std::vector<int>& log, int name) : log(log), name(name) {}
    void changed(int value) override { log.push_back(10 * name + value); }
    std::vector<int>& log;
    int name;
};

using Log = std::vector<int>;

}  // namespace

TEST(Notifier, CallsEachListenerOnceInOrder) {
    Log log;
    Notifier<Listener> notifier;
    Recorder first(log, 1), second(log, 2), third(log, 3);
    notifier.addListener(&second);
    notifier.addListener(&third, true);
    notifier.addListener(&first, false);
    // False puts a listener in front, true at the end. Adding second again changes nothing: moved
    // to the front, it would log 25 before 15.
    notifier.addListener(&second, false);
    notifier.notify(&Listener::changed, 5);
    notifier.removeListener(&second);
    notifier.notify(&Listener::changed, 6);
    EXPECT_EQ(log, (Log{15, 25, 35, 16, 36}));
}

TEST(Notifier, ListenersComeAndGoWhileItNotifies) {
    Log log;
    Notifier<Listener> notifier;
    Recorder late(log, 9);
    auto dying = std::make_unique<Recorder>(log, 2);
    struct Changing : Recorder {
        using Recorder::Recorder;
        void changed(int value) override {
            Recorder::changed(value);
            // The nested pass logs 12 and 22 while the outer one is still at its first listener.
            // The outer pass then has to skip the dead one and still reach late, which logs 91.
            if (value == 1) notifier->notify(&Listener::changed, 2);
            if (value != 1) return;
            dying->reset();
            notifier->removeListener(this);
            notifier->addListener(late);
        }
        Notifier<Listener>* notifier;
        std::unique_ptr<Recorder>* dying;
        Recorder* late;
    } changing(log, 1);
    changing.notifier = &notifier;
    changing.dying = &dying;
    changing.late = &late;
    notifier.addListener(&changing);
    notifier.addListener(dying.get());
    notifier.notify(&Listener::changed, 1);
    EXPECT_EQ(log, (Log{11, 12, 22, 91}));
}

TEST(NotifierThreads, NobodyIsCalledAfterItsRemoval) {
    struct Fragile : Listener {
        // This body runs before the members die. So the removal has to wait for a call in progress
        // on the audio thread, or that call would read value after it is freed.
        ~Fragile() override { notifier->removeListener(this); }
        void changed(int) override { sum += *value; }
        Notifier<Listener, LockingPolicies::SpinLockLocking>* notifier;
        std::unique_ptr<int> value = std::make_unique<int>(1);
        std::atomic<int> sum = 0;
    };
    Notifier<Listener, LockingPolicies::SpinLockLocking> notifier;
    std::atomic<bool> done = false;
    std::atomic<int> violations = 0;
    std::thread audio([&] {
        const RealtimeGuard guard;
        while (!done) notifier.notify(&Listener::changed, 1);
        violations = guard.violations();
    });
    for (int i = 0; i < 2000; ++i) {
        Fragile one, two;
        one.notifier = two.notifier = &notifier;
        notifier.addListener(&one);
        notifier.addListener(&two, false);
        notifier.notify(&Listener::changed, 1);
    }
    done = true;
    audio.join();
    EXPECT_EQ(violations, 0);
}
