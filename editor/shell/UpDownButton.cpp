#include "editor/shell/UpDownButton.h"

#include "editor/style/EmbeddedImages.h"

namespace Zel {

UpDownButton::UpDownButton() {
    upButton.setTitle("Previous");
    upButton.onClick = [this] { previous.emit(); };
    setToolbarIcon(upButton, EmbeddedImages::arrowUp());
    addAndMakeVisible(upButton);

    downButton.setTitle("Next");
    downButton.onClick = [this] { next.emit(); };
    setToolbarIcon(downButton, EmbeddedImages::arrowDown());
    addAndMakeVisible(downButton);
}

void UpDownButton::resized() {
    auto area = getLocalBounds();
    upButton.setBounds(area.removeFromTop(getHeight() / 2));
    downButton.setBounds(area);
}

void setToolbarIcon(juce::ImageButton& button, const juce::Image& icon) {
    button.setImages(false, false, true, icon, 1.0f, juce::Colours::transparentBlack, icon, 1.0f,
                     juce::Colours::lightgrey, icon, 1.0f, juce::Colours::white);
}

}  // namespace Zel
