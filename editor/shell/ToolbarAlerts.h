#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Zel {

// Shows asynchronous alerts over a component's window. Those that are still open close when it is destroyed,
// since a host may close the editor at any time.
class ToolbarAlerts {
public:
    explicit ToolbarAlerts(juce::Component& owner) : owner(owner) {}

    // With the single button "OK".
    void showMessage(const juce::String& title, const juce::String& message,
                     juce::MessageBoxIconType icon = juce::MessageBoxIconType::WarningIcon);
    // With a button for the action, and "Cancel".
    void confirm(const juce::String& title, const juce::String& message, const juce::String& actionName,
                 std::function<void()> action);

private:
    void show(juce::AlertWindow* newWindow, std::function<void()> onConfirmed);

    juce::Component& owner;
    juce::OwnedArray<juce::AlertWindow> windows;
};

}  // namespace Zel
