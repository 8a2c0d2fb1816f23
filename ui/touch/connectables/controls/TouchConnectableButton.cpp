#include "ui/touch/connectables/controls/TouchConnectableButton.h"

#include "ui/assets/PageAssets.h"

namespace Zel {

TouchConnectableButton::TouchConnectableButton(const BoundsData& bounds, const Data& data, PageAssets& assets,
                                               const ResolvedHandles& handles)
    : TargettableConnectableComponent(data.name, handles, bounds),
      button(data.name),
      binding(data, handles, [this](bool on) { button.setValue(on); }) {
    const auto lookOf = [](const juce::Image& image) {
        return std::make_unique<TouchPNGImageComponent>(image, juce::RectanglePlacement::centred);
    };
    if (const juce::Image off = assets.findImage(data.offImage); off.isValid())
        button.setNormalDrawable(lookOf(off));
    if (const juce::Image on = assets.findImage(data.onImage); on.isValid())
        button.setPressedDrawable(lookOf(on));
    button.setStaysOnWhenPressed(binding.isInGroup());
    button.userValueChanged.connect(&binding, &ButtonBinding::clicked);
    button.gestureActive.connect(&binding, &ButtonBinding::setHeld);
    if (binding.isInGroup()) writeAgainWhenLit();
    addAndMakeVisible(button);
    attachTouchTarget(button);
}

// A lit button reports no new value, but its element may lie only near the button's own value.
void TouchConnectableButton::writeAgainWhenLit() {
    button.pressedSignal.connect(&binding, [this] { wasLitWhenPressed = button.getValue(); });
    button.clickedSignal.connect(&binding, [this] {
        if (std::exchange(wasLitWhenPressed, false)) binding.clicked(true);
    });
}

}  // namespace Zel
