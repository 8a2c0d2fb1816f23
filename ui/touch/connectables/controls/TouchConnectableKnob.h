#pragma once

#include "ui/touch/connectables/SliderBinding.h"
#include "ui/touch/connectables/TargettableConnectableComponent.h"
#include "ui/touch/connectables/controls/TouchConnectableLabel.h"
#include "ui/touch/records/touch/TouchConnectableKnobData.h"
#include "ui/touch/sliders/TouchKnobWithoutHeader.h"

namespace Zel {

// A touch knob that is drawn as a ring, from a film strip, as a turning picture or only as its value.
class TouchConnectableKnob final : public TargettableConnectableComponent {
public:
    using Data = TouchConnectableKnobData;

    TouchConnectableKnob(const BoundsData& bounds, const Data& data, PageAssets& assets,
                         const ResolvedHandles& handles);

    void resized() override { knob.setBounds(getLocalBounds()); }
    void parentHierarchyChanged() override;

private:
    void setUpLook(const Data& data, PageAssets& assets);
    void addValueLabel(const Data& data, PageAssets& assets, const ResolvedHandles& handles);

    NullOverlaySupport overlayHost;  // pages have a control of their own for the large knob
    TouchKnobWithoutHeader knob{overlayHost};
    std::unique_ptr<TouchConnectableLabel> valueLabel;  // of the type ValueSlider
    SliderBinding binding;
};

}  // namespace Zel
