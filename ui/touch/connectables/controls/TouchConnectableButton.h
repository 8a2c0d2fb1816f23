#pragma once

#include "ui/touch/buttons/TouchDrawableToggleButton.h"
#include "ui/touch/connectables/ButtonBinding.h"
#include "ui/touch/connectables/TargettableConnectableComponent.h"

namespace Zel {

// A touch button: a switch, or one of a group that selects a value. Without pictures it shows its name.
class TouchConnectableButton final : public TargettableConnectableComponent {
public:
    using Data = TouchConnectableButtonData;

    TouchConnectableButton(const BoundsData& bounds, const Data& data, PageAssets& assets,
                           const ResolvedHandles& handles);

    void resized() override { button.setBounds(getLocalBounds()); }

private:
    void writeAgainWhenLit();

    TouchDrawableToggleButton button;
    bool wasLitWhenPressed = false;
    ButtonBinding binding;
};

}  // namespace Zel
