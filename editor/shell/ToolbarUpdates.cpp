#include "editor/shell/ToolbarUpdates.h"

#include "editor/online/Links.h"

namespace Zel {

ToolbarUpdates::ToolbarUpdates(juce::Component& toolbar, const juce::String& productName,
                               PluginWrapperUpdateChecker& checker, ToolbarAlerts& alerts)
    : toolbar(toolbar), productName(productName), checker(checker), alerts(alerts) {}

void ToolbarUpdates::watchForUpdate() {
    if (!checker.updateInfo.isConnected(this))
        checker.updateInfo.connectAndCall(this, &ToolbarUpdates::showUpdateAvailable);
}

void ToolbarUpdates::checkNow() {
    if (!checker.updateError.isConnected(this))
        checker.updateError.connect(this, &ToolbarUpdates::showUpdateCheckResult);
    watchForUpdate();
    checker.checkForUpdates(true);
}

void ToolbarUpdates::showUpdateAvailable(const std::optional<CheckForUpdates::UpdateInfo>& info) {
    if (!info || !toolbar.isVisible() || dialog) return;
    enum { Download, RemindLater };
    const juce::String message = "An update is available for " + productName + ".\n\nVersion " +
                                 info->shortVersion + " can be downloaded now.";
    dialog = std::make_unique<AlertWindowWhoseStuffYouCanGetAt>(productName, message,
                                                                juce::MessageBoxIconType::InfoIcon, &toolbar);
    dialog->setLookAndFeel(&toolbar.getLookAndFeel());
    dialog->addButton("Download update", Download);
    dialog->addButton("Remind me later", RemindLater);
    dialog->getButtonWithReturnValue(Download)->onClick = [this, url = info->url] {
        openLink(url);
        closeUpdateDialog();
    };
    dialog->getButtonWithReturnValue(RemindLater)->onClick = [this] {
        checker.recordUpdateCheckTime();
        closeUpdateDialog();
    };

    if (const juce::Component* const frame = toolbar.getParentComponent())
        dialog->setBounds(dialog->getBounds().withCentre(frame->getScreenBounds().getCentre()));
    dialog->setAlwaysOnTop(true);
    dialog->addToDesktop();
    dialog->setVisible(true);
}

void ToolbarUpdates::showUpdateCheckResult(
    const std::optional<CheckForUpdates::Delegate::UpdateError>& error) {
    closeUpdateDialog();
    if (error)
        alerts.showMessage("Check For Updates", getErrorText(*error));
    else
        alerts.showMessage("Check For Updates", "You are running the latest version of " + productName + ".",
                           juce::MessageBoxIconType::InfoIcon);
}

void ToolbarUpdates::closeUpdateDialog() {
    checker.updateError.disconnect(this);
    checker.updateInfo.disconnect(this);
    if (dialog) {
        dialog->setVisible(false);
        closedDialog = std::move(dialog);
        triggerAsyncUpdate();
    }
    checker.clearUpdateInfo();
}

}  // namespace Zel
