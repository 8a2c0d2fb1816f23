#pragma once

#include "editor/shell/ToolbarAlerts.h"
#include "editor/update/PluginWrapperUpdateChecker.h"
#include "editor/widgets/AlertWindowWhoseStuffYouCanGetAt.h"

namespace Zel {

// Turns the results of the update check into dialogs. An automatic check only ever shows an update that it
// has found. Message thread.
class ToolbarUpdates final : public TypedSignalListener<void>, private juce::AsyncUpdater {
public:
    ToolbarUpdates(juce::Component& toolbar, const juce::String& productName,
                   PluginWrapperUpdateChecker& checker, ToolbarAlerts& alerts);

    // Offers the update that has been found, or is found later, until a dialog has been closed.
    void watchForUpdate();
    // Starts a check and reports its result, whatever that is.
    void checkNow();

private:
    void showUpdateAvailable(const std::optional<CheckForUpdates::UpdateInfo>& info);
    void showUpdateCheckResult(const std::optional<CheckForUpdates::Delegate::UpdateError>& error);
    void closeUpdateDialog();
    void handleAsyncUpdate() override { closedDialog.reset(); }

    juce::Component& toolbar;
    const juce::String productName;
    PluginWrapperUpdateChecker& checker;
    ToolbarAlerts& alerts;
    // A closed one is kept until its button's call has returned.
    std::unique_ptr<AlertWindowWhoseStuffYouCanGetAt> dialog, closedDialog;
};

}  // namespace Zel
