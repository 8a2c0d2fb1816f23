/*
 * Lays out the product details as text and puts a toggle for usage statistics below them.
 * Positions flow downwards: the height of the text places the heading, and the heading places the
 * toggle. show reads the stored choice again before the window appears, and a click runs
 * statisticsToggled, which passes the new choice to the session together with the settings.
 */
#include "editor/shell/AboutWindow.h"

namespace Zel {

void AboutWindowLookAndFeel::drawTickBox(juce::Graphics& g, juce::Component& button, float x, float y,
                                         float width, float height, bool isTicked, bool, bool, bool) {
    const auto box = juce::Rectangle(x, y, width, height).reduced(1.0f);
    g.setColour(button.findColour(juce::ToggleButton::tickDisabledColourId));
    g.drawRect(box);
    if (!isTicked) return;
    const juce::Path tick = getTickShape(0.75f);
    g.setColour(button.findColour(juce::ToggleButton::tickColourId));
    // The tick is stretched to fill its area without keeping its proportions. In a button area of
    // 16 by 16, the box is 14 by 14 and the tick 10 by 10.
    g.fillPath(tick, tick.getTransformToScaleToFit(box.reduced(2.0f), false));
}

AboutWindow::AboutWindow(const juce::String& standaloneVersion, const juce::String& productName,
                         const juce::String& manufacturer, const juce::String& version,
                         Analytics::Session& analytics, juce::PropertiesFile& settings)
    : SimpleTextWindow(310, 320), analytics(analytics), settings(settings) {
    constexpr int fontHeight = 12;
    const juce::Font bold = look.getDefaultFont(fontHeight, juce::Font::bold),
                     plain = look.getDefaultFont(fontHeight);
    const juce::Colour headingColour(0xffa1abac), bodyColour = juce::Colours::black;
    setLookAndFeel(&look);

    juce::AttributedString text;
    text.setJustification(juce::Justification::left);
    text.setLineSpacing(2.4f);
    text.append("Plugin\n", bold, headingColour);
    text.append(productName + "\n" + manufacturer + "\nVersion " + version + "\n\n", plain, bodyColour);
    if (standaloneVersion.isNotEmpty()) {
        text.append("Standalone version\n", bold, headingColour);
        text.append(standaloneVersion + "\n\n", plain, bodyColour);
    }
    textLayout.createLayout(text, float(getWidth()));
    textArea.setHeight(int(textLayout.getHeight()));

    statisticsHeading.setFont(bold);
    statisticsHeading.setColour(juce::Label::textColourId, headingColour);
    statisticsHeading.setBounds(textArea.getX() - 2, textArea.getBottom() + 18, textArea.getWidth(),
                                fontHeight);
    addAndMakeVisible(statisticsHeading);

    statisticsToggle.setColour(juce::ToggleButton::textColourId, bodyColour);
    // The toggle has the heading's left edge and width, starts where the heading ends, 12 pixels
    // further down, and is 24 high.
    statisticsToggle.setBounds(
        statisticsHeading.getBounds().translated(0, fontHeight).withHeight(2 * fontHeight));
    statisticsToggle.onClick = [this] { statisticsToggled(); };
    addAndMakeVisible(statisticsToggle);
}

AboutWindow::~AboutWindow() {
    // look is destroyed before the base class, which must not be left pointing to it.
    setLookAndFeel(nullptr);
}

void AboutWindow::show(const juce::Component* relativeTo, bool modal) {
    analytics.readEnabledSetting(settings);
    // Without a notification, because onClick would treat the update as the user's choice and
    // could queue an opt-out event.
    statisticsToggle.setToggleState(analytics.enabled.get(), juce::dontSendNotification);
    SimpleTextWindow::show(relativeTo, modal);
}

// The button has already flipped when this runs, so its state is the new choice. A refusal is
// tracked first, while the session still has its old setting.
void AboutWindow::statisticsToggled() {
    const bool isAllowed = statisticsToggle.getToggleState();
    if (!isAllowed) Analytics::trackEvent("analytics", "opted_out");  // the last event that is queued
    analytics.changeEnabledSetting(settings, isAllowed);
}

}  // namespace Zel
