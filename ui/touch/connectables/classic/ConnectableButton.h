#pragma once

#include "editor/widgets/ImageTextButton.h"
#include "ui/touch/connectables/ButtonBinding.h"
#include "ui/touch/connectables/ConnectableComponent.h"

namespace Zel {

// A button of two pictures: a switch, or one of a group that selects a value.
class ConnectableButton final : public ConnectableComponent, private juce::Button::Listener {
public:
    using Data = ConnectableButtonData;

    ConnectableButton(const BoundsData& bounds, const Data& data, PageAssets& assets,
                      const ResolvedHandles& handles);

    void resized() override { button.setBounds(getLocalBounds()); }

private:
    // These get the button's events after it has handled them, so a click falls between the two.
    void mouseDown(const juce::MouseEvent&) override { binding.setHeld(true); }
    void mouseUp(const juce::MouseEvent&) override { binding.setHeld(false); }
    void buttonClicked(juce::Button*) override { binding.clicked(button.getToggleState()); }

    ImageTextButton button;
    ButtonBinding binding;
};

}  // namespace Zel
