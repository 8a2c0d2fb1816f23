#include <gtest/gtest.h>

#include <sys/wait.h>
#include <unistd.h>

#include <clocale>

#include "editor/online/Links.h"
#include "editor/online/Platform.h"
#include "editor/online/VersionNumber.h"
#include "editor/online/WebClient.h"
#include "plugin/facade/SettingsStore.h"
#include "tests/support/FullDisk.h"
#include "tests/support/PluginContent.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/ui/FakeBrowser.h"
#include "tests/support/ui/LocalWebServer.h"
#include "tests/support/ui/TestWindow.h"

namespace Zel {
namespace {

TEST(VersionNumber, ParsesLenientlyAndComparesNumerically) {
    const std::pair<const char*, const char*> cases[] = {{"1.2.0.8", "1.2.0.8"},
                                                         {"1.2", "1.2.0.0"},
                                                         {"", "0.0.0.0"},
                                                         {"1-2b3_4.5", "1.2.3.4"},
                                                         {"2.x.7", "2.0.0.0"}};
    for (const auto& [text, expected] : cases) EXPECT_EQ(VersionNumber::parse(text).toString(), expected);
    EXPECT_LT(VersionNumber::parse("1.9.0.0"), VersionNumber::parse("1.10.0.0"));
}

TEST(Links, OnlySecureAddressesWithAHostPass) {
    EXPECT_TRUE(isSecureLink("https://example.invalid:8443/a?b=c"));
    for (const char* address :
         {"", "/bin/ls", "file:///etc/passwd", "http://example.invalid/", "https://", "https:///etc",
          "https://user@:1/", "https://a/b c", "https://a/b\n", "https://a/\x7f"})
        EXPECT_FALSE(isSecureLink(address) || isLoopbackLink(address) || openLink(address)) << address;
    EXPECT_TRUE(isLoopbackLink("http://127.0.0.1:80/a"));
    EXPECT_FALSE(isLoopbackLink("http://127.0.0.1:80@example.invalid/"));
    EXPECT_FALSE(isLoopbackLink("http://127.0.0.1.example.invalid/"));
}

TEST(Links, TheBrowserGetsTheAddressWithoutAShell) {
    HeadlessGui gui;
    const TemporaryFolder folder;
    const juce::File hacked(folder.path("hacked"));
    const FakeBrowser browser;
    const juce::String address = "https://example.invalid/$(>" + hacked.getFullPathName() + ")";
    EXPECT_TRUE(openLink(address));
    EXPECT_TRUE(gui.runUntil([&] { return browser.address() == address; }));
    EXPECT_FALSE(hacked.exists());
}

TEST(WebClient, RefusesASelfSignedCertificate) {
    HeadlessGui gui;
    const TemporaryFolder folder;
    const juce::String key = folder.path("key.pem");
    const juce::String port =
        LocalWebServer().address("").fromLastOccurrenceOf(":", false, false);  // a free one
    juce::ChildProcess openssl;
    openssl.start(
        "openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -subj /CN=127.0.0.1 -keyout " +
        key + " -out " + key);
    ASSERT_TRUE(openssl.waitForProcessToFinish(20000));
    openssl.start("openssl s_server -www -cert " + key + " -accept 127.0.0.1:" + port);
    EXPECT_TRUE(
        gui.runUntil([&] { return juce::StreamingSocket().connect("127.0.0.1", port.getIntValue()); }));

    const WebResponse response = WebClient().perform({juce::URL("https://127.0.0.1:" + port), {}, 5000, 100});
    openssl.kill();
    EXPECT_EQ(response.status, 0);
    EXPECT_TRUE(response.body.isEmpty());
}

TEST(WebClient, FollowsRedirectsToAllowedAddressesOnly) {
    const HeadlessGui gui;
    LocalWebServer server;
    server.respond("/feeds/new", "here");
    const juce::String otherName = server.address("/feeds/new").replace("127.0.0.1", "localhost");
    const std::pair<juce::String, int> cases[] = {{server.address("/feeds/new"), 200},
                                                  {"/feeds/new", 200},
                                                  {"new", 200},
                                                  {"/feeds/old", 307},  // in a circle
                                                  {otherName, 0},
                                                  {"file:///etc/hostname", 0}};
    for (const auto& [location, status] : cases) {
        server.redirect("/feeds/old", location);
        for (const char* question : {"", "question"}) {
            const juce::URL old(server.address("/feeds/old"));
            const WebResponse response =
                WebClient().perform({*question ? old.withPOSTData(question) : old, {}, 5000, 100});
            EXPECT_EQ(response.status, status) << location;
            if (status != 200) continue;
            EXPECT_EQ(response.body.toString(), "here");
            EXPECT_EQ(server.getRequests().back().body, question);
        }
    }
}

TEST(Platform, TheLanguageComesFromTheEnvironmentAndLeavesTheLocaleAlone) {
    const std::string locale = std::setlocale(LC_ALL, nullptr);
    ::setenv("LC_ALL", "", 1);
    ::setenv("LC_MESSAGES", "de_DE.UTF-8", 1);
    ::setenv("LANG", "C.UTF-8", 1);
    EXPECT_EQ(Platform::displayLanguage(), "de-DE");
    EXPECT_EQ(std::setlocale(LC_ALL, nullptr), locale);
}

TEST(UserSettings, AChangeKeepsWhatAnotherHostHasStored) {
    HeadlessGui gui;
    const TemporaryFolder folder;
    const juce::File file(folder.path("settings"));
    juce::PropertiesFile first(file, {}), second(file, {});
    EXPECT_TRUE(storeSetting(first, "refused", true));
    EXPECT_TRUE(storeSetting(second, "scale", 2));

    const juce::PropertiesFile later(file, {});
    EXPECT_TRUE(later.getBoolValue("refused"));
    EXPECT_EQ(later.getIntValue("scale"), 2);
}

TEST(UserSettings, ProcessesThatWriteAtOnceLoseNothing) {
    HeadlessGui gui;
    const TemporaryFolder folder;
    const juce::File file(folder.path("settings"));
    constexpr int changes = 100;
    std::vector<pid_t> writers;
    for (const char* name : {"a", "b", "c"}) {
        if (const pid_t writer = ::fork()) {
            writers.push_back(writer);
            continue;
        }
        juce::PropertiesFile::Options options;
        options.millisecondsBeforeSaving = -1;  // a forked process has no timer thread
        juce::PropertiesFile settings(file, options);
        bool isStored = true;
        for (int i = 0; i < changes; ++i) {
            isStored &= storeSetting(settings, name + juce::String(i), i);
            juce::Thread::sleep(5);  // each must get its turn within a second, also on a busy machine
        }
        ::_exit(isStored ? 0 : 1);
    }
    for (const pid_t writer : writers) {
        int status = 0;
        ::waitpid(writer, &status, 0);
        EXPECT_EQ(status, 0);
    }
    EXPECT_EQ(juce::PropertiesFile(file, {}).getAllProperties().size(), 3 * changes);
}

TEST(UserSettings, AFullDiskLeavesTheFileAsItWas) {
    HeadlessGui gui;
    const TemporaryFolder folder;
    juce::PropertiesFile::Options options;
    options.doNotSave = true;
    juce::PropertiesFile settings(juce::File(folder.path("settings")), options);
    EXPECT_TRUE(storeSetting(settings, "refused", true));
    const juce::String before = settings.getFile().loadFileAsString();
    {
        const FullDisk disk(50);
        EXPECT_FALSE(storeSetting(settings, "scale", 2));
    }
    EXPECT_EQ(settings.getFile().loadFileAsString(), before);
    EXPECT_EQ(reloadSettings(settings).getIntValue("scale"), 2);
}

TEST(UserSettings, AFileThatWouldHangTheParserIsNeverLoaded) {
    const PluginContent content;
    HeadlessGui gui;
    const juce::String damaged = "<PROPERTIES>text<?a ?>text</PROPERTIES>";
    const juce::File file(content.folder.path("home/Velmo/Kyt-9.settings"));
    file.create();
    file.replaceWithText(damaged);
    file.withFileExtension("damaged").getChildFile("in the way").create();
    EXPECT_FALSE(storeSetting(*SettingsStore().getUserSettings(), "refused", true)) << "stays in memory";
    EXPECT_EQ(file.loadFileAsString(), damaged);

    file.withFileExtension("damaged").deleteRecursively();
    SettingsStore store;
    EXPECT_EQ(file.withFileExtension("damaged").loadFileAsString(), damaged);

    EXPECT_TRUE(storeSetting(*store.getUserSettings(), "refused", true));
    EXPECT_TRUE(storeSetting(*store.getUserSettings(), "note", "<a>text<?a ?>text</a>"));
    file.replaceWithText(damaged);
    EXPECT_TRUE(storeSetting(*store.getUserSettings(), "scale", 2));
    EXPECT_TRUE(SettingsStore().getUserSettings()->getBoolValue("refused"));
}

}  // namespace
}  // namespace Zel
