#pragma once

#include "ui/touch/connectables/SliderBinding.h"
#include "ui/touch/connectables/TargettableConnectableComponent.h"
#include "ui/touch/records/touch/TouchConnectableSliderData.h"
#include "ui/touch/sliders/TouchSliderWithOverlay.h"

namespace Zel {

// A touch slider that is drawn as a coloured bar or from pictures. It never opens an overlay.
class TouchConnectableSlider final : public TargettableConnectableComponent,
                                     public TypedSignalListener<void> {
public:
    using Data = TouchConnectableSliderData;

    TouchConnectableSlider(const BoundsData& bounds, const Data& data, PageAssets& assets,
                           const ResolvedHandles& handles);

    void resized() override { widget->setBounds(getLocalBounds()); }
    void parentHierarchyChanged() override;

private:
    NullOverlaySupport overlayHost;
    const std::unique_ptr<TouchSliderWithOverlay> widget;
    SliderBinding binding;
};

}  // namespace Zel
