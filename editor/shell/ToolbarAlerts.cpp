#include "editor/shell/ToolbarAlerts.h"

namespace Zel {

void ToolbarAlerts::showMessage(const juce::String& title, const juce::String& message,
                                juce::MessageBoxIconType icon) {
    show(owner.getLookAndFeel().createAlertWindow(title, message, "OK", {}, {}, icon, 1,
                                                  owner.getTopLevelComponent()),
         nullptr);
}

void ToolbarAlerts::confirm(const juce::String& title, const juce::String& message,
                            const juce::String& actionName, std::function<void()> action) {
    show(owner.getLookAndFeel().createAlertWindow(title, message, actionName, "Cancel", {},
                                                  juce::MessageBoxIconType::WarningIcon, 2,
                                                  owner.getTopLevelComponent()),
         std::move(action));
}

void ToolbarAlerts::show(juce::AlertWindow* newWindow, std::function<void()> onConfirmed) {
    windows.add(newWindow);
    // JUCE also calls back for a window that was deleted, and then this object is gone too.
    auto onClosed = [this, window = juce::Component::SafePointer(newWindow),
                     onConfirmed = std::move(onConfirmed)](int result) {
        if (!window) return;
        windows.removeObject(window);
        if (result != 0 && onConfirmed) onConfirmed();
    };
    newWindow->setAlwaysOnTop(true);  // hosts keep plug-in windows on top
    newWindow->enterModalState(true, juce::ModalCallbackFunction::create(std::move(onClosed)));
}

}  // namespace Zel
