#pragma once

#include <atomic>
#include <deque>
#include <mutex>
#include <optional>
#include <thread>

#include "editor/analytics/EventDocument.h"
#include "editor/analytics/HttpSession.h"
#include "editor/analytics/UserIdentity.h"

namespace Zel::Analytics::PostHog {

// Queues events and posts them one by one from a thread of its own. An event that the service doesn't accept
// is retried, and holds up those behind it. A new session becomes the current one of the process.
class Session final : public Analytics::Session {
public:
    // The identity and the sender outlive the session.
    Session(const ApplicationInformation& information, const juce::String& captureAddress,
            UserIdentity& identity, HttpSession& sender);
    // Sends what is queued, up to the first failure and for two seconds at most; nothing once this has failed
    // for another session.
    ~Session() override;

    void setSessionRunning(bool started) override;
    void track(const Event& event) override;
    void trackError(const juce::String& description, bool isFatal) override;
    juce::String getAnonymousId() const override;

    // An empty user id forgets the user and starts a new opaque id. Message thread.
    void identify(const juce::String& userId, const juce::String& email);

private:
    void modeChanged(const juce::String& previousMode, const juce::String& newMode);

    // Reporting thread.
    void run();
    bool sendQueuedEvents();  // returns whether the service accepted all of them
    std::optional<Event> oldestEvent() const;
    juce::String getDistinctId() const;

    const ApplicationInformation information;
    const juce::String captureAddress;
    const juce::String sessionId = makeIdentifier();
    HttpSession& sender;

    mutable std::mutex identityMutex;
    UserIdentity& identity;

    mutable std::mutex queueMutex;
    std::deque<Event> queue;

    uint32_t lastSendMs = juce::Time::getMillisecondCounter();  // reporting thread
    uint32_t lastModeChangeMs = lastSendMs;                     // message thread

    std::atomic<bool> isEnding = false;
    juce::WaitableEvent wake, finished;
    std::thread thread;
};

}  // namespace Zel::Analytics::PostHog
