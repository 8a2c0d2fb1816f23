/*
 * Ties the usage statistics to the lifetime of one plug-in instance. Creating it reads the user's
 * choice, reports the start and the software, and leaves the platform report to the message
 * thread. Destroying it sends that report if it is still due, then the end. Without an address or
 * a key, a silent session takes its place.
 */
#include "editor/analytics/RQ58Analytics.h"

#include "editor/analytics/PostHogSession.h"
#include "editor/analytics/SessionInformation.h"

namespace Zel {
namespace {

class SilentAnalytics final : public RQ58Analytics {
public:
    Analytics::Session& getSession() override { return session; }

private:
    Analytics::SilentSession session;
};

// Reports the platform once, for whoever comes first: the message thread, which knows the displays, or the
// end of the session. The message may arrive after the session is gone.
class PlatformReport {
public:
    explicit PlatformReport(Analytics::Session& session) : session(&session) {}

    void sendOnce() {
        const std::lock_guard lock(mutex);
        // Tracking under the lock makes the destructor of Impl wait for a report in progress, so
        // the session can't go away beneath it.
        if (session && session->isReporting()) session->track(Analytics::makePlatformInfoEvent());
        session = nullptr;
    }

private:
    std::mutex mutex;
    Analytics::Session* session;
};

}  // namespace

class RQ58Analytics::Impl final : public RQ58Analytics {
public:
    Impl(juce::PropertiesFile& settings, const juce::PluginDescription& product,
         const OnlineConfiguration& configuration)
        : identity(settings),
          session(Analytics::describeApplication(product, configuration), configuration.analyticsUrl,
                  identity, sender) {
        // Comes before the first event, so that a stored refusal already applies to it.
        session.readEnabledSetting(settings);
        session.setSessionRunning(true);
        session.track(Analytics::makeSoftwareInfoEvent(product, configuration.channel));
        // The message shares ownership of the report, not of the session, and finds a null session
        // if it comes too late.
        juce::MessageManager::callAsync([report = platformReport] { report->sendOnce(); });
    }

    ~Impl() override {
        platformReport->sendOnce();
        session.setSessionRunning(false);
    }

    Analytics::Session& getSession() override { return session; }

private:
    // The session refers to the sender and the identity and still uses them in its destructor, so
    // both are declared before it.
    Analytics::JuceHttpSession sender;
    Analytics::PostHog::UserIdentityStorage identity;
    Analytics::PostHog::Session session;
    const std::shared_ptr<PlatformReport> platformReport = std::make_shared<PlatformReport>(session);
};

std::unique_ptr<RQ58Analytics> RQ58Analytics::create(juce::PropertiesFile& settings,
                                                     const juce::PluginDescription& product,
                                                     const OnlineConfiguration& configuration) {
    if (configuration.analyticsUrl.isEmpty() || configuration.analyticsKey.isEmpty())
        return std::make_unique<SilentAnalytics>();
    return std::make_unique<Impl>(settings, product, configuration);
}

}  // namespace Zel
