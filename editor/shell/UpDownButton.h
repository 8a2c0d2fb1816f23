#pragma once

#include "editor/widgets/ImageTextButton.h"
#include "plugin/signals/Signal.h"

namespace Zel {

// Two arrows, one above the other, that step through a list.
class UpDownButton final : public juce::Component {
public:
    UpDownButton();

    void resized() override;

    Signal<> previous, next;

private:
    ImageTextButton upButton, downButton;
};

// Gives a button of the toolbar its icon, which lights up under the mouse and when pressed.
void setToolbarIcon(juce::ImageButton& button, const juce::Image& icon);

}  // namespace Zel
