#include "ui/touch/sliders/ControlWithHeader.h"

#include "editor/style/Fonts.h"
#include "ui/touch/values/TouchPalette.h"

namespace Zel {

ControlWithHeader::ControlWithHeader(juce::Component& control, const juce::String& title)
    : headerLabel("headerLabel", title) {
    headerLabel.setFont(titilliumWebFont(FontStyle::SemiBold, 10.0f));
    headerLabel.setColour(juce::Label::textColourId, TouchPalette::grey42);
    headerLabel.setJustificationType(juce::Justification::centred);
    headerLabel.setInterceptsMouseClicks(false, false);
    control.addAndMakeVisible(headerLabel);
}

}  // namespace Zel
