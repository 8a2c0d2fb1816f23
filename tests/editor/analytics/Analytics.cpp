/*
 * Tests the analytics at several levels: a PostHog::Session with a sender supplied by the test,
 * the text of one event, whole RQ58Analytics instances that post to a local web server, and a
 * stored identity. SessionThreads is itself the sender: start() builds a session around it, and
 * request() collects the posted events in sent. Events can still go out while a session ends, so
 * these tests end it before they read sent. InstanceThreads works through a settings file and the
 * message loop instead, and reads back what the server received.
 */
#include <gtest/gtest.h>

#include "editor/analytics/PostHogSession.h"
#include "editor/analytics/RQ58Analytics.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/ui/LocalWebServer.h"
#include "tests/support/ui/TestWindow.h"

namespace Zel::Analytics {
namespace {

constexpr const char* opaqueIdSetting = "AnalyticsSettings.PostHog.opaqueId";

juce::String namesOf(const std::vector<juce::var>& events) {
    juce::StringArray names;
    for (const juce::var& event : events) names.add(event["event"]);
    return names.joinIntoString(" ");
}

// Blocks in request() until cancel() is called, then reports failure. A sender of its own for a
// session means that cancelling one session releases no other.
struct HangingSender final : HttpSession {
    bool request(const juce::URL&, const juce::String&) override {
        cancelled.wait();
        return false;
    }
    void cancel() override { cancelled.signal(); }

    // Manual reset: once signalled it stays so, and a request made after cancel() returns at once
    // instead of waiting again.
    juce::WaitableEvent cancelled{true};
};

// A session with a sender of the test's.
class SessionThreads : public testing::Test, protected HttpSession {
protected:
    SessionThreads() { identity.opaqueId = "opaque"; }

    // Replaces a session that is still there, since emplace() destroys the old one first.
    void start() {
        // The cast has to happen here: HttpSession is a protected base, so the conversion would be
        // inaccessible inside emplace().
        session.emplace(ApplicationInformation(), "https://example.invalid", identity,
                        static_cast<HttpSession&>(*this));
    }

    bool request(const juce::URL& url, const juce::String&) override {
        if (hangs) cancelled.wait();
        // A request that hung counts as failed even after its release, so its event doesn't get
        // into sent.
        if (hangs || isDown) return false;
        sent.push_back(juce::JSON::parse(url.getPostData()));
        return true;
    }
    void cancel() override { cancelled.signal(); }

