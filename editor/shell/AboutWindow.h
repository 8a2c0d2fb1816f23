#pragma once

#include "editor/analytics/Session.h"
#include "editor/look/DrexLookAndFeel.h"
#include "editor/shell/SimpleTextWindow.h"

namespace Zel {

class AboutWindowLookAndFeel final : public DrexLookAndFeel {
public:
    void drawTickBox(juce::Graphics&, juce::Component&, float x, float y, float width, float height,
                     bool isTicked, bool isEnabled, bool isHovered, bool isDown) override;
};

// Shows the product and its version, and lets the user allow or refuse usage statistics.
class AboutWindow final : public SimpleTextWindow {
public:
    // The standalone version is empty inside a host. The session and the settings outlive the window.
    AboutWindow(const juce::String& standaloneVersion, const juce::String& productName,
                const juce::String& manufacturer, const juce::String& version, Analytics::Session& analytics,
                juce::PropertiesFile& settings);
    ~AboutWindow() override;

    void show(const juce::Component* relativeTo, bool modal) override;

private:
    void statisticsToggled();

    AboutWindowLookAndFeel look;
    Analytics::Session& analytics;
    juce::PropertiesFile& settings;
    juce::Label statisticsHeading{{}, "Collect usage statistics"};
    juce::ToggleButton statisticsToggle{"Allow collection of usage and performance data"};
};

}  // namespace Zel
