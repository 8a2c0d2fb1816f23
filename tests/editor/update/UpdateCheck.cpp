#include <gtest/gtest.h>

#include "editor/update/PluginWrapperUpdateChecker.h"
#include "plugin/facade/SettingsStore.h"
#include "tests/support/PluginContent.h"
#include "tests/support/ui/LocalWebServer.h"
#include "tests/support/ui/TestWindow.h"
#include "tests/support/ui/UpdateFeeds.h"

namespace Zel {
namespace {

using UpdateError = CheckForUpdates::Delegate::UpdateError;

class UpdateCheck : public testing::Test, public Trackable {
protected:
    UpdateCheck() {
        configuration.updateUrl = server.address("/Plugins/");
        configuration.sku = "kyt9";
        configuration.feedPlatform = "win64";
        makeChecker();
    }

    // Also replaces an existing checker, whose connection goes with it. Tests that change the
    // configuration call it again before they check.
    void makeChecker() {
        checker.emplace(settings, configuration, "1.2.0.8");
        checker->updateError.connect(this,
                                     [this](std::optional<UpdateError> error) { results.push_back(error); });
    }

    // Returns the update that was found. Otherwise the result is in results.
    std::optional<CheckForUpdates::UpdateInfo> check(const juce::String& feed, int status = 200) {
        server.respond(feedPath, feed, status);
        // Both leftovers of an earlier check must go, since either of them would end the wait
        // below at once.
        results.clear();
        checker->clearUpdateInfo();
        // The true marks a check that the user asked for, which reports failures too.
        checker->checkForUpdates(true);
        EXPECT_TRUE(gui.runUntil([&] { return !results.empty() || checker->updateInfo.get(); }));
        return checker->updateInfo.get();
    }