    std::atomic<bool> isDown = false, hangs = false;
    juce::WaitableEvent cancelled{true};
    std::vector<juce::var> sent;  // read it once the session has ended
    PostHog::UserIdentity identity;
    // Declared last so that it is destroyed first, while the members that request() and cancel()
    // use still exist.
    std::optional<PostHog::Session> session;
};

TEST_F(SessionThreads, KeepsAHundredEventsInOrderWhileTheServiceIsDown) {
    isDown = true;
    start();
    // Five more than the session keeps. The oldest survive: 0 to 99 are expected below, and 100 to
    // 104 are dropped.
    for (int i = 0; i < 105; ++i) session->track({juce::String(i)});
    // Has to come before reset(), because the events are delivered by the sending that is left to
    // do while the session ends.
    isDown = false;
    session.reset();
    ASSERT_EQ(sent.size(), 100u);
    for (size_t i = 0; i < sent.size(); ++i) EXPECT_EQ(sent[i]["event"].toString(), juce::String(i));
}

TEST_F(SessionThreads, AlwaysMakesALastPassAndCancelsOneThatHangs) {
    // Ends sessions right after their start, to catch a last pass that is skipped when the thread
    // has hardly begun. Nothing clears sent between the rounds, so one event from each adds up to
    // 200.
    for (int i = 0; i < 200; ++i) {
        start();
        session->setSessionRunning(false);
        session.reset();
    }
    EXPECT_EQ(sent.size(), 200u);

    // There is no expectation for this part: the check is that reset() comes back although
    // request() waits for the signal from cancel().
    hangs = true;
    start();
    session->setSessionRunning(false);
    session.reset();
}

TEST_F(SessionThreads, OnlyOneOfManyWaitsForAServiceThatHangs) {
    // Declared before the sessions, so the senders outlive them. The pointers keep a sender's
    // address the same while the vector grows, as the sessions are given references.
    std::vector<std::unique_ptr<HangingSender>> senders;
    std::vector<std::unique_ptr<PostHog::Session>> sessions;
    for (int i = 0; i < 10; ++i) {
        senders.push_back(std::make_unique<HangingSender>());
        sessions.push_back(std::make_unique<PostHog::Session>(
            ApplicationInformation(), "https://example.invalid", identity, *senders.back()));
        sessions.back()->setSessionRunning(true);
    }
    const juce::uint32 start = juce::Time::getMillisecondCounter();
    for (auto& closing : sessions) closing.reset();
    // The sessions are closed one after another, so waits would add up: 6000 ms for ten leaves
    // less than 600 ms each on average. The unsigned difference stays right even if the counter
    // wraps.
    EXPECT_LT(juce::Time::getMillisecondCounter() - start, 6000u);
}

TEST_F(SessionThreads, ReportsModesIdentitiesErrorsAndNamedEvents) {
    start();
    // Four settings give two pairs of events: the repeated Mix is no change, and No Mode is not
    // reported itself but is remembered as the previous mode of Edit.
    for (const char* mode : {"Mix", "Mix", "No Mode", "Edit"}) session->mode.set(mode);
    session->identify("ada", "ada@example.invalid");
    session->trackError("Oops", true);
    // An event needs both parts, which are joined by a dot, so these two leave no trace. The call
    // after reset() finds no session and is dropped as well.
    trackEvent("", "dropped");
    trackEvent("dropped", "");
    trackEvent("update", "available");
    session.reset();
    trackEvent("too", "late");

    ASSERT_EQ(namesOf(sent),
              "engine_mode.changed $pageview engine_mode.changed $pageview $identify error update.available");
    EXPECT_EQ(sent[2]["properties"]["previous_mode"].toString(), "No Mode");
    // The $identify event carries the earlier opaque id along with the new one, and the events
    // after it go out under the new id.
    EXPECT_EQ(sent[4]["properties"]["$anon_distinct_id"].toString(), "opaque");
    EXPECT_EQ(sent[5]["distinct_id"].toString(), "ada");
}

TEST_F(SessionThreads, DoNotTrackMustBeExactlyYes) {
    // The value also names the event, so the names that arrive tell which setting let it through:
    // yes in small letters stops it, YES doesn't.
    for (const char* value : {"yes", "YES"}) {
        ::setenv("KYT9_DO_NOT_TRACK", value, 1);
        start();
        session->track({value});
        session.reset();
    }
    ::unsetenv("KYT9_DO_NOT_TRACK");
    EXPECT_EQ(namesOf(sent), "YES");
}

TEST(EventDocument, IsSortedAndSurvivesInvalidText) {
    const juce::String invalid(juce::CharPointer_UTF8("a\xed\xa0\x80"));  // half a surrogate pair
    // The application property given here has to come out as given. The keys are expected in
    // sorted order, where $ comes before the letters.
    const juce::String text = buildAnalyticsEvent(
        {}, "who", "which", {"name", makeProperties({{"application", "own"}, {"host_name", invalid}})}, 12);
    EXPECT_TRUE(text.startsWith(
        "{\n    \"api_key\": \"\",\n    \"distinct_id\": \"who\",\n    \"event\": \"name\",\n"
        "    \"properties\": {\n        \"$lib\": \"desktop\",\n        \"$session_id\": \"which\",\n"
        "        \"application\": \"own\",\n"))
        << text;
    // This key sorts after host_name, so finding it shows that the document goes on behind the
    // invalid text.
    EXPECT_TRUE(text.contains("\"msecs_since_last_event\": 12,"));
}

// The analytics of whole instances, with a local service.
class InstanceThreads : public testing::Test {
protected:
    InstanceThreads() {
        server.respond("/capture", "{}");
        configuration.analyticsUrl = server.address("/capture");
        configuration.analyticsKey = "key";
        product.name = "Kyt-9";
        product.pluginFormatName = "VST3";
    }

    std::unique_ptr<RQ58Analytics> create() {
        return RQ58Analytics::create(settings, product, configuration);
    }

    std::vector<juce::var> received() const {
        std::vector<juce::var> events;
        for (const auto& request : server.getRequests()) events.push_back(juce::JSON::parse(request.body));
        return events;
    }

