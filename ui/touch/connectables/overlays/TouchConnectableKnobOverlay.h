#pragma once

#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/connectables/SliderBinding.h"
#include "ui/touch/connectables/overlays/TouchConnectableOverlay.h"
#include "ui/touch/records/touch/TouchConnectableKnobOverlayData.h"
#include "ui/touch/sliders/TouchSliderOverlay.h"

namespace Zel {

// One large knob, bar or fader in the middle of a 1280 by 800 screen. Enter dismisses it, and so does moving
// the focus away.
class TouchConnectableKnobOverlay final : public TouchConnectableOverlay, public ConnectableComponent {
public:
    using Data = TouchConnectableKnobOverlayData;

    TouchConnectableKnobOverlay(const BoundsData& bounds, const Data& data, PageAssets& assets,
                                const ResolvedHandles& handles, const OverlayActionList& actions,
                                OverlaySupport& support);
    ~TouchConnectableKnobOverlay() override;

private:
    const std::unique_ptr<TouchSliderOverlay> widget;
    SliderBinding binding;
};

}  // namespace Zel
