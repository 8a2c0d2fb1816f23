/*
 * Connects one plug-in instance to the update check: it supplies the feed address and the version,
 * and publishes the outcome through a property and a signal. checkForUpdates() hands this object
 * to the worker as its delegate, and the worker calls back when it has finished. A found update
 * goes into updateInfo, while the other two outcomes clear it and emit updateError.
 */
#include "editor/update/PluginWrapperUpdateChecker.h"

#include <juce_cryptography/juce_cryptography.h>

#include "editor/online/VersionNumber.h"

namespace Zel {
namespace {

// What follows the SKU in the name of the feed's file.
juce::String feedNameSuffix(const OnlineConfiguration& configuration) {
    // A release build uses the plain file name, the SKU followed by ".xml".
    if (configuration.channel == ReleaseChannel::Release) return {};
    const juce::String tag = "2023-10-Wrapper-Update-2";
    const juce::String channel = getReleaseChannelName(configuration.channel);
    const juce::String hash = juce::MD5((configuration.feedSalt + channel + tag).toUTF8()).toHexString();
    // The first eight hex digits of the hash end the name, so a change to the salt, channel or tag
    // leads to another file.
    return "-" + tag + "-" + channel + "-" + hash.substring(0, 8);
}

}  // namespace

bool OvekUpdateDelegateBase::isNewerVersion(const juce::String& current, const juce::String& candidate) {
    // Equal versions give false, so the installed version isn't offered again.
    return VersionNumber::parse(current) < VersionNumber::parse(candidate);
}

// The worker is the last member and so is destroyed first, which stops a running check while the
// rest of its delegate still exists.
PluginWrapperUpdateChecker::PluginWrapperUpdateChecker(juce::ApplicationProperties& properties,
                                                       const OnlineConfiguration& configuration,
                                                       const juce::String& currentVersion)
    : OvekUpdateDelegateBase(configuration.feedPlatform, currentVersion),
      configuration(configuration),
      worker(properties) {}

void PluginWrapperUpdateChecker::checkForUpdates(bool isExplicit) {
    // An explicit check starts even without an update server. The empty address then comes back as
    // a read error, so the user gets an answer.
    if (isExplicit || (configuration.updateUrl.isNotEmpty() && worker.isCheckDue())) worker.start(*this);
}

juce::URL PluginWrapperUpdateChecker::getUpdateURL() const {
    if (configuration.updateUrl.isEmpty()) return {};
    return juce::URL(configuration.updateUrl)
        .getChildURL(configuration.sku + feedNameSuffix(configuration) + ".xml");
}

void PluginWrapperUpdateChecker::noUpdateAvailable() {
    // Cleared before the signal, so that a listener that looks at updateInfo doesn't find an older
    // update.
    clearUpdateInfo();
    updateError.emit(std::nullopt);
}

void PluginWrapperUpdateChecker::updateAvailable(const CheckForUpdates::UpdateInfo& info) {
    updateInfo.set(info);
}

void PluginWrapperUpdateChecker::updateCheckFailed(UpdateError error) {
    clearUpdateInfo();
    updateError.emit(error);
}

}  // namespace Zel
