#include "ui/touch/connectables/classic/ConnectableButton.h"

#include "ui/assets/PageAssets.h"

namespace Zel {

ConnectableButton::ConnectableButton(const BoundsData& bounds, const Data& data, PageAssets& assets,
                                     const ResolvedHandles& handles)
    : ConnectableComponent(data.name, handles, bounds),
      button({}, assets.findImage(data.onImage), assets.findImage(data.offImage), {}),
      binding(data, handles, [this](bool on) { button.setToggleState(on, juce::dontSendNotification); }) {
    button.setClickingTogglesState(!binding.isInGroup());
    button.addListener(this);
    button.addMouseListener(this, false);
    addAndMakeVisible(button);
}

}  // namespace Zel