    // The path of updateUrl followed by the sku, which is where the checker looks for a release
    // feed.
    const juce::String feedPath = "/Plugins/kyt9.xml";
    PluginContent content;
    LocalWebServer server;
    HeadlessGui gui;
    SettingsStore settings;
    OnlineConfiguration configuration;
    // Declared after the settings, the configuration and the message loop, so that it is destroyed
    // before them.
    std::optional<PluginWrapperUpdateChecker> checker;
    std::vector<std::optional<UpdateError>> results;
};

TEST_F(UpdateCheck, OffersTheNewestSafeBuildOfItsPlatform) {
    server.respond("/notes", "Louder.");
    const auto update = check(
        feedOf(feedItem("1.2.0.9") + feedItem("1.3.0.0", "mac") +
               feedItem("1.2.1.0", "win64", "https://example.invalid/first", server.address("/notes")) +
               feedItem("1.2.1.0") + feedItem("1.4.0.0", "Win64") + feedItem("1.5.0.0", "win64", "/bin/ls")));
    ASSERT_TRUE(update);
    EXPECT_EQ(update->title, "Version 1.2.1.0");
    EXPECT_EQ(update->shortVersion, "1.2.1.0");
    EXPECT_EQ(update->url, "https://example.invalid/first");
    EXPECT_EQ(update->releaseNotes, "Louder.");
    EXPECT_TRUE(results.empty());
}

TEST_F(UpdateCheck, ReleaseNotesAreNeverLocalFilesErrorPagesOrEndless) {
    const juce::File secret(content.folder.write("secret", "Private."));
    server.respond("/gone", "Not found", 404);
    server.respond("/long", juce::String::repeatedString("x", 2 << 20));
    // The lengths expected of the notes: nothing from a file or an error page, and 1,048,576
    // characters of the 2,097,152 that the long page sends.
    const std::pair<juce::String, int> cases[] = {{juce::URL(secret).toString(false), 0},
                                                  {server.address("/gone"), 0},
                                                  {server.address("/long"), 1 << 20}};
    for (const auto& [link, length] : cases)
        EXPECT_EQ(check(feedOf(feedItem("2", "win64", "https://example.invalid", link)))
                      .value()
                      .releaseNotes.length(),
                  length)
            << link;
}

TEST_F(UpdateCheck, TellsFailuresFromTheLatestVersion) {
    const juce::String newer = feedOf(feedItem("2"));
    // Apart from the first three and the bare rss element, the cases offer version 2 or fail by
    // status, so an update that got through would show.
    const struct {
        juce::String feed;
        int status;
        std::optional<UpdateError> result;
    } cases[] = {
        {feedOf(feedItem("1.2.0.8")), 200, std::nullopt},
        {feedOf("<title>a<?instruction?>b</title>"), 200, UpdateError::Read},
        {"", 200, UpdateError::Connection},
        {"<html><body>Not found</body></html>", 404, UpdateError::Read},
        {"<rss/>", 200, UpdateError::Read},
        {newer.upToFirstOccurrenceOf("</channel>", false, false), 200, UpdateError::Read},
        {feedOf(juce::String::repeatedString(feedItem("2"), 200)), 200, UpdateError::Read},
        {newer.replace("<rss", "<!DOCTYPE rss SYSTEM '/etc/passwd'><rss"), 200, UpdateError::Read},
    };
    for (const auto& [feed, status, result] : cases) {
        EXPECT_FALSE(check(feed, status));
        // Compares the whole list, so a check that reported twice would fail as well.
        EXPECT_EQ(results, std::vector{result}) << feed.substring(0, 100);
    }
}

TEST_F(UpdateCheck, AReplacedOrCancelledCheckDeliversNothing) {
    // Returns only when the server has seen the request, so that the check is truly under way when
    // the test replaces, cancels or destroys it. Sleeping runs no messages, so nothing can be
    // delivered meanwhile.
    const auto startHangingCheck = [&] {
        const size_t before = server.getRequests().size();
        server.staySilent(feedPath);
        checker->checkForUpdates(true);
        while (server.getRequests().size() == before) juce::Thread::sleep(2);
    };
    startHangingCheck();
    // Replaces the hanging check and empties results, so whatever is in there at the end came from
    // one of the abandoned checks.
    EXPECT_TRUE(check(feedOf(feedItem("2"))));
    startHangingCheck();
    checker->cancelUpdateCheck();
    startHangingCheck();
    checker.reset();
    // Gives a late reply the chance to arrive. Without it the list would be empty in any case.
    gui.runFor(50);
    EXPECT_TRUE(results.empty());
}

TEST_F(UpdateCheck, IsDueUntilItIsPostponedAndAgainAfterAWeek) {
    // Shares the settings with the checker, so it sees the time that the checker records.
    CheckForUpdates worker(settings);
    check(feedOf({}));
    // Still due although a check has just run: only recordUpdateCheckTime() postpones the next
    // one.
    EXPECT_TRUE(worker.isCheckDue());
    EXPECT_TRUE(checker->recordUpdateCheckTime());
    EXPECT_FALSE(worker.isCheckDue());
    // A week has 168 hours, so these lie one hour on either side of it. The setting holds
    // milliseconds since 1970.
    for (const auto& [hours, isDue] : {std::pair(167, false), std::pair(169, true)}) {
        settings.getUserSettings()->setValue("lastUpdateCheck",
                                             juce::Time::currentTimeMillis() - hours * 3600000ll);
        EXPECT_EQ(worker.isCheckDue(), isDue);
    }
}

TEST_F(UpdateCheck, WithoutAServerOnlyAnExplicitCheckReports) {
    configuration.updateUrl = {};
    makeChecker();
    // An automatic check stays silent when there is no address to ask, while the explicit one
    // below reports a failure.
    checker->checkForUpdates(false);
    gui.runFor(50);
    EXPECT_TRUE(results.empty());
    check({});
    EXPECT_EQ(results.at(0), UpdateError::Read);
}

TEST_F(UpdateCheck, BetaBuildsHaveAFeedOfTheirOwn) {
    configuration.channel = ReleaseChannel::Beta;
    configuration.feedSalt = "5C9A07F2";
    makeChecker();
    // The name is written out in full, so any change to the way it is built fails here.
    EXPECT_EQ(checker->getUpdateURL().toString(true),
              server.address("/Plugins/kyt9-2023-10-Wrapper-Update-2-beta-08524f55.xml"));
}

}  // namespace
}  // namespace Zel
