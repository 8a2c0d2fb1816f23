/*
 * Downloads an update feed on a background thread and reports the outcome to a delegate on the
 * message thread. start() creates a CheckThread, which copies what it needs from the delegate,
 * runs the requests and leaves its result in two members. An async update then brings control back
 * to the message thread, which joins the thread, reads the result and makes one call to the
 * delegate. The time of the last check is kept in the settings, apart from this sequence: start()
 * doesn't record it, so the caller has to use recordCheckTime().
 */
#include "editor/update/CheckForUpdates.h"

#include <thread>

#include "editor/analytics/Session.h"
#include "editor/online/Links.h"
#include "editor/online/WebClient.h"
#include "editor/update/UpdateFeed.h"
#include "plugin/facade/OutsideText.h"
#include "plugin/facade/SettingsStore.h"

namespace Zel {
namespace {
constexpr const char* lastCheckKey = "lastUpdateCheck";
// 604,800 seconds, or seven days.
constexpr double checkIntervalSeconds = 7 * 24 * 60 * 60;
constexpr int maximumFeedBytes = 20480;
constexpr int maximumReleaseNotesBytes = 1 << 20;
}  // namespace

// One check. Destroying it cancels its request and joins its thread.
class CheckForUpdates::CheckThread final : private juce::AsyncUpdater {
public:
    // The delegate is questioned here, on the caller's thread, and the worker uses the copies. The
    // thread starts in the body, when the members it uses have been constructed.
    explicit CheckThread(Delegate& delegate)
        : delegate(delegate),
          feedUrl(delegate.getUpdateURL()),
          platform(delegate.getPlatformName()),
          currentVersion(delegate.getCurrentVersion()),
          isNewer(delegate.getVersionComparison()) {
        thread = std::thread([this] {
            juce::Thread::setCurrentThreadName("Check for updates");
            error = run();
            // Must come after the result is written, since it lets the message thread go on to
            // read it.
            triggerAsyncUpdate();
        });
    }

    // The order matters. Cancelling first keeps the join from waiting for a slow server, and the
    // pending update is cancelled last because the thread may still trigger one until it has
    // ended.
    ~CheckThread() override {
        client.cancel();
        if (thread.joinable()) thread.join();
        cancelPendingUpdate();
    }

private:
    using UpdateError = Delegate::UpdateError;

    // Runs on the thread. An empty result means the check itself worked, whether or not it found
    // an update.
    std::optional<UpdateError> run() {
        if (feedUrl.isEmpty()) return UpdateError::Read;
        const juce::String text = fetch(feedUrl, maximumFeedBytes).text;
        // No text at all counts as a connection error, while text that isn't a feed is a read
        // error.
        if (text.isEmpty()) return UpdateError::Connection;
        const std::optional<UpdateFeed> feed = UpdateFeed::parse(text);
        if (!feed) return UpdateError::Read;

        update = feed->findNewest(platform, currentVersion, isNewer);
        // Failing to get the notes leaves them empty and doesn't fail the check.
        if (update) update->releaseNotes = fetchReleaseNotes(update->releaseNotesLink);
        return std::nullopt;
    }

    juce::String fetchReleaseNotes(const juce::String& link) {
        // Only a feed on this machine may point to this machine.
        if (!isSecureLink(link) && !isLoopbackLink(feedUrl.toString(true))) return {};
        const Download notes = fetch(juce::URL::createWithoutParsing(link), maximumReleaseNotesBytes);
        return notes.isSuccess ? notes.text : juce::String();
    }

    struct Download {
        bool isSuccess;
        juce::String text;
    };

    Download fetch(const juce::URL& url, int maximumBytes) {
        const WebResponse response = client.perform({url, {}, 5000, maximumBytes});
        return {response.isSuccess(), decodeText({response.body.begin(), response.body.getSize()})};
    }

    // The delegate may start another check, which destroys this one.
    void handleAsyncUpdate() override {
        // The thread has nothing left to do after triggering this, so the wait is short. It also
        // makes its writes to the result visible here.
        thread.join();
        if (error) {
            delegate.updateCheckFailed(*error);
        } else if (const std::optional<UpdateInfo> found = update) {
            Analytics::trackEvent("update", "available",
                                  Analytics::makeProperties({{"version", found->version}}));
            // Passes the local copy, which outlives this object if the delegate starts another
            // check. No member may be used after this call.
            delegate.updateAvailable(*found);
        } else {
            delegate.noUpdateAvailable();
        }
    }

    Delegate& delegate;
    const juce::URL feedUrl;
    const juce::String platform, currentVersion;
    const Delegate::VersionComparison isNewer;
    WebClient client;

    // The thread writes these, and they are read after it has been joined.
    std::optional<UpdateError> error;
    std::optional<UpdateInfo> update;

    std::thread thread;
};

CheckForUpdates::CheckForUpdates(juce::ApplicationProperties& properties) : properties(properties) {}

CheckForUpdates::~CheckForUpdates() = default;

void CheckForUpdates::start(Delegate& delegate) {
    // Ends the old check before the delegate hears of a new one, so a late result can't arrive in
    // between.
    cancel();
    delegate.updateCheckStarted();
    check = std::make_unique<CheckThread>(delegate);
}

void CheckForUpdates::cancel() {
    // Blocks until the check's thread has ended.
    check.reset();
}

bool CheckForUpdates::isCheckDue() const {
    const juce::int64 lastCheckMs =
        reloadSettings(*properties.getUserSettings()).getValue(lastCheckKey).getLargeIntValue();
    // Eight days give 691,200,000 ms, or 691,200 seconds, so a check is due. Without a recorded
    // time the value reads as 0, which is 1970, and a check is due as well. A recorded time in the
    // future gives a negative difference and no check.
    return (double(juce::Time::currentTimeMillis()) - double(lastCheckMs)) * 0.001 > checkIntervalSeconds;
}

bool CheckForUpdates::recordCheckTime() {
    return storeSetting(*properties.getUserSettings(), lastCheckKey, juce::Time::currentTimeMillis());
}

juce::String getErrorText(CheckForUpdates::Delegate::UpdateError error) {
    using UpdateError = CheckForUpdates::Delegate::UpdateError;
    switch (error) {
        case UpdateError::Connection:
            return "There was an error contacting the update server.";
        case UpdateError::Read:
            return "There was an error reading update information.";
        case UpdateError::Cancelled:
            return "Update check was cancelled.";
        default:
            return "There was an error checking update information.";
    }
}

}  // namespace Zel
