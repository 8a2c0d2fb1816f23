#pragma once

#include <juce_data_structures/juce_data_structures.h>

namespace Zel {

// Looks for a newer version in an update feed, on a thread of its own. Message thread.
class CheckForUpdates {
public:
    // One item of the feed.
    struct UpdateInfo {
        juce::String title;
        juce::String version;
        juce::String shortVersion;  // the version as the user sees it
        juce::String url;           // of the download
        juce::String releaseNotesLink;
        juce::String releaseNotes;  // empty if they couldn't be fetched
        juce::String pubDate;

        bool operator==(const UpdateInfo&) const = default;
    };

    // Says what to look for and receives the result. It is only ever called on the message thread.
    class Delegate {
    public:
        enum class UpdateError { Connection, Read, Cancelled, Other };
        // Runs on the check's thread, so it has no access to the delegate.
        using VersionComparison = bool (*)(const juce::String& current, const juce::String& candidate);

        virtual ~Delegate() = default;
        virtual void cancelUpdateCheck() = 0;

        virtual juce::URL getUpdateURL() const = 0;
        virtual juce::String getPlatformName() const = 0;
        virtual juce::String getCurrentVersion() const = 0;
        virtual VersionComparison getVersionComparison() const = 0;

        virtual void updateCheckStarted() = 0;
        virtual void noUpdateAvailable() = 0;
        virtual void updateAvailable(const UpdateInfo& info) = 0;
        virtual void updateCheckFailed(UpdateError error) = 0;
    };

    explicit CheckForUpdates(juce::ApplicationProperties& properties);
    ~CheckForUpdates();

    // Replaces a check that is still running. A replaced or cancelled check delivers nothing.
    void start(Delegate& delegate);
    void cancel();

    // Whether more than seven days have passed since the time that was recorded last.
    bool isCheckDue() const;
    bool recordCheckTime();  // returns false if the settings can't be saved

private:
    class CheckThread;

    juce::ApplicationProperties& properties;
    std::unique_ptr<CheckThread> check;
};

juce::String getErrorText(CheckForUpdates::Delegate::UpdateError error);

}  // namespace Zel
