/*
 * Carries events from the threads that track them to the analytics service. Tracking puts a copy
 * in a bounded queue and wakes the reporting thread, which posts from the front and removes an
 * event once it is accepted. The queue and the identity have a mutex each, and neither is held
 * during a request, so callers don't wait for the network. The destructor asks for one last pass
 * and cuts it short if it takes too long.
 */
#include "editor/analytics/PostHogSession.h"

namespace Zel::Analytics::PostHog {
namespace {
constexpr size_t maximumQueuedEvents = 100;
constexpr int retryIntervalMs = 10000;
constexpr int lastPassTimeoutMs = 2000;

// Whether the last request of a session has failed, and no session has started since. A host that closes a
// song ends many in a row, and would wait for each.
std::atomic<bool> isServiceGone = false;
}  // namespace

Session::Session(const ApplicationInformation& information, const juce::String& captureAddress,
                 UserIdentity& identity, HttpSession& sender)
    : information(information), captureAddress(captureAddress), sender(sender), identity(identity) {
    isServiceGone = false;
    mode.connectOldNew(this, &Session::modeChanged);
    // The thread starts once all members are ready, because run uses them at once.
    thread = std::thread([this] { run(); });
    setCurrent(this);
}

Session::~Session() {
    setCurrent(nullptr);
    isEnding.store(true, std::memory_order_release);  // pairs with the acquire in run
    wake.signal();
    // A cancelled request counts as failed, which ends the pass and lets the join below return.
    if (isServiceGone || !finished.wait(lastPassTimeoutMs)) sender.cancel();
    thread.join();
}

void Session::setSessionRunning(bool started) {
    track({started ? "session.started" : "session.ended"});
}

void Session::track(const Event& event) {
    if (!isReporting()) return;
    {
        const std::lock_guard lock(queueMutex);
        // A full queue drops the new event and keeps the older ones, so the front doesn't change
        // while it is being posted.
        if (queue.size() < maximumQueuedEvents) queue.push_back(event);
    }
    wake.signal();
}

void Session::trackError(const juce::String& description, bool isFatal) {
    track({"error", makeProperties({{"description", description}, {"isFatal", isFatal ? "true" : "false"}})});
}

juce::String Session::getAnonymousId() const {
    const std::lock_guard lock(identityMutex);
    return identity.opaqueId;
}

void Session::identify(const juce::String& userId, const juce::String& email) {
    {
        const std::lock_guard lock(identityMutex);
        if (userId.isEmpty()) identity.opaqueId = makeIdentifier();
        identity.userId = userId;
        identity.userEmail = userId.isEmpty() ? juce::String() : email;
        identity.save();
    }
    // This stays outside the block above: getAnonymousId locks identityMutex again, which isn't
    // recursive. The opaque id lets the service link the events from before the login to the user.
    if (userId.isNotEmpty())
        track({"$identify", makeProperties({{"$anon_distinct_id", getAnonymousId()}, {"email", email}})});
}

void Session::modeChanged(const juce::String& previousMode, const juce::String& newMode) {
    if (newMode.isEmpty() || newMode == "No Mode") return;
    const uint32_t now = juce::Time::getMillisecondCounter();
    // Unsigned subtraction survives the counter's wrap: from 4294967290 to 4 gives 10 ms. The
    // first duration counts from the creation of the session.
    const uint32_t durationMs = now - std::exchange(lastModeChangeMs, now);
    track({"engine_mode.changed", makeProperties({{"new_mode", newMode},
                                                  {"previous_mode", previousMode},
                                                  {"previous_duration", juce::String(durationMs)}})});
    track({"$pageview", makeProperties({{"$current_url", newMode}})});
}

// The last pass begins after the end was requested, so it sees every event.
void Session::run() {
    juce::Thread::setCurrentThreadName("PHReporting");
    for (bool isLastPass = false; !isLastPass;) {
        // Several signals can merge into one, so each pass empties the queue. The timeout retries
        // events that failed earlier.
        wake.wait(retryIntervalMs);
        isLastPass = isEnding.load(std::memory_order_acquire);  // pairs with the release in the destructor
        if (isLastPass && isServiceGone) break;
        const bool isSent = sendQueuedEvents();
        if (isLastPass && !isSent) isServiceGone = true;
    }
    finished.signal();
}

bool Session::sendQueuedEvents() {
    while (const std::optional<Event> event = oldestEvent()) {
        const uint32_t now = juce::Time::getMillisecondCounter();
        const auto elapsedMs = int32_t(now - std::exchange(lastSendMs, now));
        const juce::String body =
            buildAnalyticsEvent(information, getDistinctId(), sessionId, *event, elapsedMs);
        // On failure the event stays at the front for the next pass.
        if (!sender.post(captureAddress, "Content-Type: application/json\n", body)) return false;

        const std::lock_guard lock(queueMutex);
        queue.pop_front();
    }
    return true;
}

std::optional<Event> Session::oldestEvent() const {
    const std::lock_guard lock(queueMutex);
    return queue.empty() ? std::nullopt : std::optional(queue.front());
}

juce::String Session::getDistinctId() const {
    const std::lock_guard lock(identityMutex);
    return identity.userId.isNotEmpty() ? identity.userId : identity.opaqueId;
}

}  // namespace Zel::Analytics::PostHog