    const juce::String startEvents = "session.started session.software_info session.platform_info";
    TemporaryFolder folder;
    LocalWebServer server;
    HeadlessGui gui;
    // Needs folder, which is therefore declared above it.
    juce::PropertiesFile settings{juce::File(folder.path("settings")), {}};
    juce::PluginDescription product;
    OnlineConfiguration configuration;
};

TEST_F(InstanceThreads, ReportsItsStartAndEndInOrderOnAnyThread) {
    std::unique_ptr<RQ58Analytics> analytics;
    std::thread([&] { analytics = create(); }).join();
    // Three is the number of names in startEvents. The message loop has to run meanwhile, because
    // the report about the displays depends on the message thread.
    ASSERT_TRUE(gui.runUntil([&] { return received().size() == 3; }));
    std::thread([&] { analytics.reset(); }).join();
    std::thread([&] { create(); }).join();  // gone before the message thread has run
    gui.runFor(10);

    const std::vector<juce::var> events = received();
    ASSERT_EQ(namesOf(events), startEvents + " session.ended " + startEvents + " session.ended");
    EXPECT_TRUE(server.getRequests()[0].head.contains("Content-Type: application/json\r\n"));
    EXPECT_EQ(events[1]["properties"]["wrapper_type"].toString(), "VST3");
    EXPECT_EQ(events[2]["properties"]["displays"].toString(), "size='0 0 6000 4000' scale=1 dpi=96");
    // The second instance's platform event: 0 to 3 belong to the first instance, 4 to 7 to the
    // second. No displays could be counted, as the message thread hadn't run before the instance
    // was gone.
    EXPECT_EQ(events[6]["properties"]["num_displays"].toString(), "0");
    // The form of a random UUID: five groups, the third of which begins with the version digit 4.
    EXPECT_TRUE(settings.getValue(opaqueIdSetting).matchesWildcard("*-*-4*-*-*", false));
    // The first event of one session and the last of the other: the opaque id is shared through
    // the settings, whereas the session ids differ.
    for (size_t i : {0u, 7u})
        EXPECT_EQ(events[i]["distinct_id"].toString(), settings.getValue(opaqueIdSetting));
    EXPECT_NE(events[0]["properties"]["$session_id"].toString(),
              events[7]["properties"]["$session_id"].toString());
}

TEST_F(InstanceThreads, AnOptOutInAnotherHostHoldsFromTheNextSessionOn) {
    auto first = create();
    ASSERT_TRUE(gui.runUntil([&] { return received().size() == 3; }));
    // A second object on the same file stands for the other host. It is a temporary, and its
    // destructor writes the change to the file before create() runs.
    juce::PropertiesFile(settings.getFile(), {}).setValue("AnalyticsSettings.enabled", false);
    create();
    first.reset();
    // Neither the second instance nor the end of the first has added an event.
    EXPECT_EQ(namesOf(received()), startEvents);
}

TEST_F(InstanceThreads, WithoutAServiceNothingIsStoredButTheChoice) {
    configuration.analyticsUrl = {};
    const auto analytics = create();
    EXPECT_FALSE(settings.getFile().exists());
    analytics->getSession().changeEnabledSetting(settings, false);
    // Read from the file by a new object, so the choice must have been saved already. Comparing
    // the whole content shows that no opaque id was stored with it.
    EXPECT_EQ(juce::PropertiesFile(settings.getFile(), {}).getAllProperties().getDescription(),
              "AnalyticsSettings.enabled = 0, ");
}

TEST(UserIdentityStorage, ASavedIdentityComesBack) {
    const HeadlessGui gui;
    const TemporaryFolder folder;
    juce::PropertiesFile settings(juce::File(folder.path("settings")), {});
    PostHog::UserIdentityStorage identity(settings);
    identity.opaqueId = "opaque";
    identity.userId = "user";
    identity.userEmail = "user@example.invalid";
    identity.save();

    // The first settings object is still alive, so its destructor can't have written the file:
    // save() itself must have done it.
    juce::PropertiesFile laterSettings(settings.getFile(), {});
    const PostHog::UserIdentityStorage later(laterSettings);
    EXPECT_EQ(later.opaqueId + " " + later.userId + " " + later.userEmail,
              "opaque user user@example.invalid");
}

}  // namespace
}  // namespace Zel::Analytics
