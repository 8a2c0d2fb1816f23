#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Zel {

// The title of a slider.
class ControlWithHeader {
public:
    ControlWithHeader(juce::Component& control, const juce::String& title);
    virtual ~ControlWithHeader() = default;

    virtual void setHeaderText(const juce::String& text) {
        headerLabel.setText(text, juce::dontSendNotification);
    }
    virtual juce::String getHeaderText() const { return headerLabel.getText(); }

protected:
    void setHeaderFontHeight(float height) { headerLabel.setFont(headerLabel.getFont().withHeight(height)); }

    juce::Label headerLabel;
};

}  // namespace Zel
