#pragma once

#include <optional>

#include "editor/online/OnlineConfiguration.h"
#include "editor/update/CheckForUpdates.h"
#include "plugin/signals/Property.h"

namespace Zel {

// A delegate for products with four-part version numbers.
class OvekUpdateDelegateBase : public CheckForUpdates::Delegate {
public:
    OvekUpdateDelegateBase(const juce::String& platformName, const juce::String& currentVersion)
        : platformName(platformName), currentVersion(currentVersion) {}

    static bool isNewerVersion(const juce::String& current, const juce::String& candidate);

    juce::String getPlatformName() const override { return platformName; }
    juce::String getCurrentVersion() const override { return currentVersion; }
    VersionComparison getVersionComparison() const override { return isNewerVersion; }

    void updateCheckStarted() override {}
    void noUpdateAvailable() override {}
    void updateCheckFailed(UpdateError) override {}

private:
    const juce::String platformName, currentVersion;
};

// The update check of one plug-in instance. Constructing it starts nothing. Message thread.
class PluginWrapperUpdateChecker final : public OvekUpdateDelegateBase {
public:
    PluginWrapperUpdateChecker(juce::ApplicationProperties& properties,
                               const OnlineConfiguration& configuration, const juce::String& currentVersion);

    // Unless the user asked for it, a check runs only when it is due and the build has an update server.
    void checkForUpdates(bool isExplicit);
    void cancelUpdateCheck() override { worker.cancel(); }
    void clearUpdateInfo() { updateInfo.set(std::nullopt); }
    // Postpones automatic checks for seven days.
    bool recordUpdateCheckTime() { return worker.recordCheckTime(); }

    juce::URL getUpdateURL() const override;  // empty if the build has no update server

    // The update that the last check found.
    ConstProperty<std::optional<CheckForUpdates::UpdateInfo>> updateInfo;
    // Emitted when a check ends without an update: with its error, or empty if this is the latest version.
    Signal<std::optional<UpdateError>> updateError;

private:
    void noUpdateAvailable() override;
    void updateAvailable(const CheckForUpdates::UpdateInfo& info) override;
    void updateCheckFailed(UpdateError error) override;

    const OnlineConfiguration configuration;
    CheckForUpdates worker;
};

}  // namespace Zel
